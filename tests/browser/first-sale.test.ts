/*
 * Sells in a real browser page and compares the amount due and the change with figures worked out
 * beforehand. The two demo tests start an app without a service and sell twice in one session, so
 * the second sale also shows that the first left nothing behind. The last test signs in against a
 * test service and reads the orders that reach it, first online and then after a spell offline.
 * The register must be unlocked before anything is sold, and again once the connection is back.
 */
import { expect, onTestFinished, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { startApp, type AppPage, type PageOptions } from './support';
import { openRegister } from './support/register';
import { byKeyboard, byTouch, cashierAt, limits, sheet } from './support/sale';
import { button, openAppWithService, signInWithPassword } from './support/sign-in';
import { confirmDialog, enterPin, OWNER_PIN, unlockRegister } from './support/workday';

async function openDemo(name: string, options: PageOptions): Promise<AppPage> {
  const app = await startApp();
  // Registered before the page opens, so the app is stopped even if a later step of the helper
  // throws.
  onTestFinished(app.stop);
  const page = await app.openPage(options);
  await button(page, name).click();
  await unlockRegister(page);
  return page;
}

/** Runs in the page. */
function isInSight(element: Element): boolean {
  // The rectangle is in viewport coordinates, which is what elementFromPoint expects. With x 100
  // and width 40 the probe is at 120. Whatever lies on top there must be the element or a
  // descendant; outside the viewport the probe finds null and the answer is false.
  const { x, y, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

test('the restaurant demo makes two cash sales on a tablet, by keyboard', async () => {
  const page = await openDemo('Restaurant demo', { size: 'tablet' });
  const cashier = cashierAt(page, byKeyboard);

  await cashier.add('Street Tacos', { option: 'Extra spicy', quantity: 2 });
  await page.getByRole('button', { name: /^Street Tacos Extra spicy \$19\.00/ }).waitFor();
  expect(await button(page, 'Charge').isDisabled()).toBe(true);
  await cashier.chooseTable('1');
  // The tender is typed as digits of cents, so 3000 is $30.00. The sum due is 19.00 + 1.57 + 3.42
  // = 23.99, which leaves 6.01.
  await cashier.tenderCash('3000');
  const first = await cashier.finish();
  // 19.00, 8.25 % tax and the 18 % tip that a ticket starts with.
  expect(first).toMatchObject({ due: '$23.99', change: '$6.01' });

  await cashier.add('Green Chile Burrito');
  await cashier.tenderCash('2000');
  const second = await cashier.finish();
  expect(second).toMatchObject({ due: '$14.52', change: '$5.48' });
  expect(second.orderId).toBeGreaterThan(first.orderId);
});

test('the dispensary demo sells to an adult and then to a patient on a phone, by touch', async () => {
  const page = await openDemo('Dispensary demo', { size: 'phone', scheme: 'dark', touch: true });
  const cashier = cashierAt(page, byTouch);
  const showPane = (name: RegExp) => page.getByRole('tab', { name }).tap();
  await cashier.pressButton('Close RLD product import');
  await button(page, 'Review').waitFor();
  // The row begins further left, and the chosen category would stand half beyond the edge.
  const category = await button(page, 'Cannabis Packaged').boundingBox();
  // Without a box the sum becomes Infinity, so a missing button fails here instead of passing as
  // zero.
  expect((category?.x ?? 0) + (category?.width ?? Infinity)).toBeLessThan(390);

  await cashier.add('Mesa Sunrise 1g');
  await showPane(/^Cart/);
  await limits(page).getByText('Flower: 1 g').waitFor();
  // The offer to import would lie on the limits.
  await button(page, 'Review').waitFor({ state: 'hidden' });
  await cashier.pressButton('Charge');
  await page.getByRole('alert').getByText('Select a guest before cannabis checkout.').waitFor();
  // The refusal leaves the cart as it was: the guest is added to the same ticket, and nothing is
  // put in again.
  await cashier.attachGuest('Elena Montoya');
  await cashier.tenderCash('1000');
  expect(await cashier.finish()).toMatchObject({ due: '$9.68', change: '$0.32' });

  await showPane(/^Products/);
  await cashier.attachGuest('Marcus Whitfield');
  await cashier.add('Mesa Sunrise 1g', { quantity: 2 });
  await showPane(/^Cart/);
  await limits(page).getByText('Projected remaining: 423').waitFor();
  await cashier.tenderCash('2000');
  // A patient pays neither tax nor excise.
  expect(await cashier.finish()).toMatchObject({ due: '$16.52', change: '$3.48' });
});

test('the service gets a cash sale at once, and one made offline when the connection returns', async () => {
  const { email, tenant } = testAccount('ready');
  const { service, page } = await openAppWithService();
  const business = service.business(tenant);
  // The demo business may already hold orders, so their ids are noted first and newOrders reports
  // only what was added since. Its filter makes a new array, so sorting does not reorder the
  // service's own list.
  const earlier = new Set(business.demo().orders.map(({ id }) => id));
  const newOrders = () =>
    business
      .demo()
      .orders.filter(({ id }) => !earlier.has(id))
      .sort((one, other) => one.id - other.id);
  const paidInCash = (productName: string, amount: number) => ({
    paid: true,
    totalAmount: amount,
    cashierName: 'Olivia Owner',
    orderDetails: [{ productName, quantity: 1 }],
    orderPayments: [{ paymentType: 'cash', amount, cashierName: 'Olivia Owner' }],
  });
  const cashier = cashierAt(page);
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  // On a phone's side, the headers leave the products enough height to press one.
  await page.setViewportSize({ width: 800, height: 360 });
  const search = page.getByRole('searchbox', { name: 'Search menu items' });
  const tab = page.getByRole('tab', { name: 'Register' });
  // The tops of the search box and the tab must lie more than 96 pixels apart: 48 are taken off
  // here, and the poll asks for more than 48 beyond that.
  const roomBetween = async () => ((await tab.boundingBox())?.y ?? 0) - ((await search.boundingBox())?.y ?? 0) - 48;
  await expect.poll(roomBetween).toBeGreaterThan(48);

  await cashier.add('Street Tacos');
  await cashier.chooseTable('2');
  await cashier.tenderCash('2000');
  // Nor does the foot of a sheet cover what the customer gets back.
  await expect.poll(() => sheet(page, 'Cash payment completed').getByText('$8.01').evaluate(isInSight)).toBe(true);
  await page.setViewportSize({ width: 1180, height: 820 });
  const online = await cashier.finish();
  expect(online).toMatchObject({ due: '$11.99', change: '$8.01' });
  expect(newOrders()).toMatchObject([{ id: online.orderId, tips: 1.71, ...paidInCash('Street Tacos', 11.99) }]);

  service.disturb({ kind: 'unreachable' });
  await page.setConnected(false);
  await enterPin(page, OWNER_PIN);
  await confirmDialog(page, 'I understand — enable offline');
  await cashier.add('Green Chile Burrito');
  await cashier.tenderCash('2000');
  await confirmDialog(page, 'Cash received');
  expect(await cashier.finish()).toMatchObject({ due: '$14.52', change: '$5.48' });
  // The count must still be one: the offline sale is finished for the cashier, but the service has
  // not heard of it.
  expect(newOrders()).toHaveLength(1);

  service.recover();
  await page.setConnected(true);
  // The poll ends at the first uploaded sale. The array match further down then demands exactly
  // one, so a sale sent twice would fail there. Its amounts are in cents: 2000 - 1452 = 548.
  await expect.poll(() => business.offline.cashSales.length, { timeout: 45_000 }).toBeGreaterThan(0);
  await unlockRegister(page);
  expect(business.offline.cashSales).toMatchObject([
    { sale: { amountCents: 1452, cashTenderedCents: 2000, changeDueCents: 548 } },
  ]);
  expect(newOrders()).toMatchObject([{ id: online.orderId }, paidInCash('Green Chile Burrito', 14.52)]);
});
