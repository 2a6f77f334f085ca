import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { newestOrderId } from './support/books';
import { openRegister, waitForTabs } from './support/register';
import { cashierAt, sheet } from './support/sale';
import { button, field, openAppWithService, signInWithPassword } from './support/sign-in';
import { confirmDialog, unlockRegister } from './support/workday';

const first = testAccount('ready');

test.each([
  ['the same business', first, null],
  ['another business', testAccount('two-stores'), /^Main Street/],
])('a register that was cleared sells for %s, whose owner signs in there', async (_, next, store) => {
  const { service, page } = await openAppWithService();
  await signInWithPassword(page, first.email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  await waitForTabs(page);

  await button(page, 'Order setup').click();
  const setup = sheet(page, 'Order setup');
  const press = (name: string) => setup.getByRole('button', { name, exact: true }).click();
  await press('Clear session');
  await confirmDialog(page, 'Clear session');
  await press('Close order setup');
  // A PIN opens the register, but sells nothing there.
  await unlockRegister(page);
  await page.getByText('Press "Setup" and sign in with your work email.').waitFor();
  await button(page, 'Order setup').click();
  await field(page, 'Work email').fill(next.email);
  await press('Continue');
  await field(page, 'Account password').fill(next.password);
  const asked = service.requests.length;
  const newest = () => [first, next].map(({ tenant }) => newestOrderId(service.business(tenant)));
  const before = newest();
  await press('Sign in');

  if (store) await page.getByRole('radio', { name: store }).click();
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  const cashier = cashierAt(page);
  await cashier.add('Street Tacos');
  await cashier.chooseTable('2');
  await cashier.tenderCash('5000');
  const { orderId } = await cashier.finish();

  expect(newest()).toEqual([next === first ? orderId : before[0], orderId]);
  const sent = service.requests.slice(asked);
  const tenants = new Set(sent.map(({ headers }) => headers['tenant-name']).filter(Boolean));
  expect(tenants).toEqual(new Set([next.tenant]));
  const sales = sent.filter(({ method, path }) => method !== 'GET' && /\border\b/.test(path));
  const ids = ['x-acting-cashier-id', 'x-active-drawer-id', 'x-active-station-id'];
  expect(new Set(sales.map(({ headers }) => ids.map((id) => headers[id]).join()))).toEqual(new Set(['1,1,1']));
});
