import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { startTestCounter, storeCounterPrinters, type TestCounter } from '../../../tools/test-counter';
import { startTestService } from '../../../tools/test-service';
import { type AppOptions, startApp } from './app';
import type { PageOptions } from './browser';
import { type AppWithService, waitForLogin } from './sign-in';

export interface AppAtCounter extends AppWithService {
  readonly counter: TestCounter;
  /** `startApp(appOptions)` is the same device again, after `app.kill()`. */
  readonly appOptions: AppOptions;
}

export interface CounterAppOptions extends Omit<AppOptions, 'dataDir' | 'cardReader'> {
  /** False for a device on which nobody has set up a printer yet. */
  readonly hasPrinters?: boolean;
}

/** It goes with the test. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-counter-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

/** As `npm run test-service` sets a device up, showing the login screen. Everything ends with the test. */
export async function openAppAtCounter(
  pageOptions?: PageOptions,
  { hasPrinters = true, ...options }: CounterAppOptions = {},
): Promise<AppAtCounter> {
  const service = await startTestService();
  onTestFinished(service.close);
  const counter = await startTestCounter({ service });
  onTestFinished(counter.close);
  const dataDir = temporaryFolder();
  if (hasPrinters) await storeCounterPrinters(counter, dataDir);

  const settings = { SERVICE_URL: service.url, LABEL_PREVIEW_URL: counter.url, ...options.settings };
  const appOptions = { ...options, settings, dataDir, cardReader: counter.cardReader.url };
  const app = await startApp(appOptions);
  onTestFinished(app.stop);
  const page = await app.openPage(pageOptions);
  await waitForLogin(page);
  return { service, counter, app, appOptions, page };
}
