import { startLocalDemoSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { createFakeStarPrinters, starNotOpened, testDevice, type StarCall } from '@brivel/device/testing';
import { createLatch } from '@brivel/device/testing/peers';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { PrintDiagnosticEvent } from '../transports/diagnostics';
import { describeNativePrintFailure, nativePrinterSdkError } from './star-errors';
import { createStarLan } from './star-lan';

const BYTES = Uint8Array.of(1, 2, 3);
const STILL_FINISHING = /^A previous Star printer connection is still finishing/;

beforeEach(() => {
  resetCoreState();
  vi.useFakeTimers();
});

function setUp() {
  const fake = (testDevice.starPrinters = createFakeStarPrinters());
  const star = createStarLan();
  const events: PrintDiagnosticEvent[] = [];
  const options = { host: ' pos ', onDiagnostic: (event: PrintDiagnosticEvent) => void events.push(event) };
  const scanner = { onScan: vi.fn(), onScannerConnected: vi.fn(), onCommunicationError: vi.fn() };
  return {
    fake,
    star,
    events,
    options,
    scanner,
    print: (diagnosticId?: string) => star.printStarLanReceipt('Hi', {}, { ...options, diagnosticId }),
    calls: () => fake.calls.map((call) => call.replace(' pos', '')),
    /** Every such call waits until the answer is called. */
    hang(call: StarCall) {
      const { opened, open } = createLatch();
      fake.before = (each) => (each === call ? opened : undefined);
      return open;
    },
    fail(call: StarCall, error: Error) {
      fake.before = (each) => (each === call ? Promise.reject(error) : undefined);
    },
    scan(text: string) {
      fake.printers[0]?.inputDeviceDelegate.onDataReceived?.([...new TextEncoder().encode(text)]);
    },
  };
}

async function after<Result>(ms: number, work: Promise<Result>): Promise<unknown> {
  const outcome = work.catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(ms);
  return outcome;
}

describe('a connection of its own', () => {
  test('is released before the next print opens, and the job is spooled without retries', async () => {
    const { fake, print, calls } = setUp();
    const [first] = await Promise.all([print('x'.repeat(70)), print()]);
    expect(calls()).toEqual(['open', 'print', 'close', 'dispose', 'open', 'print', 'close', 'dispose']);
    expect(first).toEqual({ printed: true, status: null, cleanupErrors: [], spooled: true, spoolJobId: 1 });
    expect(fake.jobs.map(({ spool }) => spool)).toEqual([
      { isRetryEnabled: false, timeoutSeconds: 60, note: `Brivel ${'x'.repeat(57)}` },
      { isRetryEnabled: false, timeoutSeconds: 60, note: 'Brivel print' },
    ]);
  });

  test('prints once without a spooler, and never a second time after any other failure', async () => {
    const { fake, print, fail, calls } = setUp();
    fake.hasSpooler = false;
    expect(await print()).toMatchObject({ spooled: false });
    expect(fake.jobs).toHaveLength(1);

    fake.calls.length = 0;
    fail('print', Object.assign(new Error('Paper empty'), { errorCode: 1000 }));
    const error = await after(0, print());
    expect(calls()).toEqual(['open', 'print', 'close', 'dispose']);
    expect(error).toMatchObject({ phase: 'star-print', stack: expect.stringContaining('Caused by: ') });
    expect(describeNativePrintFailure(error, 'send', 'd1')).toMatchObject({
      errorName: 'StarLanPrintError',
      message: 'StarIO10 could not print to pos: Paper empty',
      sdkError: { errorCode: 1000 },
    });
  });

  test('that does not open is disposed, and says so', async () => {
    const { print, fail, calls } = setUp();
    fail('open', new Error('In use'));
    await expect(print()).rejects.toMatchObject({ phase: 'star-open', message: 'StarIO10 could not open pos: In use' });
    expect(calls()).toEqual(['open', 'dispose']);
  });

  test('whose print never answers refuses all network printing until that call has ended', async () => {
    const { star, print, hang, calls, scanner } = setUp();
    const stopScanner = await star.startStarLanBarcodeScanner('other', scanner);
    const release = hang('print');
    expect(await after(32_000, print())).toMatchObject({
      phase: 'star-print',
      message: expect.stringContaining('print timed out after 30000ms. The printer may be held by another tablet'),
    });

    const sendPlain = vi.fn(async () => {});
    const sendTcp = () => star.sendStarLanRawDataOrTcp(BYTES, { host: 'kitchen', tcpPort: 9100 }, sendPlain);
    await expect(print()).rejects.toThrow(STILL_FINISHING);
    await expect(sendTcp()).rejects.toThrow(STILL_FINISHING);
    await stopScanner();
    expect(calls()).toEqual(['open other', 'open', 'print', 'dispose other']);

    release();
    await vi.advanceTimersByTimeAsync(0);
    expect(calls().at(-1)).toBe('dispose');
    await sendTcp();
    expect(sendPlain).toHaveBeenCalledOnce();
  });

  test('that hangs while closing has printed all the same', async () => {
    const { print, hang, events } = setUp();
    hang('close');
    expect(await after(5000, print())).toMatchObject({
      printed: true,
      cleanupErrors: [{ operation: 'close', message: 'StarIO10 close timed out after 5000ms' }],
    });
    expect(events.at(-1)).toMatchObject({ phase: 'star-close', state: 'failure', details: { cleanupDeferred: true } });
  });

  test('needs an address, and a build with Star printing', async () => {
    const { star, options } = setUp();
    await expect(star.printStarLanRawData(BYTES, { host: ' ' })).rejects.toThrow('IP address is required.');
    testDevice.starPrinters = null;
    await expect(star.printStarLanRawData(BYTES, options)).rejects.toThrow('not available in this build');
    await expect(star.printStarLanReceipt('Hi', {}, options)).rejects.toMatchObject({ phase: 'build-bytes' });
  });
});

describe("the scanner's connection", () => {
  test('carries the prints for its printer and stays open', async () => {
    const { star, fake, print, calls, scanner } = setUp();
    await star.startStarLanBarcodeScanner('pos', scanner);
    const sendPlain = vi.fn(async () => {});
    await print();
    await star.openStarLanDrawer({ host: 'pos' });
    await star.sendStarLanRawDataOrTcp(BYTES, { host: 'pos', tcpPort: 9100 }, sendPlain);
    await star.sendStarLanRawDataOrTcp(BYTES, { host: 'pos', tcpPort: 9101 }, sendPlain);
    expect(calls()).toEqual(['open', 'print', 'print', 'printRawData']);
    expect(fake.jobs[1]?.document).toEqual({ openDrawer: true });
    expect(sendPlain).toHaveBeenCalledOnce();
  });

  test('is opened again when it was lost, but only once for a print', async () => {
    const { star, fake, print, fail, calls, scanner, events } = setUp();
    await star.startStarLanBarcodeScanner('pos', scanner);
    for (const printer of fake.printers) printer.isOpen = false;
    await print();
    expect(fake.jobs).toHaveLength(1);
    expect(events.at(-3)).toMatchObject({ phase: 'star-print', state: 'success', details: { attempt: 2 } });

    fake.calls.length = 0;
    fail('print', starNotOpened());
    await expect(print()).rejects.toMatchObject({ phase: 'star-print' });
    expect(calls()).toEqual(['print', 'open', 'print']);
  });

  test('ends when a print through it times out, and its owner is told', async () => {
    const { star, print, hang, scanner, scan } = setUp();
    await star.startStarLanBarcodeScanner('pos', scanner);
    hang('print');
    await after(32_000, print());
    scan('123\n');
    expect(scanner.onCommunicationError).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('print timed out'));
    expect(scanner.onScan).not.toHaveBeenCalled();
  });

  test('is replaced by a newer one, whose life the old stop does not end', async () => {
    const { star, fake, calls, scanner, scan } = setUp();
    const stopFirst = await star.startStarLanBarcodeScanner('pos', scanner);
    scan('unfinished');
    await star.startStarLanBarcodeScanner('other', scanner);
    await stopFirst();
    await vi.advanceTimersByTimeAsync(50);
    for (const printer of fake.printers) printer.inputDeviceDelegate.onConnected?.();
    expect(calls()).toEqual(['open', 'dispose', 'open other']);
    expect(scanner.onScan).not.toHaveBeenCalled();
    expect(scanner.onScannerConnected).toHaveBeenCalledOnce();
  });

  test('that fails to open leaves no session behind', async () => {
    const { star, fail, calls, scanner } = setUp();
    const error = new Error('In use');
    fail('open', error);
    await expect(star.startStarLanBarcodeScanner('pos', scanner)).rejects.toBe(error);
    expect(await star.probeStarLanPrinter('pos', false)).toBeNull();
    expect(calls()).toEqual(['open', 'dispose']);
  });

  test.each([
    ['a line', [']C1ABC123\r\n'], ['ABC123']],
    ['two lines in pieces', ['12\0', '3\r456\n'], ['123', '456']],
    ['too much, which is dropped', [`${'9'.repeat(4096)}\n`, '7\n'], ['7']],
  ])('delivers %s at once', async (_, pieces, scans) => {
    const { star, scanner, scan } = setUp();
    await star.startStarLanBarcodeScanner('pos', scanner);
    pieces.forEach(scan);
    expect(scanner.onScan.mock.calls.flat()).toEqual(scans);
  });

  test.each([
    ['in one piece', 4096, '@\n\u001e\rANSI 6360\nDCSPEÑA\nDAQ1'],
    ['in pieces', 8, '@\n\u001e\rANSI 6360\nDCSPEÑA\nDAQ1'],
    ['without its first lines', 8, 'DCSPEÑA\nDAG12 HIDDEN HILLS RD\nDAQ1'],
  ])('delivers a licence whole that comes %s', async (_, size, licence) => {
    const { star, scanner, fake } = setUp();
    await star.startStarLanBarcodeScanner('pos', scanner);
    const bytes = [...new TextEncoder().encode(`${licence}\r\n`)];
    for (let at = 0; at < bytes.length; at += size) {
      fake.printers[0]?.inputDeviceDelegate.onDataReceived?.(bytes.slice(at, at + size));
      await vi.advanceTimersByTimeAsync(120);
    }
    await vi.advanceTimersByTimeAsync(500);
    expect(scanner.onScan.mock.calls).toEqual([[licence]]);
  });

  test('delivers a scan without a line break once the scanner has been quiet', async () => {
    const { star, scanner, scan } = setUp();
    await star.startStarLanBarcodeScanner('pos', scanner);
    for (const piece of ['12', '34']) {
      scan(piece);
      await vi.advanceTimersByTimeAsync(49);
    }
    expect(scanner.onScan).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(scanner.onScan).toHaveBeenCalledExactlyOnceWith('1234');
  });
});

test('a probe says what to check, and calls a printer unreachable only when it is', async () => {
  const { star, fake, fail, calls } = setUp();
  const probe = () => star.probeStarLanPrinter('pos');
  fake.status = { coverOpen: false, paperEmpty: true, hasError: true };
  expect(await probe()).toMatchObject({ ok: true, message: expect.stringContaining('Load receipt paper') });
  expect(calls()).toEqual(['open', 'getStatus', 'dispose']);

  fake.calls.length = 0;
  fail('getStatus', starNotOpened());
  expect(await probe()).toMatchObject({ ok: false, connectionAttempted: false });
  expect(calls()).toEqual(['open', 'getStatus', 'open', 'getStatus', 'dispose']);

  fail('open', new Error('No route'));
  expect(await probe()).toMatchObject({
    ok: false,
    connectionAttempted: true,
    message: expect.stringContaining('power'),
  });
});

test('a demo opens nothing, yet refuses a faulty label', async () => {
  const { star, fake, print, scanner, options } = setUp();
  startLocalDemoSession('cannabis');
  expect((await print()).printed).toBe(true);
  await star.printStarLanRawData(BYTES, options);
  await star.openStarLanDrawer(options);
  await star.startStarLanBarcodeScanner('pos', scanner);
  expect((await star.probeStarLanPrinter('pos'))?.ok).toBe(true);
  await expect(star.printStarLabelDocument({ operations: [] }, 1, options)).rejects.toThrow('Invalid Star label');
  expect(fake.printers).toEqual([]);
});

test('a native error is cut to size, whatever it holds', () => {
  const error = {
    name: 'n'.repeat(200),
    errorCode: NaN,
    errorDetail: 'why',
    get message(): string {
      throw new Error('Released');
    },
  };
  expect(nativePrinterSdkError(error)).toEqual({ name: 'n'.repeat(120), message: 'Printer SDK error', detail: 'why' });
});
