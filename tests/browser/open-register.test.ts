import { expect, test } from 'vitest';
import { testAccount, type TestService } from '../../tools/test-service';
import type { RunningApp } from './support';
import { card, openDeviceSession, openRegister, waitForTabs } from './support/register';
import { button, field, heading, openAppWithService, signInWithPassword, waitForLogin } from './support/sign-in';
import { accountEntryNames } from './support/stored-entries';
import { CASHIER_PIN, unlockRegister } from './support/workday';

const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 30_000 });

const sent = (service: TestService, call: RegExp) =>
  service.requests.filter(({ method, path }) => call.test(`${method} ${path}`));

async function expectSignedOut(service: TestService, app: RunningApp): Promise<void> {
  // The service answers a log-out only when it carries a token that still holds.
  await eventually(() => sent(service, /^POST auth\/logout/).map(({ status }) => Number(status) < 300)).toEqual([true]);
  await eventually(() => accountEntryNames(app)).toEqual([]);
}

test('the chosen store, cashier, station and drawer last until the sign-out, and no longer', async () => {
  const { service, app, page } = await openAppWithService();
  const { email } = testAccount('two-stores');
  await signInWithPassword(page, email);
  await page.getByRole('radio', { name: /Riverside/ }).click();
  await card(page, 'station', 'Register 2').waitFor();
  expect(await card(page, 'station', 'Register 1').count()).toBe(0);
  expect(await button(page, 'Open register').isDisabled()).toBe(true);
  await openRegister(page, 'Carlos Cashier', 'Register 2');
  await unlockRegister(page, CASHIER_PIN);
  await waitForTabs(page);

  service.requests.length = 0;
  await page.reload();
  await unlockRegister(page, CASHIER_PIN);
  await waitForTabs(page);
  expect(sent(service, /^GET pos\/policy/).at(-1)).toMatchObject({
    path: expect.stringContaining('storeId=2'),
    headers: { 'x-acting-cashier-id': '2', 'x-active-station-id': '2', 'x-active-drawer-id': '2' },
  });

  await openDeviceSession(page);
  await button(page, 'Sign out').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click();
  await waitForLogin(page);
  await expectSignedOut(service, app);

  // Without a reload, which would hide what is left in memory.
  service.requests.length = 0;
  await signInWithPassword(page, testAccount('ready', 'dispensary').email);
  await card(page, 'drawer', 'Drawer 1').waitFor();
  expect(await page.getByRole('radio', { checked: true }).count()).toBe(0);
  expect(service.requests.filter(({ headers }) => headers['x-acting-cashier-id'])).toEqual([]);
});

test('the opening count is recorded once, though its reply and its confirmation get lost', async () => {
  const { service, page } = await openAppWithService({ size: 'phone' });
  const { email, tenant } = testAccount('till-to-count', 'dispensary');
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  const amount = field(page, 'Opening cash amount');
  await amount.fill('1,000');
  await amount.press('Enter');
  await page.getByText('Enter the counted amount with up to two decimal places.').waitFor();

  service.disturb({ kind: 'lost-reply', only: /^POST cash-drawer\/1\/open/, times: 1 });
  const reading = { only: /^GET cash-drawer\/1$/, times: 1 };
  service.disturb({ kind: 'error', status: 409, message: 'Not now.', ...reading });
  // The look before the count is answered.
  service.disturb({ kind: 'slow', delayMs: 0, ...reading });
  await amount.fill('150.25');
  await amount.press('Enter');
  await page.getByText('Not now.').waitFor();
  expect(await page.getByRole('tab').count()).toBe(0);
  await button(page, 'Save count and open till').click();
  await waitForTabs(page);

  await page.reload();
  await unlockRegister(page);
  await waitForTabs(page);
  expect(service.business(tenant).tillEvents).toMatchObject([
    { eventType: 'OPEN', drawerId: 1, amount: 150.25, notes: 'Opening till count' },
  ]);
});

test('a closed till is changed for an open one, which the station keeps', async () => {
  const { service, page } = await openAppWithService();
  const { email, tenant } = testAccount('till-to-count');
  const business = service.business(tenant);
  business.drawers.push({ id: 2, storeId: 1, name: 'Patio', status: 'OPEN' });
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  await heading(page, 'Count the till before your first sale').waitFor();
  await button(page, 'Change till').click();

  await card(page, 'cashier', 'Olivia Owner').click();
  await card(page, 'station', 'Register 1').click();
  await card(page, 'drawer', 'Patio').click();
  await button(page, 'Open register').click();
  await unlockRegister(page);
  await waitForTabs(page);
  expect(business.stations).toMatchObject([{ id: 1, drawerId: 2 }]);
  expect(business.tillEvents).toEqual([]);
});

test('a register whose drawer was removed can be given another', async () => {
  const { service, page } = await openAppWithService();
  const { email, tenant } = testAccount('till-to-count');
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  service.business(tenant).drawers.length = 0;
  await page.reload();
  await unlockRegister(page);
  await heading(page, 'Check your register').waitFor();
  await button(page, 'Change till').click();
  await card(page, 'cashier', 'Olivia Owner').waitFor();
});

test('a second page takes the register over, and the first says so until it is chosen again', async () => {
  const { app, page } = await openAppWithService();
  await signInWithPassword(page, testAccount('ready').email);
  await card(page, 'cashier', 'Olivia Owner').waitFor();
  const second = await app.openPage();
  await heading(page, 'Brivel is open in another window').waitFor();
  await button(second, 'Sign Out').click();
  await waitForLogin(second);
  await eventually(() => accountEntryNames(app)).toEqual([]);

  await page.getByRole('link', { name: 'Use Brivel here' }).click();
  await waitForLogin(page);
  await heading(second, 'Brivel is open in another window').waitFor();
});

test('a sign-out before the register is open also drops the choices made so far', async () => {
  const { service, app, page } = await openAppWithService();
  await signInWithPassword(page, testAccount('ready').email);
  await card(page, 'cashier', 'Carlos Cashier').click();
  await eventually(() => accountEntryNames(app)).toContain('acting_cashier');
  await button(page, 'Sign Out').click();
  await waitForLogin(page);
  await expectSignedOut(service, app);
});
