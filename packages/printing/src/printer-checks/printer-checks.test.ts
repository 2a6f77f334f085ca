import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakePrinters, createFakeStarPrinters, testDevice } from '@brivel/device/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { saveStoredPrinters } from '../label-settings';
import { createPrintQueue } from '../queue/print-queue';
import type { PrintJobPayload } from '../queue/queue.types';
import { createWebShellScopes } from '../queue/web-shell-scope';
import { startNetworkPrinter } from '../testing/network-printer';
import type { ReceiptPrintRetryTarget } from '../transports';
import {
  probePrinter,
  reportPrintQueue,
  resolvePrinterProbeTransport,
  retryQueuedPrinterJob,
  type PrinterProbeSettings,
} from '.';

const usb = { vendorId: 1, productId: 2 };

function attachPrinters() {
  const attached = createFakePrinters();
  testDevice.printers = attached;
  testDevice.granted.add('bluetoothConnect').add('bluetoothScan');
  return attached;
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

describe('the probe', () => {
  const everything: PrinterProbeSettings = {
    platform: 'android',
    target: 'receipt',
    hasNativeEscPos: true,
    hasBluetoothPrint: true,
    receiptBuiltInProvider: 'woyou',
    receiptUsb: usb,
    receiptTcpHost: ' 10.0.0.9 ',
    receiptTcpPort: -1,
    receiptRawProtocol: 'starline',
    labelBluetoothAddress: ' AA ',
    labelTcpHost: '10.0.0.8',
    labelTcpPort: '6101',
  };

  test.each<[Partial<PrinterProbeSettings>, object | null]>([
    [{}, { kind: 'builtIn', provider: 'woyou' }],
    [{ receiptBuiltInProvider: null }, { kind: 'usb', ...usb }],
    [{ platform: 'web' }, { kind: 'tcp', host: '10.0.0.9', port: 9100, protocol: 'starline' }],
    [
      { target: 'label', labelConnectionType: 'ip' },
      { kind: 'tcp', host: '10.0.0.8', port: 6101 },
    ],
    [
      { target: 'label', labelConnectionType: 'bluetooth' },
      { kind: 'bluetooth', address: 'AA' },
    ],
    [{ target: 'label', labelConnectionType: 'usb' }, null],
  ])('with %j goes to %j', (change, target) =>
    expect(resolvePrinterProbeTransport({ ...everything, ...change })).toEqual(target),
  );

  test('writes one NUL, or nothing to a Star printer', async () => {
    const network = await startNetworkPrinter();
    const star = createFakeStarPrinters();
    testDevice.starPrinters = star;
    const target = { kind: 'tcp', host: network.host, port: network.port } as const;
    expect(await probePrinter({ ...target, protocol: 'starline' })).toMatchObject({
      ok: true,
      connectionAttempted: true,
    });
    expect((await probePrinter(target)).ok).toBe(true);
    await vi.waitFor(() => expect(network.jobs).toEqual([Uint8Array.of(0)]));
    expect(star.jobs).toEqual([]);
  });

  test('says why it failed', async () => {
    expect((await probePrinter(null)).code).toBe('NO_PRINTER');
    expect((await probePrinter({ kind: 'usb', ...usb })).code).toBe('UNSUPPORTED');
    attachPrinters().accept = () => false;
    expect(await probePrinter({ kind: 'builtIn', provider: 'woyou' })).toEqual({
      ok: false,
      message: 'Built-in printer rejected the print job.',
      code: 'TRANSPORT_ERROR',
    });
  });
});

const RECEIPT = { kind: 'escpos', base64: 'AQI=' } as const;
const newQueue = () => createPrintQueue({ webShell: createWebShellScopes() });

test('after a restart, an offline sale whose receipt is due goes by its number at the service', async () => {
  const payload = { payloadKind: RECEIPT.kind, payload: RECEIPT };
  await newQueue().enqueue({ idempotencyKey: 'sale', printerId: 'front', localOrderId: -1, ...payload });
  const queue = newQueue();
  const ordersToReview = async (serverId: number | null) => {
    const findOfflineOrder = async (localId: number) => ({ localId, orderPayload: {}, serverId });
    return (await reportPrintQueue(queue, { findOfflineOrder })).ordersToReview;
  };
  expect([await ordersToReview(null), await ordersToReview(57)]).toEqual([[-1], [57]]);
});

describe('a retry', () => {
  const request = (printerId: string, payload: PrintJobPayload) => ({
    idempotencyKey: 'key',
    printerId,
    payloadKind: payload.kind,
    payload,
  });
  const retry = async (printerId: string, payload: PrintJobPayload) =>
    retryQueuedPrinterJob(await newQueue().enqueue(request(printerId, payload)));

  test('goes again only to the printers that failed', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const attached = attachPrinters();
    const retryTargets = ['A', 'B', 'C'].map((bluetoothAddress): ReceiptPrintRetryTarget => ({
      config: { bluetoothAddress },
      base64: RECEIPT.base64,
      plainText: '',
      render: 'raw',
      options: {},
    }));
    const queue = newQueue();
    attached.accept = (printer) => printer !== 'bluetooth:B';
    expect(
      await queue.enqueueAndRun(request('targets:3', { ...RECEIPT, retryTargets }), retryQueuedPrinterJob),
    ).toMatchObject({
      success: false,
      code: 'TRANSPORT_ERROR',
      completedRetryTargetIndexes: [0, 2],
    });

    attached.accept = () => true;
    vi.advanceTimersByTime(60_000);
    expect((await queue.retryReady(retryQueuedPrinterJob)).processed).toBe(1);
    expect(attached.jobs.map(({ printer }) => printer)).toEqual(['bluetooth:A', 'bluetooth:C', 'bluetooth:B']);
  });

  test('of an older receipt finds the printer by its id, and guesses none', async () => {
    const network = await startNetworkPrinter();
    const attached = attachPrinters();
    for (const id of [`tcp:${network.host}:${network.port}`, 'usb:1:2', 'builtin:woyou']) {
      expect((await retry(id, RECEIPT)).success).toBe(true);
    }
    await vi.waitFor(() => expect(network.jobs).toEqual([Uint8Array.of(1, 2)]));
    expect(attached.jobs.map(({ printer }) => printer)).toEqual(['usb:1:2', 'built-in:woyou']);

    for (const id of ['tcp::9100', 'tcp:host:0', 'star-lan:unconfigured', 'targets:a']) {
      expect((await retry(id, RECEIPT)).code).toBe('NO_PRINTER');
    }
    expect((await retry('bt:AA', { ...RECEIPT, retryTargets: [] })).code).toBe('NO_PRINTER');
    expect((await retry('ios-airprint', { kind: 'airprint_html', html: '' })).code).toBe('UNSUPPORTED');
  });

  test('of a label goes to its own printer, with the same bytes', async () => {
    const attached = attachPrinters();
    await saveStoredPrinters([
      { connectionType: 'bluetooth', address: 'AA' },
      { connectionType: 'usb', ...usb },
    ]);
    const label = { kind: 'zpl', zpl: 'é' } as const;
    expect(await retry('usb:1:2', label)).toEqual({ success: true, message: 'Queued label sent.' });
    expect((await retry('usb:1:3', label)).code).toBe('NO_PRINTER');
    attached.accept = () => false;
    expect((await retry('bt:AA', label)).message).toBe('Bluetooth printer rejected the print job.');
    expect(attached.jobs).toEqual([{ printer: 'usb:1:2', bytes: Uint8Array.of(0xc3, 0xa9) }]);
  });
});
