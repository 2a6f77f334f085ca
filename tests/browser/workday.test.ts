import { expect, onTestFinished, test } from 'vitest';
import { testAccount, type TestService } from '../../tools/test-service';
import { startApp, type AppPage } from './support';
import { declineProductImports, openRegister, waitForTabs } from './support/register';
import { button, field, heading, openAppWithService, signInWithPassword } from './support/sign-in';
import { CASHIER_PIN, confirmDialog, enterPin, lockCard, openPos, OWNER_PIN } from './support/workday';

const { email, tenant } = testAccount('ready');

const punches = ({ requests }: TestService) =>
  requests.filter(({ method, path }) => method === 'POST' && /^workforce\/time-clock\/(clock|breaks)/.test(path));

const cardSays = (page: AppPage, text: string | RegExp) => lockCard(page).getByText(text).waitFor();

test('a cashier clocks in, takes a break, is locked out by a lost connection and ends the shift', async () => {
  const { service, page } = await openAppWithService();
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');

  await enterPin(page, '000000');
  await cardSays(page, 'This PIN is not right.');
  for (let presses = 0; presses < 20; presses++) {
    await page.keyboard.press('Tab');
    expect(await page.locator('[role=tab]:focus').count()).toBe(0);
  }

  await enterPin(page, CASHIER_PIN);
  await heading(page, 'Carlos Cashier').waitFor();
  await openPos(page);
  await waitForTabs(page);

  await button(page, 'Go on break').click();
  await enterPin(page, CASHIER_PIN);
  await button(page, 'Go on break').click();
  await button(page, 'Start break').click();
  await cardSays(page, /^(Planned return: |Your break has started\.).* The register stays locked\.$/);
  await enterPin(page, CASHIER_PIN);
  await cardSays(page, 'On break · 0 minutes');
  await button(page, 'Open POS').click();
  await confirmDialog(page, 'End break & open POS');

  // The open dialog must not stand above the lock.
  await button(page, 'Order setup').click();
  await button(page, 'Shift End').click();
  service.disturb({ kind: 'unreachable' });
  await page.setConnected(false);
  await enterPin(page, OWNER_PIN);
  await cardSays(page, 'PIN is incorrect.');
  service.recover();
  await page.setConnected(true);
  await button(page, 'Choose your name').click({ trial: true });
  await enterPin(page, CASHIER_PIN);
  await openPos(page);

  await button(page, 'Order setup').click();
  await button(page, 'Shift End').click();
  await heading(page, 'End shift for Carlos Cashier?').waitFor();
  await button(page, 'End shift & print closeout report').click();
  await cardSays(page, /^Your shift has ended and the register is locked\. Printing failed: .*printer/i);
  await button(page, 'Print my closeout report').waitFor();

  expect(punches(service)).toMatchObject([
    { path: expect.stringContaining('clock-in'), body: { userId: 2, stationId: 1, drawerId: 1 } },
    { path: expect.stringContaining('breaks/start'), headers: { 'x-acting-cashier-id': '2' } },
    { path: expect.stringContaining('breaks/end') },
    { path: expect.stringContaining('clock-out'), status: 200 },
  ]);
  expect(service.requests.find(({ path }) => path.includes('employee-closeout'))?.status).toBe(200);
});

test('an owner adds an employee at the lock, and a shared PIN is replaced with her consent', async () => {
  const { service, page } = await openAppWithService({ size: 'phone' });
  const { staff } = service.business(tenant);
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');

  await button(page, 'New employee').click();
  await field(page, 'First Name').fill('Nia');
  await field(page, 'PIN (6-digit)').fill('112233');
  await button(page, 'Create employee').click();
  await field(page, 'Enter PIN').fill(OWNER_PIN);
  await button(page, 'Confirm').click();
  await cardSays(page, 'Employee created. They can now sign in with their new PIN.');

  for (const member of staff) if (member.firstName === 'Nia') member.pin = CASHIER_PIN;
  await enterPin(page, CASHIER_PIN);
  await page.getByRole('button', { name: /^Choose Nia #/ }).click();
  await enterPin(page, CASHIER_PIN);
  await field(page, 'New unique PIN').fill('445566');
  await field(page, 'Confirm new unique PIN').fill('445566');
  await page.getByRole('radio', { name: 'Approving manager Olivia Owner #1' }).click();
  await field(page, 'Approving manager PIN').fill(OWNER_PIN);
  await button(page, 'Authorize & save unique PIN').click();
  await openPos(page);
  await waitForTabs(page);
  expect(staff.map(({ pin }) => pin)).toEqual([OWNER_PIN, CASHIER_PIN, '445566']);
});

test.each(['Restaurant demo', 'Dispensary demo'])(
  '%s: the card tells a PIN, and the keyboard does the rest',
  async (demo) => {
    const app = await startApp();
    onTestFinished(app.stop);
    const page = await app.openPage();
    await button(page, demo).click();
    const hint = await lockCard(page)
      .getByText(/^Demo owner PIN/)
      .innerText();
    // The demo can be left without a PIN.
    await page.getByRole('button', { name: /^Exit demo/ }).click({ trial: true });

    await field(page, '6-digit employee PIN').and(page.locator(':focus')).waitFor();
    await page.keyboard.type(`${hint.slice(-6)}\n`);
    await button(page, 'Open POS').and(page.locator(':focus')).waitFor();
    await page.keyboard.press('Enter');
    await page.getByRole('alertdialog').waitFor();
    await page.keyboard.press('Enter');
    await declineProductImports(page);
    await waitForTabs(page);
  },
);
