import { expect, onTestFinished, test } from 'vitest';
import { startApp, type AppPage } from './support';
import { declineProductImports, openDeviceSession, waitForTabs } from './support/register';
import { button, field, openAppWithService, waitForLogin } from './support/sign-in';
import { accountEntryNames } from './support/stored-entries';
import { unlockRegister } from './support/workday';

async function waitForDemo(page: AppPage, business: string): Promise<void> {
  await page.getByText(business, { exact: true }).waitFor();
  await unlockRegister(page);
  await waitForTabs(page);
}

test.each([
  ['Brivel Restaurant', 'demo@brivel.test', 'Restaurant', 'tablet'],
  ['Brivel Cannabis', 'cannabis@brivel.test', null, 'phone'],
] as const)(
  '%s outlasts a reload, asks no service and leaves no sign-in behind',
  async (business, address, choice, size) => {
    const { service, app, page } = await openAppWithService({ size });
    await declineProductImports(page);
    // The login screen's probe shows that the service can be reached, so that its silence below means something.
    await expect.poll(() => service.requests.length, { timeout: 30_000 }).toBeGreaterThan(0);

    await field(page, 'Account').fill(address);
    await button(page, 'Next').click();
    // The dispensary's address opens its demo without a question.
    if (choice) await button(page, choice).click();
    await waitForDemo(page, business);
    expect(service.requests.splice(0).filter(({ method }) => method !== 'HEAD')).toEqual([]);
    await page.reload();
    await waitForDemo(page, business);
    await openDeviceSession(page);
    await page.getByText(/^Demo Owner · /).waitFor();
    expect(service.requests).toEqual([]);

    await page.getByRole('button', { name: /^Exit demo/ }).click();
    await waitForLogin(page);
    await page.reload();
    await waitForLogin(page);
    expect(await page.getByText('DEMO MODE').count()).toBe(0);
    expect(service.requests.filter(({ headers }) => headers.authorization)).toEqual([]);
    // What the demo wrote stays under its own prefix, where no real account looks.
    expect(accountEntryNames(app)).toEqual([]);
  },
);

test('without a network the demo changes its business, and a reload finds the new one', async () => {
  const app = await startApp();
  onTestFinished(app.stop);
  const page = await app.openPage();
  await declineProductImports(page);
  await waitForLogin(page);
  await page.setConnected(false);
  await button(page, 'Restaurant demo').click();
  await waitForDemo(page, 'Brivel Restaurant');

  await button(page, 'Switch demo business').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cannabis' }).click();
  await waitForDemo(page, 'Brivel Cannabis');
  await page.reload();
  await waitForDemo(page, 'Brivel Cannabis');
});
