import { afterEach, describe, expect, test, vi } from 'vitest';
import { BARCODE_SCAN_EVENT } from '../../event-names';
import { createEvents } from '../../events';
import { consoleLog } from '../../log';
import type { HidLicenseScanEvent } from '../../scanners/scanners.types';
import { classifyDevice } from '../device-facts';
import type { AndroidBuild, NativeKey, NativeUsbDevice, PrinterModule } from './modules.types';
import { nativeFailure } from './native-failure';
import { createAttachedPrinters } from './printers';
import { createScanners } from './scanners';
import { createSecondScreen } from './second-screen';

afterEach(() => void vi.useRealTimers());

describe('scanners', () => {
  const KEY_CODES: Record<string, number> = { '\n': 66 };

  function attach() {
    vi.useFakeTimers();
    let hear = (_key: NativeKey) => {};
    const watchKeys = vi.fn(async (..._wanted: unknown[]) => undefined);
    const addListener = (_name: string, listener: typeof hear) => ((hear = listener), { remove() {} });
    const scanners = createScanners({ watchKeys, addListener }, createEvents(), consoleLog);
    const licenses: HidLicenseScanEvent[] = [];
    scanners.licenseScanner.subscribe((scan) => licenses.push(scan));

    function type(text: string, facts: Partial<NativeKey> = {}, gapMs = 5): void {
      for (const character of text) {
        vi.advanceTimersByTime(gapMs);
        const key = { keyCode: KEY_CODES[character] ?? 0, characterCode: character.charCodeAt(0), timeMs: Date.now() };
        hear({ isCtrl: false, isAlt: false, isInField: false, ...key, ...facts });
      }
    }
    return { ...scanners, type, licenses, watched: () => watchKeys.mock.lastCall?.slice(0, 2) };
  }

  test('a barcode is raised unless a field took it, and the keys are let go with the last listener', () => {
    const { events, type, watched } = attach();
    const scans: unknown[] = [];
    const stop = events.subscribe(BARCODE_SCAN_EVENT, (text) => scans.push(text));
    expect(watched()).toEqual([true, false]);
    type('0123456\n');
    type('7654321\n', { isInField: true });
    stop();
    expect([scans, watched()]).toEqual([['0123456'], [false, false]]);
  });

  test('a licence keeps its control characters, however they are typed, and ends with the silence', () => {
    const { licenseScanner, type, licenses } = attach();
    licenseScanner.configure(true, 'one');
    type('@');
    type('j6', { isCtrl: true });
    for (const digit of [0, 0, 1, 3]) type('\0', { isAlt: true, keyCode: 144 + digit });
    type('ANSI 6360\n', { isInField: true });
    vi.advanceTimersByTime(400);
    type('DAQ1');
    expect(licenses).toEqual([]);
    vi.advanceTimersByTime(500);
    expect(licenses).toMatchObject([{ epoch: 'one', barcode: '@\n\x1e\rANSI 6360\nDAQ1', inputDurationMs: 500 }]);
  });

  test('neither a licence begun for another cashier nor a typed address reaches the page', () => {
    const { licenseScanner, type, licenses } = attach();
    licenseScanner.configure(true, 'one');
    type('@\nANSI 6360');
    licenseScanner.configure(true, 'two');
    type('DAQ1\n');
    type('a@ANSI b\n', {}, 150);
    vi.advanceTimersByTime(1000);
    expect(licenses).toEqual([]);
  });
});

describe('USB printing', () => {
  const port = (interfaceClass: number, hasBulkOut = true) => ({ interfaceClass, hasBulkOut });
  const usb = (deviceName: string, facts: Partial<NativeUsbDevice>) =>
    ({
      vendorId: 1,
      productId: 2,
      deviceName,
      hasPermission: true,
      interfaces: [port(7)],
      ...facts,
    }) as NativeUsbDevice;

  async function writesTo(devices: NativeUsbDevice[]) {
    const writeUsb = vi.fn(async (..._job: unknown[]) => true);
    const native = { listUsbDevices: async () => devices, requestUsbPermission: async () => false, writeUsb };
    const printers = createAttachedPrinters(native as unknown as PrinterModule, () => ({}) as AndroidBuild);
    return (await printers.printBase64(1, 2, 'AA==')) && writeUsb.mock.lastCall?.slice(0, 2);
  }

  test.each<[string, NativeUsbDevice[], unknown]>([
    ["the printer's interface comes before others", [usb('a', { interfaces: [port(255), port(7)] })], ['a', 1]],
    ['a driver disk is never written to', [usb('a', { interfaces: [port(8), port(255)] })], ['a', 1]],
    ['nor is a memory stick', [usb('a', { interfaces: [port(8)] })], false],
    ['of two alike, the allowed one prints', [usb('a', { hasPermission: false }), usb('b', {})], ['b', 0]],
    ['a refused permission sends nothing', [usb('a', { hasPermission: false })], false],
  ])('%s', async (_, devices, written) => expect(await writesTo(devices)).toEqual(written));

  test('an unplugged printer is said to be', () =>
    expect(writesTo([usb('a', { productId: 3 })])).rejects.toThrow('not connected'));
});

test('a native failure reads as its reason alone, and keeps its code', async () => {
  const refused =
    "Call to function 'BrivelEscPosPrinter.writeBluetooth' has been rejected.\n→ Caused by: Bluetooth is off.";
  const writeBluetooth = () => Promise.reject(Object.assign(new Error(refused), { code: 'E_BT_DISABLED' }));
  const printers = createAttachedPrinters({ writeBluetooth } as unknown as PrinterModule, () => ({}) as AndroidBuild);
  const failure = { message: 'Bluetooth is off.', code: 'E_BT_DISABLED' };
  await expect(printers.printBluetoothBase64?.('00:11', 'AA==')).rejects.toMatchObject(failure);

  const unreachable = 'Call to … has been rejected.\n→ Caused by: java.net.ConnectException: Connection refused';
  expect(nativeFailure(new Error(unreachable)).message).toBe('Connection refused');
});

test('the second screen comes back after a loose cable, but not after it was dismissed', async () => {
  const cable = { ids: [2, 3], shown: null as number | null };
  const { secondScreen, getSession } = createSecondScreen({
    listDisplays: async () => cable.ids.map((id) => ({ id, name: 'HDMI', width: 800, height: 600 })),
    shownDisplayId: async () => cable.shown,
    show: async (id) => cable.ids.includes(id) && Boolean((cable.shown = id)),
    dismiss: async () => ((cable.shown = null), true),
  });
  expect(await secondScreen.update({ session: null })).toBe(false);
  await secondScreen.show({ session: null, displayId: 3 });
  // The register names no display, and must not move the view from the chosen one.
  await secondScreen.show({ session: { version: 1 } });
  expect([cable.shown, getSession()]).toEqual([3, { version: 1 }]);

  Object.assign(cable, { ids: [], shown: null });
  expect(await secondScreen.update({ session: { version: 2 } })).toBe(false);
  cable.ids = [4];
  expect([await secondScreen.update({ session: { version: 3 } }), cable.shown]).toEqual([true, 4]);

  await secondScreen.dismiss();
  expect([await secondScreen.update({ session: { version: 4 } }), getSession()]).toEqual([false, null]);
});

test.each([
  ['Stripe', 'S700', { isStripeReader: true, isPosTerminal: true, isPhone: false }],
  ['SUNMI', 'V2', { isStripeReader: false, isPosTerminal: true, isPhone: false }],
  ['samsung', 'SM-S700', { isStripeReader: false, isPosTerminal: false, isPhone: true }],
])('a %s %s is told for what it is', (manufacturer, model, facts) =>
  expect(classifyDevice({ manufacturer, model } as AndroidBuild, false)).toMatchObject(facts),
);
