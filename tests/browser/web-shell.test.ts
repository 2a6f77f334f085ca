import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startTestCounter, startWebRegister } from '../../tools/test-counter';
import { startTestService, TEST_PASSWORD } from '../../tools/test-service';
import { startApp, type AppOptions } from './support';
import { writeCameraFilm } from './support/camera-film';
import { openRegister } from './support/register';
import { cashierAt, scan, sheet } from './support/sale';
import { button } from './support/sign-in';
import { confirmDialog, enterPin, OWNER_PIN, unlockRegister } from './support/workday';

/** The app around the counter's page, whose owner has signed in there. */
async function openWebShell(options: AppOptions = {}) {
  const service = await startTestService();
  onTestFinished(service.close);
  const counter = await startTestCounter({ service });
  onTestFinished(counter.close);
  const webRegister = await startWebRegister(service, counter);
  onTestFinished(webRegister.switchOff);
  const settings = { SERVICE_URL: service.url, WEB_APP_URL: webRegister.url };
  const app = await startApp({ ...options, settings, cardReader: counter.cardReader.url });
  onTestFinished(app.stop);

  const page = await app.openPage();
  const web = page.frameLocator('iframe');
  const press = (name: string) => web.getByRole('button', { name, exact: true }).click();
  const hear = (reply: RegExp) => web.getByRole('listitem').filter({ hasText: reply }).first().waitFor();
  const sent = () => service.requests.map(({ method, path }) => `${method} ${path}`);
  await web.getByLabel('Password').fill(TEST_PASSWORD);
  await press('Sign in');
  // The device speaks for the page's owner once it has opened that owner's storage.
  await web.getByRole('button', { name: 'Sign out' }).waitFor();
  await hear(/^Storage {"ready":true/);
  return { service, counter, page, web, press, hear, sent };
}

test('the page takes a card, prints, scans, weighs and exports through the device', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-web-shell-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const camera = join(folder, 'code.y4m');
  await writeCameraFilm(camera, 'SOUP-42', 'QRCode');
  const { counter, page, web, press, hear, sent } = await openWebShell({ camera });

  await press('Take a card');
  const done = sheet(page, 'Payment Successful').getByRole('button', { name: 'Done' });
  await done.waitFor();
  // A scanner that types like a keyboard presses nothing.
  await scan(page, '4006381333931');
  await done.click();
  await hear(/^TERMINAL_PAYMENT_RESULT .*"pi_/);
  expect(counter.cardReader.charged).toMatchObject([{ amount: 1250 }]);

  for (const name of ['Print a receipt', 'Print a kitchen ticket', 'Print a label', 'Open the drawer'])
    await press(name);
  await web
    .getByText(/^NATIVE_PRINT_RESULT {"ok":true/)
    .nth(3)
    .waitFor();
  expect(counter.receiptPrinter.texts().join()).toContain('From the page');
  expect(counter.kitchenPrinter.texts()).toEqual([expect.stringContaining('1 Soup')]);
  expect([counter.labelPrinter.labels.length, counter.receiptPrinter.getState().drawerPulses]).toEqual([1, 1]);

  counter.scale.set({ grams: 3.5 });
  await press('Start weighing');
  await web.getByText('3.5 g').waitFor();
  await press('Scan');
  await hear(/^NATIVE_SCAN_RESULT {"barcode":"SOUP-42"/);

  const [download] = await Promise.all([page.waitForEvent('download'), press('Export a report')]);
  expect(download.suggestedFilename()).toBe('custom-item-transactions-1-2026-01-31.csv');

  // The page's sign-out changes the device's account, which must not reload the page.
  await press('Sign out');
  await expect.poll(sent).toContain('POST auth/logout');
  await web.getByLabel('Password').fill('');
  await hear(/^TERMINAL_PAYMENT_RESULT/);
});

test('without a connection the page’s ticket is sold on the device, which returns once its cash is settled', async () => {
  const { service, page, web, press, hear, sent } = await openWebShell();
  const cashier = cashierAt(page);
  async function askToReturn(): Promise<void> {
    await button(page, 'Return to main app').click();
    await confirmDialog(page, 'Return to main app');
  }

  await press('Open the offline register');
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  await page
    .getByRole('button', { name: /^Street Tacos/ })
    .first()
    .waitFor();
  // The device asks for this once it holds the whole menu. Before that it doesn't sell without a connection.
  await expect.poll(() => sent().join(), { timeout: 30_000 }).toContain('payment/fees/offline-policy');
  await askToReturn();
  await press('Add a dish');
  await hear(/^RESTAURANT_DRAFT_CHECKPOINT_RESULT {"ok":true/);

  service.disturb({ kind: 'unreachable' });
  await page.setConnected(false);
  await button(page, 'Use offline register').click();
  await enterPin(page, OWNER_PIN);
  await confirmDialog(page, 'I understand — enable offline');
  await button(page, 'Review recovery status').click();
  await button(page, 'Import unpaid draft into on-device register').click();
  await confirmDialog(page, 'OK');
  await button(page, 'Back to register').click();
  await cashier.tenderCash('2000');
  await page.getByText(/^Order total: USD 12\.45/).waitFor();
  await confirmDialog(page, 'Cancel');
  await page.keyboard.press('Escape');

  service.recover();
  await page.setConnected(true);
  await askToReturn();
  await page.getByText(/^Review the original cash intent/).waitFor();
  await confirmDialog(page, 'OK');
  await button(page, 'Review recovery status').click();
  await button(page, 'Confirm cash was collected').click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await button(page, 'Confirm cash was collected').waitFor({ state: 'detached' });
  await button(page, 'Back to register').click();
  await askToReturn();
  await web.getByRole('button', { name: 'Add a dish' }).waitFor();
});
