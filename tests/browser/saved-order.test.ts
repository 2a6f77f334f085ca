/*
 * Plays two registers against one order: it is saved under another register's mark, opened in the
 * page as far as the cash sheet, paid by the other register, and then submitted in the page as
 * well. The other register is no second browser but direct calls to the test service. These borrow
 * the page's authorization, so the page has to sign in first, and they carry an `x-register`
 * header that later tells them from the page's own requests.
 */
import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { declineProductImports, openRegister } from './support/register';
import { cashierAt, sheet } from './support/sale';
import { button, openAppWithService, signInWithPassword } from './support/sign-in';
import { unlockRegister } from './support/workday';

test('a dispensary’s cash is not taken for an order that another register has paid meanwhile', async () => {
  const { email, tenant } = testAccount('ready', 'dispensary');
  const { service, page } = await openAppWithService();
  const cashier = cashierAt(page);
  await declineProductImports(page);
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  const authorization = service.requests.findLast(({ headers }) => headers.authorization)?.headers.authorization ?? '';
  async function fromOtherRegister(path: string, body: object): Promise<void> {
    const reply = await fetch(`${service.url}${path}`, {
      method: 'POST',
      headers: { authorization, 'tenant-name': tenant, 'content-type': 'application/json', 'x-register': 'other' },
      body: JSON.stringify(body),
    });
    expect(reply.ok, await reply.text()).toBe(true);
  }
  const savedOrder = () =>
    service
      .business(tenant)
      .demo()
      .orders.find(({ clientOrderKey }) => clientOrderKey === 'k1');
  // An existing demo order lends the product, so that id and name belong together.
  const sold = service.business(tenant).demo().orders[0]?.orderDetails[0];
  const orderDetails = [{ productId: sold?.productId, productName: sold?.productName, basePrice: 10, quantity: 1 }];
  await fromOtherRegister('order/kiosk/save', {
    clientOrderKey: 'k1',
    customerId: 101,
    storeId: 1,
    totalAmount: 10,
    orderDetails,
  });
  const orderId = savedOrder()?.id;

  await page.getByRole('tab', { name: 'Orders', exact: true }).click();
  await page.getByRole('searchbox', { name: 'Search orders' }).fill(String(orderId));
  await page.getByRole('button', { name: `#${orderId}` }).click();
  await cashier.pressButton('Charge 10.00');
  await sheet(page, 'Cash payment').waitFor();

  // The page's cash sheet was opened before this payment, so what it shows is out of date from
  // here on.
  await fromOtherRegister(`order/paid/cash/${orderId}`, { amount: 10, totalAmount: 10, cashTendered: 10 });
  for (const key of 'C2000') await cashier.pressButton(key);
  await cashier.pressButton('Submit cash payment');

  await page.getByText('Order is already paid. No second payment was recorded.').waitFor();
  await button(page, 'Refund').waitFor();
  // Leaves the page's own writes. A cash payment sent by the page would stand in this list as a
  // second path.
  const writes = service.requests.filter(({ method, headers }) => method !== 'GET' && !headers['x-register']);
  expect(writes.map(({ path }) => path).filter((path) => /order/.test(path))).toEqual([
    `cannabis-compliance/orders/${orderId}/checkout`,
  ]);
  // `toMatchObject` also compares the lengths of arrays, so a second payment of 10 would fail
  // here.
  expect(savedOrder()).toMatchObject({ paid: true, orderPayments: [{ amount: 10 }] });
});
