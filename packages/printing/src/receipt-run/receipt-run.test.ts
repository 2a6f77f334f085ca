import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { createFakePrinters, createFakeStarPrinters, testDevice } from '@brivel/device/testing';
import { buildEscPosFromPlainText } from '@brivel/receipts';
import { beforeEach, expect, test, vi } from 'vitest';
import { savePrinterRawProtocol, savePrinterUsbConfig, saveRoledPrinters, saveTcpConfig } from '../settings';
import { startNetworkPrinter } from '../testing/network-printer';
import { startReceiptPrinting } from '../testing/receipt-counter';
import { receiptSettingsForNativeTarget, type ReceiptPrintRun } from '.';

const RUN: ReceiptPrintRun = {
  plainText: 'Total $6.50',
  escOptions: {},
  source: 'sale',
  isTestPrint: false,
  orderId: 41,
};
const QUEUED = { ...RUN, queue: { idempotencyKey: 'receipt:41' } };

async function attachUsbPrinter() {
  const printers = (testDevice.printers = createFakePrinters());
  await savePrinterUsbConfig({ vendorId: 1, productId: 2 });
  return printers;
}

async function attachStarPrinter() {
  const star = (testDevice.starPrinters = createFakeStarPrinters());
  await Promise.all([saveTcpConfig('10.0.0.9', 9100), savePrinterRawProtocol('starline')]);
  return star;
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('a named network printer hides the saved one, and its job prints once, also across a restart', async () => {
  const usb = await attachUsbPrinter();
  const printer = await startNetworkPrinter();
  const settingsOverrides = receiptSettingsForNativeTarget({
    host: printer.host,
    port: printer.port,
    rawProtocol: 'escpos',
  });
  const first = await startReceiptPrinting().runConfiguredReceiptPrint({ ...QUEUED, settingsOverrides });
  const again = await startReceiptPrinting().runConfiguredReceiptPrint({ ...QUEUED, settingsOverrides });

  expect(first).toMatchObject({
    success: true,
    transport: 'raw-tcp-9100',
    printLog: { printed: true, usbPresent: true },
  });
  expect(again).toMatchObject({ success: true, queuedJobId: first.queuedJobId, printLog: { printed: false } });
  await vi.waitFor(() => expect(printer.jobs).toEqual([buildEscPosFromPlainText(RUN.plainText)]));
  expect(usb.jobs).toEqual([]);
});

test('without a single printer, the first that prints receipts by its role takes them, in its own language', async () => {
  const printers = (testDevice.printers = createFakePrinters());
  const usb = { kind: 'usb', vendorId: 1, productId: 2 } as const;
  await saveRoledPrinters([
    { id: 'k', label: 'Kitchen', role: 'kitchen', transport: { kind: 'tcp', host: '10.0.0.9', port: 9100 } },
    { id: 'c', label: 'Counter', role: 'both', transport: usb, rawProtocol: 'starline' },
  ]);
  expect(await startReceiptPrinting().runConfiguredReceiptPrint(RUN)).toMatchObject({ success: true });
  const inItsLanguage = buildEscPosFromPlainText(RUN.plainText, { protocol: 'starline' });
  expect(printers.jobs.map(({ bytes }) => bytes)).toEqual([inItsLanguage]);
});

test.each<[string, () => Promise<unknown>, string, string]>([
  ['none is set up', async () => {}, 'choose-transport', 'No usable receipt printer transport is configured.'],
  [
    'it refuses',
    async () => ((await attachUsbPrinter()).accept = () => false),
    'usb',
    'USB printer rejected the print job.',
  ],
  [
    'it is off',
    async () => {
      const printer = await startNetworkPrinter();
      await Promise.all([saveTcpConfig(printer.host, printer.port), printer.switchOff()]);
    },
    'tcp-connect',
    '',
  ],
])('a failure names its phase and is reported when %s', async (_, setUp, phase, error) => {
  await setUp();
  const { runConfiguredReceiptPrint, reports } = startReceiptPrinting();
  const { message, ...result } = await runConfiguredReceiptPrint(QUEUED);
  expect(result).toMatchObject({ success: false, failureReportQueued: true, failureReportId: 'report-1' });
  expect(message).toMatch(new RegExp(`^FAIL sale\nphase=${phase}\n[^]*Error: ${error}[^]*coverOpen=undefined`));
  expect(reports).toMatchObject([{ reason: 'RECEIPT_PRINT_FAILED', orderId: 41, message, printLog: { phase } }]);
});

test('a Star failure passes through the queue whole, and a report that can’t be stored costs only its id', async () => {
  (await attachStarPrinter()).before = (call) => {
    if (call === 'open') throw Object.assign(new Error('Taken'), { name: 'StarIO10InUseError' });
  };
  const { runConfiguredReceiptPrint } = startReceiptPrinting({
    persistFailure: () => Promise.reject(new Error('Full')),
  });
  expect(await runConfiguredReceiptPrint(QUEUED)).toMatchObject({
    message: expect.stringMatching(/^Receipt printer is busy\./),
    failureReportQueued: false,
    failureReportId: null,
    printLog: { phase: 'star-open', starIdentifier: '10.0.0.9', error: { sdkError: { name: 'StarIO10InUseError' } } },
  });
});

test('a printer that won’t let go has printed all the same, and is reported once in five minutes', async () => {
  (await attachStarPrinter()).before = (call) => {
    if (call === 'close') throw new Error('Stuck');
  };
  const { runConfiguredReceiptPrint, reports } = startReceiptPrinting();
  const now = vi.spyOn(device.clock, 'now');
  for (const time of [1_000_000, 1_299_999, 1_300_000]) {
    now.mockReturnValue(time);
    expect(await runConfiguredReceiptPrint(RUN)).toMatchObject({ success: true, printLog: { phase: 'star-close' } });
  }
  now.mockRestore();
  const warning = { reason: 'RECEIPT_PRINT_CLEANUP_WARNING', message: expect.stringContaining('error=close: Stuck') };
  expect(reports).toMatchObject([warning, warning]);
});

test.each<[Partial<ReceiptPrintRun>, string]>([
  [{ escOptions: { openDrawer: true } }, 'cannot contain drawer commands'],
  [{ renderedPayload: { protocol: 'starline', bytes: Uint8Array.of(1) } }, 'protocol does not match'],
  [{ renderedPayload: { protocol: 'escpos', html: '<p>' } }, 'missing the payload'],
])('a rendered receipt is refused before it is queued (%#)', async (change, reason) => {
  await attachUsbPrinter();
  const { runConfiguredReceiptPrint, queue } = startReceiptPrinting();
  const renderedPayload = { protocol: 'escpos', bytes: Uint8Array.of(1) } as const;
  expect((await runConfiguredReceiptPrint({ ...QUEUED, renderedPayload, ...change })).message).toContain(reason);
  expect(await queue.getQueue()).toEqual([]);
});

test('what is kept for a retry never opens the drawer, and a caller can’t change bytes that it has handed over', async () => {
  const usb = await attachUsbPrinter();
  const { runConfiguredReceiptPrint, queue } = startReceiptPrinting();
  usb.accept = () => false;
  await runConfiguredReceiptPrint({ ...QUEUED, escOptions: { openDrawer: true } });
  usb.accept = () => true;
  const base64 = Buffer.from(buildEscPosFromPlainText(RUN.plainText)).toString('base64');
  expect(await queue.getQueue()).toMatchObject([
    { printerId: 'usb:1:2', payload: { base64, retryTargets: [{ base64 }] } },
  ]);

  const bytes = Uint8Array.of(1, 2);
  const printing = runConfiguredReceiptPrint({ ...RUN, renderedPayload: { protocol: 'escpos', bytes } });
  bytes.fill(0);
  await printing;
  expect(usb.jobs.at(-1)?.bytes).toEqual(Uint8Array.of(1, 2));
});
