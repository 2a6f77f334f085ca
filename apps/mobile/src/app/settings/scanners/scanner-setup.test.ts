import { heldReply, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { scannerSetupCompletedKey } from '@brivel/peripherals';
import {
  loadPrinterHostedScannerEnabled,
  saveReceiptNetworkModel,
  saveTcpConfig,
  type startStarLanBarcodeScanner,
} from '@brivel/printing';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, expect, test, vi } from 'vitest';
import { createScannerSetupFlow } from './scanner-setup-flow';
import { createWedgeTest, wedgeTiming } from './wedge-test';

const keyOf = (storeId: number) => scannerSetupCompletedKey(storeId, 'android');
const savePrinter = () => Promise.all([saveTcpConfig('10.0.0.9', 9100), saveReceiptNetworkModel('mC-Print3')]);

/** A printer whose session starts only when it is told to. */
function slowPrinter() {
  const end = vi.fn(async () => {});
  const opening = heldReply();
  const start = vi.fn<typeof startStarLanBarcodeScanner>(() => opening.reply().then(() => end));
  return { start, end, open: opening.release, scan: (text: string) => start.mock.lastCall?.[1].onScan(text) };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('the printer’s scanner needs a saved printer, and is switched on by finishing after a scan', async () => {
  const printer = slowPrinter();
  const flow = createScannerSetupFlow(printer.start);
  flow.listenToPrinterScanner();
  await settle();
  expect(flow.getState().status).toMatch(/IP address is not configured/);

  await savePrinter();
  const stop = flow.listenToPrinterScanner();
  await settle();
  await printer.open();
  expect(flow.getState()).toMatchObject({ status: 'Connecting to the Star mC-Print3 at 10.0.0.9…', canFinish: false });
  printer.scan(' 12\t3\r');
  expect(flow.getState()).toMatchObject({ lastScan: '123', canFinish: true });

  await flow.finish(keyOf(1));
  stop();
  await settle();
  expect(await loadPrinterHostedScannerEnabled()).toBe(true);
  expect(printer.end).toHaveBeenCalledOnce();
});

test('a scanner that could not be switched on does not pass for one that is set up', async () => {
  const toast = vi.spyOn(toastMessage, 'errorToastWith10Seconds');
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('Full.'));
  await createScannerSetupFlow().finish(keyOf(1));
  expect(toast).toHaveBeenCalledWith(expect.stringContaining('could not be turned on'));
});

test('a session that opens after the sheet has closed is ended, and its scans count for nothing', async () => {
  await savePrinter();
  const printer = slowPrinter();
  const flow = createScannerSetupFlow(printer.start);
  const stop = flow.listenToPrinterScanner();
  await settle();
  stop();
  await printer.open();
  printer.scan('123');
  expect(printer.end).toHaveBeenCalledOnce();
  expect(flow.getState()).toMatchObject({ lastScan: '', canFinish: false });
});

test('a USB setup needs a scan, counts for its store only, and leaves the printer’s scanner off', async () => {
  const flow = createScannerSetupFlow();
  async function isCompletedFor(storeId: number) {
    flow.load(keyOf(storeId));
    await settle();
    return flow.getState().completedGuide;
  }
  flow.chooseConnection('usb');
  for (const [text, canFinish] of [
    [' \t', false],
    ['123', true],
  ] as const) {
    flow.typeUsbScan(text);
    flow.submitUsbScan();
    expect(flow.getState().canFinish).toBe(canFinish);
  }
  flow.typeUsbScan('1234');
  flow.typeUsbScan('456');
  expect(flow.getState().lastScan).toBe('456');
  await flow.finish(keyOf(1));
  expect([await isCompletedFor(2), await isCompletedFor(1)]).toEqual([false, true]);
  expect(await loadPrinterHostedScannerEnabled()).toBe(false);
});

test('the wedge test times a burst from its first key, and an empty commit keeps the last scan', () => {
  let now = 0;
  const wedge = createWedgeTest(() => now);
  const timings = ['a', 'ab', 'abc', 'x', 'xy', 'xy\n'].map((text) => {
    now += 10;
    wedge.type(text);
    return wedgeTiming(wedge.getState());
  });
  expect(timings).toEqual([
    '1 ms / 1 events',
    '10 ms / 2 events',
    '20 ms / 3 events',
    '1 ms / 1 events',
    '10 ms / 2 events',
    'Waiting',
  ]);
  wedge.commit();
  expect(wedge.getState()).toMatchObject({ buffer: '', lastScan: 'xy' });
});
