import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { declineProductImports, openRegister } from './support/register';
import { cashierAt, limits, sheet } from './support/sale';
import { button, field, signInWithPassword } from './support/sign-in';
import { confirmDialog, unlockRegister } from './support/workday';

const FLOWER = 'Arroyo Sage by the Gram';

test('a dispensary sets up the counter’s scale and sells what it weighs', async () => {
  const { service, counter, page } = await openAppAtCounter();
  const { scale, receiptPrinter } = counter;
  const { email, tenant } = testAccount('ready', 'dispensary');
  const business = service.business(tenant);
  business.scales.clear();
  for (const product of business.demo().products) product.soldByWeight = product.name === FLOWER;
  const cashier = cashierAt(page);
  await declineProductImports(page);
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  await page.getByRole('tab', { name: 'Device', exact: true }).click();
  await page.getByRole('button', { name: /^Scales/ }).click();
  await field(page, 'IP address').fill(scale.host);
  scale.set({ grams: 3.52, fault: 'overloaded' });
  await cashier.pressButton('Test scale');
  await page.getByText('Scale response: OVERLOAD Raw: "Overload"').waitFor();
  scale.set({ fault: 'none' });
  await cashier.pressButton('Test scale');
  await page.getByText(/^Scale responded\..* Parsed: 3\.52 g$/).waitFor();
  await expect.poll(() => scale.getState().connections).toBe(0);
  await cashier.pressButton('Save');
  await confirmDialog(page, 'OK');

  await page.getByRole('tab', { name: 'Register', exact: true }).click();
  await cashier.attachGuest('Elena Montoya');
  await page.getByRole('button', { name: /^Deli Style Cannabis/ }).click();
  async function weigh(grams: number): Promise<void> {
    await page
      .getByRole('group', { name: 'Menu Items' })
      .getByRole('button', { name: RegExp(`^${FLOWER}`) })
      .click();
    await page.getByRole('button', { name: /^Use detected weight/ }).click();
    scale.set({ grams });
    await page.getByText(`Using live scale · ${grams} g`).waitFor();
    await button(page, 'Add to cart').click();
    await sheet(page, FLOWER).waitFor({ state: 'detached' });
  }
  // In floating point these two make 3.3000000000000003.
  await weigh(1.1);
  await weigh(2.2);
  await limits(page).getByText('Flower: 3.3 g (53.39 g left)').waitFor();
  await page.getByText(/^3\.3 items in cart/).waitFor();

  await cashier.tenderCash('5000');
  const { orderId } = await cashier.finish();
  const order = business.demo().orders.find(({ id }) => id === orderId);
  expect(order).toMatchObject({ paid: true, subtotal: 33, orderDetails: [{ quantity: 1.1 }, { quantity: 2.2 }] });
  await expect.poll(() => receiptPrinter.texts().length, { timeout: 30_000 }).toBe(1);
  const [receipt] = receiptPrinter.texts();
  expect(receipt).toMatch(/1\.1 X Arroyo[^$]*\$11\.00/);
  expect(receipt).toMatch(/2\.2 X Arroyo[^$]*\$22\.00/);
});
