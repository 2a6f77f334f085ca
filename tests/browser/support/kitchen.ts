import { onTestFinished } from 'vitest';
import { startWebRegister, storeCounterPrinters, type TestCounter } from '../../../tools/test-counter';
import type { TestAccount, TestService } from '../../../tools/test-service';
import { startApp } from './app';
import { temporaryFolder } from './counter';

/** The store's own device, with the hosted register. Only that prints what the other registers send to the kitchen. */
export async function openStoreDevice(service: TestService, counter: TestCounter, account: TestAccount) {
  const webRegister = await startWebRegister(service, counter, account);
  onTestFinished(webRegister.switchOff);
  const dataDir = temporaryFolder();
  await storeCounterPrinters(counter, dataDir);
  const app = await startApp({ dataDir, settings: { SERVICE_URL: service.url, WEB_APP_URL: webRegister.url } });
  onTestFinished(app.stop);

  const web = (await app.openPage()).frameLocator('iframe');
  await web.getByLabel('Password').fill(account.password);
  await web.getByRole('button', { name: 'Sign in' }).click();
  await web.getByRole('button', { name: 'Sign out' }).waitFor();
  await web
    .getByText(/^Storage {"ready":true/)
    .first()
    .waitFor();
  return {
    printKitchenRequests: () => web.getByRole('button', { name: 'Print what was sent to the kitchen' }).click(),
  };
}
