import { NATIVE_PRINT_BUILD_INFO, setActiveCashierSession, startLocalDemoSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { failure, scriptAppService } from '../testing';
import {
  flushMobileFailureReportQueue,
  installMobileKovraRuntimeLogger,
  logMobileRuntimeError,
  mobileFailureReportQueue,
  reportMobilePrinterFailure,
  reportMobilePrinterFailurePersisted,
} from '.';

const REPORTS = 'printer/failure-report';
const BUGS = 'dev/bugs/log';

let service: ReturnType<typeof scriptAppService>;

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ stationId: 2 });
  service = scriptAppService();
});

/** What has reached a path once the work in the background has ended. */
async function postedTo(path: string): Promise<unknown[]> {
  await new Promise((resolve) => setTimeout(resolve));
  return service.requests.filter((request) => request.path === path).map(({ body }) => body);
}

test('an uncaught fatal error is reported once, and every error reaches the earlier handler once', async () => {
  const previous = vi.fn();
  testDevice.errorHandler = previous;
  installMobileKovraRuntimeLogger();
  installMobileKovraRuntimeLogger();
  const handle = device.errors.getGlobalHandler();

  handle?.(new TypeError('Broken'), true);
  handle?.(new TypeError('Broken'), true);
  handle?.(new Error('Harmless'), false);
  handle?.(Object.create(null), true);

  expect(previous).toHaveBeenCalledTimes(4);
  expect(await postedTo(REPORTS)).toMatchObject([
    { tenant: 'acme', message: 'Broken', deskshell: false, context: { fatal: true, errorName: 'TypeError' } },
  ]);
  expect(await postedTo(BUGS)).toEqual([]);
});

test("the operator's tenant also files a bug record, with a bounded copy of its details", async () => {
  testDevice.buildConfig.OPERATOR_TENANT_SLUG = 'acme';
  const loop: Record<string, unknown> = {};
  loop.self = loop;
  logMobileRuntimeError({ scope: 'checkout', error: { message: ' Reader lost ' }, metadata: loop });

  const metadata = { self: { self: { self: { self: '[depth-limit]' } } } };
  expect(await postedTo(BUGS)).toMatchObject([
    { title: 'Mobile runtime error', severity: 'HIGH', description: 'Reader lost', runtimeContext: { metadata } },
  ]);
  expect(await postedTo(REPORTS)).toEqual([]);
});

test('a printer failure that the service refuses goes out with the next flush', async () => {
  service.script[`POST ${REPORTS}`] = failure(403);
  reportMobilePrinterFailure({ jobType: 'receipt', context: { stationId: 9, nativePrintBuild: 'forged' } });
  await vi.waitFor(async () => expect(await mobileFailureReportQueue.getQueue()).toMatchObject([{ attemptCount: 1 }]));

  service.script[`POST ${REPORTS}`] = {};
  expect(await flushMobileFailureReportQueue()).toEqual({ queued: 1, sent: 1, failed: 0 });
  expect((await postedTo(REPORTS))[1]).toMatchObject({
    source: 'android-receipt-printer',
    reason: 'RECEIPT_PRINT_FAILED',
    message: 'Printer did not accept the print job.',
    stationId: 2,
    context: { stationId: 9, nativePrintBuild: NATIVE_PRINT_BUILD_INFO },
  });
});

test('a local demo reports and stores nothing', async () => {
  testDevice.buildConfig.OPERATOR_TENANT_SLUG = 'acme';
  startLocalDemoSession('restaurant');
  const before = new Map(testDevice.stored);

  logMobileRuntimeError({ scope: 'error-boundary', error: 'In the demo' });
  reportMobilePrinterFailure({});
  expect(await reportMobilePrinterFailurePersisted({})).toEqual({ failureReportId: 'local-demo-no-notification' });
  expect(await postedTo(REPORTS)).toEqual([]);
  expect(testDevice.stored).toEqual(before);
});
