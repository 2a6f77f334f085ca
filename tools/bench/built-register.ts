import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startApp, type AppPage, type RunningApp } from '../../tests/browser/support';
import { openRegister } from '../../tests/browser/support/register';
import { signInWithPassword, waitForLogin } from '../../tests/browser/support/sign-in';
import { unlockRegister } from '../../tests/browser/support/workday';
import { startTestCounter, storeCounterPrinters, type TestCounter } from '../test-counter';
import { startTestService, testAccount, type Business, type TestService } from '../test-service';

export interface BuiltRegister {
  readonly app: RunningApp;
  readonly page: AppPage;
  readonly service: TestService;
  readonly business: Business;
  readonly counter: TestCounter;
}

/** The production page on a tablet, unlocked, at the test service's restaurant and the test counter's printers. */
export async function atBuiltRegister<Result>(work: (register: BuiltRegister) => Promise<Result>): Promise<Result> {
  const service = await startTestService();
  const counter = await startTestCounter({ service });
  const dataDir = mkdtempSync(join(tmpdir(), 'brivel-bench-'));
  let app: RunningApp | undefined;
  try {
    await storeCounterPrinters(counter, dataDir);
    app = await startApp({ page: 'production', dataDir, settings: { SERVICE_URL: service.url } });
    const { email, tenant } = testAccount('ready');
    const page = await app.openPage({ size: 'tablet' });
    await waitForLogin(page);
    await signInWithPassword(page, email);
    await openRegister(page, 'Olivia Owner', 'Register 1');
    await unlockRegister(page);
    return await work({ app, page, service, business: service.business(tenant), counter });
  } finally {
    const stopped = Promise.resolve(app?.stop());
    await stopped.finally(async () => {
      await counter.close();
      await service.close();
      rmSync(dataDir, { recursive: true, force: true, maxRetries: 5 });
    });
  }
}
