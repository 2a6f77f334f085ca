import { buildLocalDemoDashboard, localDemoTeamTips } from '@brivel/demo';
import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openRegister } from './support/register';
import { cashierAt, scan } from './support/sale';
import { openAppWithService, signInWithPassword } from './support/sign-in';
import { unlockRegister } from './support/workday';

const CODE = `KQ-${'a1'.repeat(11)}`;

test('a scanned offer prices one of three units, and only once, on the ticket, in the order and in the reports', async () => {
  const { service, page } = await openAppWithService({ size: 'tablet' });
  const { email, tenant } = testAccount('ready');
  const business = service.business(tenant);
  const { guests } = business.demo();
  const customerId = guests[0]?.id ?? 0;
  const tacos = { productId: 1, productName: 'Street Tacos', price: 5 };
  business.offers.push({ code: CODE, customerId, ...tacos, expiresAt: Date.now() + 3_600_000, remainingUses: 1 });
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  const cashier = cashierAt(page);

  await cashier.add('Street Tacos', { quantity: 3 });
  await scan(page, CODE);
  await cashier.pressButton('Apply to Street Tacos');
  await page.getByText('Customer added · Street Tacos special applied.').waitFor();

  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await scan(page, `https://offers.test/offers/${CODE}`);
  await page.getByRole('button', { name: 'Apply to Street Tacos' }).first().click();
  await page.getByRole('dialog').getByText('This email special permits one offered unit per ticket.').waitFor();
  await cashier.pressButton('Cancel email special');

  await cashier.chooseTable('1');
  await cashier.tenderCash('4000');
  const { orderId, due } = await cashier.finish();
  // 2 × 9.50 + 5.00, 8.25 % tax and the 18 % tip that a ticket starts with.
  expect(due).toBe('$30.30');
  const order = business.demo().orders.find(({ id }) => id === orderId);
  expect(order).toMatchObject({ customerId, paid: true, totalAmount: 30.3 });
  expect(order?.orderDetailsModelList.map((line) => [line.quantity, line.basePrice, line.marketingOfferCode])).toEqual([
    [2, 9.5, undefined],
    [1, 5, CODE],
  ]);
  const thisSale = new URLSearchParams({ storeId: '1', from: `${order?.orderDate}`, to: `${order?.orderDate}` });
  const { totals } = buildLocalDemoDashboard(business.demo(), thisSale);
  expect(totals).toMatchObject({ netSales: 24, taxCollected: 1.98, tips: 4.32, cashSales: 30.3 });
  expect(localDemoTeamTips(business.demo(), thisSale)).toMatchObject({ totalTips: 4.32 });
});
