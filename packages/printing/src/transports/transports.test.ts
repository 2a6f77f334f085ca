/*
 * Exercises the transports through their index, from single sends to retry targets. Network prints
 * run over real sockets against a server that the test starts, while attached and Star printers
 * are fakes set on testDevice that record their jobs. A send resolves without any confirmation
 * from the printer, so checks on what the server received wait for it to arrive. Tests change the
 * shared device and demo session, which is why resetCoreState runs before each one.
 */
import type { Socket } from 'node:net';
import { startLocalDemoSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { device, type TcpSocket } from '@brivel/device';
import { createFakePrinters, createFakeStarPrinters, testDevice } from '@brivel/device/testing';
import { buildEscPosFromPlainText, uint8ToBase64 } from '@brivel/receipts';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  createReceiptPrintRetryTarget,
  decodePrintBase64,
  getBrivelEscPosPrinter,
  selectReceiptTransport,
  sendTcpBuffer,
  transportEscPosReceipt,
  transportEscPosToAllByteTargets,
  USB_PERMISSION_DENIED_MESSAGE,
  type PrintDiagnosticEvent,
  type ReceiptTransportConfig,
} from '.';
import { startNetworkPrinter } from '../testing/network-printer';

const usb = { vendorId: 1, productId: 2 };
/**
 * All 256 byte values, so that a path which treats the job as text or drops a control byte shows
 * up.
 */
const EVERY_BYTE = Uint8Array.from({ length: 256 }, (_, byte) => byte);

/**
 * Bluetooth needs both permissions. The returned fake is the one the device holds, so changing its
 * answers later affects the next print.
 */
function attachPrinters() {
  testDevice.granted.add('bluetoothConnect').add('bluetoothScan');
  return (testDevice.printers = createFakePrinters());
}

beforeEach(resetCoreState);

describe('a network printer', () => {
  function observed() {
    const phases: string[] = [];
    return { phases, note: ({ phase, state }: PrintDiagnosticEvent) => void phases.push(`${phase} ${state}`) };
  }

  test('gets every byte unchanged, also when it talks back', async () => {
    const printer = await startNetworkPrinter();
    // The reply goes out before the job is taken; it must neither fail the send nor disturb the
    // job.
    printer.serve = (socket) => {
      socket.write(Uint8Array.of(0x14));
      printer.takeJob(socket);
    };
    const { phases, note } = observed();
    await sendTcpBuffer(printer.host, printer.port, EVERY_BYTE, undefined, 'd1', note);
    await vi.waitFor(() => expect(printer.jobs).toEqual([EVERY_BYTE]));
    expect(phases).toEqual(['tcp-connect start', 'tcp-connect success', 'tcp-write start', 'tcp-write success']);
  });

  test('that reads only after we have let go still gets the whole job, once', async () => {
    const printer = await startNetworkPrinter();
    const waiting: (() => void)[] = [];
    // Reading is put off until the send has resolved and its socket is destroyed. The bytes
    // already written must survive that, and the single entry shows that no second connection sent
    // them again.
    printer.serve = (socket) => void waiting.push(() => printer.takeJob(socket));
    await sendTcpBuffer(printer.host, printer.port, EVERY_BYTE);
    await vi.waitFor(() => expect(waiting).toHaveLength(1));
    waiting[0]?.();
    await vi.waitFor(() => expect(printer.jobs).toEqual([EVERY_BYTE]));
  });

  test('that is off fails while connecting, and holds up no later print', async () => {
    const printer = await startNetworkPrinter();
    await printer.switchOff();
    const { phases, note } = observed();
    await expect(sendTcpBuffer(printer.host, printer.port, EVERY_BYTE, 2000, 'd1', note)).rejects.toThrow(
      /ECONNREFUSED/,
    );
    // The phase still open is the connecting one, because tcp-write starts only once the
    // connection stands.
    expect(phases.at(-1)).toBe('tcp-connect failure');
    // The failed send must give up its turn in the queue, or the next one would wait for ever.
    await printer.switchOn();
    await sendTcpBuffer(printer.host, printer.port, EVERY_BYTE);
    await vi.waitFor(() => expect(printer.jobs).toHaveLength(1));
  });

  // 32,000,000 bytes overfill the socket buffers, so the reset hits an unfinished write. 100 bytes
  // are written at once; the printer's end event then means that the closing wait of 150 ms has
  // begun, and 149 ms of it pass before the reset.
  test.each([
    ['the middle of a job', 32_000_000, 'data'],
    ['149 ms after a short job was written', 100, 'end'],
  ])('that goes away in %s is a failure', async (_, size, event) => {
    const printer = await startNetworkPrinter();
    // Only the timers are faked: sockets run for real, while the closing wait moves just when
    // goAway advances it.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const goAway = (socket: Socket) => {
      vi.advanceTimersByTime(149);
      socket.resetAndDestroy();
    };
    // Calling resume makes the printer read and discard the job; end is emitted only once
    // everything has been read.
    printer.serve = (socket) => void socket.resume().once(event, () => goAway(socket));
    const { phases, note } = observed();
    const send = sendTcpBuffer(printer.host, printer.port, new Uint8Array(size), 5000, 'd1', note);
    await expect(send).rejects.toThrow(/ECONNRESET|EPIPE/);
    expect(phases.at(-1)).toBe('tcp-write failure');
  });

  test('that stops reading times out', async () => {
    const printer = await startNetworkPrinter();
    // The connection is accepted but nothing is read, so the buffers fill, the write's callback
    // stays away and only the deadline can end the send.
    printer.serve = () => {};
    await expect(sendTcpBuffer(printer.host, printer.port, new Uint8Array(32_000_000), 300)).rejects.toThrow(
      'TCP connect/send timed out after 300ms',
    );
  });

  test('has one connection of the app at a time, in the order asked', async () => {
    const printer = await startNetworkPrinter();
    // Taken before the spy replaces connect, so that the mock can still open real sockets.
    const connect = device.tcp.connect.bind(device.tcp);
    const events: string[] = [];
    vi.spyOn(device.tcp, 'connect').mockImplementation((target): TcpSocket => {
      const socket = connect(target);
      events.push('open');
      socket.on('close', () => events.push('close'));
      return socket;
    });
    await Promise.all([1, 2].map((byte) => sendTcpBuffer(printer.host, printer.port, Uint8Array.of(byte))));
    // Overlapping sends would record open twice in a row.
    expect(events).toEqual(['open', 'close', 'open', 'close']);
    await vi.waitFor(() => expect(printer.jobs).toEqual([Uint8Array.of(1), Uint8Array.of(2)]));
  });

  test('has printed even when the observer of the print throws', async () => {
    const { host, port } = await startNetworkPrinter();
    const faulty = () => {
      throw new Error('Faulty observer');
    };
    await expect(sendTcpBuffer(host, port, EVERY_BYTE, 5000, 'd1', faulty)).resolves.toBeUndefined();
  });
});

test.each<[string, 'escpos' | 'starline', ReceiptTransportConfig, string]>([
  ['a blank host is no printer', 'starline', { tcpHost: '  ', iosAirPrint: true }, 'skipped'],
  ['Star Line on the network outranks USB', 'starline', { tcpHost: 'pos', usb }, 'star-io10-lan'],
  ['so does an mC-Print3', 'escpos', { tcpHost: 'pos', usb, receiptNetworkModel: 'mC-Print3' }, 'star-io10-lan'],
  ['USB comes first otherwise', 'escpos', { tcpHost: 'pos', usb, bluetoothAddress: 'AA' }, 'usb'],
  ['then Bluetooth', 'escpos', { bluetoothAddress: 'AA', builtInProvider: 'woyou' }, 'bluetooth'],
  ['the network comes last', 'escpos', { tcpHost: 'pos', builtInProvider: 'woyou' }, 'builtin'],
])('%s', (_, protocol, config, kind) => {
  // With every kind of attached printer reachable, rank alone decides the rows.
  attachPrinters();
  // The flag can be tied to the Star kind because both Star rows also set up USB.
  expect(selectReceiptTransport(protocol, config)).toMatchObject({ kind, usbIgnored: kind === 'star-io10-lan' });
});

test('a printer that this device cannot reach is passed over', async () => {
  // No printers are attached here, so the USB entry does not count: the host takes over, and
  // without one the print fails.
  expect(selectReceiptTransport('escpos', { usb, tcpHost: 'pos' }).kind).toBe('raw-tcp-9100');
  await expect(transportEscPosReceipt('Hi', {}, { usb })).rejects.toThrow(/^Configure a built-in printer/);
});

test.each<[string, ReceiptTransportConfig]>([
  ['USB', { usb }],
  ['Bluetooth', { bluetoothAddress: 'AA' }],
  ['Built-in', { builtInProvider: 'woyou' }],
])('a %s printer gets the bytes, and its refusal is a failure', async (name, config) => {
  const printers = attachPrinters();
  await transportEscPosReceipt('Hi', {}, { ...config, rawBytes: EVERY_BYTE });
  expect(printers.jobs.map(({ bytes }) => bytes)).toEqual([EVERY_BYTE]);
  printers.accept = () => false;
  await expect(transportEscPosReceipt('Hi', {}, config)).rejects.toThrow(`${name} printer rejected the print job.`);
});

test('nothing is sent without permission, or for a rendering without bytes', async () => {
  const printers = attachPrinters();
  const print = (config: ReceiptTransportConfig) => transportEscPosReceipt('Hi', {}, config);
  await expect(print({ usb, renderedHtml: '<p>' })).rejects.toThrow('requires printer-ready bytes');
  printers.grantsUsbPermission = false;
  await expect(print({ usb })).rejects.toThrow(USB_PERMISSION_DENIED_MESSAGE);
  printers.ensureUsbPermission = () => Promise.reject(new Error(' Device not found '));
  // An Error object compares the whole message, which shows that the blanks were trimmed; a string
  // would match a part.
  await expect(print({ usb })).rejects.toThrow(new Error('Device not found'));
  testDevice.granted.delete('bluetoothScan');
  await expect(print({ bluetoothAddress: 'AA' })).rejects.toThrow('Bluetooth printer permission denied.');
  expect(printers.jobs).toEqual([]);
});

test('a Star printer gets a document before bytes, and bytes before text', async () => {
  const star = (testDevice.starPrinters = createFakeStarPrinters());
  const config = { tcpHost: ' pos ', rawProtocol: 'starline' } as const;
  await transportEscPosReceipt(
    'Hi',
    {},
    { ...config, rawBytes: EVERY_BYTE, starDocument: { operations: [{ type: 'cut' }] } },
  );
  await transportEscPosReceipt('Hi', {}, { ...config, rawBytes: EVERY_BYTE });
  await transportEscPosReceipt('Hi', {}, config);
  // The list must match in length as well, so the three prints made three jobs; the built document
  // may hold further operations beside the text.
  expect(star.jobs).toMatchObject([
    { host: 'pos', document: { operations: [{ type: 'cut' }] } },
    { bytes: EVERY_BYTE },
    { document: { operations: expect.arrayContaining([{ type: 'text', value: 'Hi' }]) } },
  ]);
});

test('sending to all goes on after a printer that fails', async () => {
  // Only USB refuses. It comes first in the order, so the two successes after it show that the
  // loop went on.
  attachPrinters().accept = (printer) => !printer.startsWith('usb');
  const { host: tcpHost, port: tcpPort, jobs } = await startNetworkPrinter();
  expect(await transportEscPosToAllByteTargets('Hi', {}, { usb, builtInProvider: 'woyou', tcpHost, tcpPort })).toEqual({
    attempted: 3,
    succeeded: 2,
    results: [
      { kind: 'usb', success: false, error: 'USB printer rejected the print job.' },
      { kind: 'builtIn', success: true },
      { kind: 'tcp', success: true },
    ],
  });
  await vi.waitFor(() => expect(jobs).toEqual([buildEscPosFromPlainText('Hi')]));
});

test('a retry target names only the chosen printer and never opens the drawer', () => {
  attachPrinters();
  // Port 0 and the blanks around the host must come out as 9100 and pos, and deviceName must be
  // left behind.
  const config = { usb: { ...usb, deviceName: 'Front' }, tcpHost: ' pos ', tcpPort: 0 };
  const targetOf = (protocol: string) =>
    createReceiptPrintRetryTarget(config, { protocol, openDrawer: true }, 'QQ', 'A');
  expect(targetOf('escpos')).toEqual({
    config: { usb, tcpHost: null, tcpPort: 9100, rawProtocol: 'escpos' },
    base64: 'QQ',
    plainText: 'A',
    render: 'raw',
    options: { protocol: 'escpos', openDrawer: false },
  });
  // The same config under starline goes to the network, and without raw bytes the retry renders
  // the text anew.
  expect(targetOf('starline')).toMatchObject({ config: { usb: null, tcpHost: 'pos', tcpPort: 9100 }, render: 'text' });
  expect(createReceiptPrintRetryTarget({}, {}, 'QQ', 'A')).toBeNull();
});

test('base64 is read back exactly, and what is not base64 is refused', () => {
  // Dividing these lengths by 3 leaves 2, 0 and 1 bytes, which covers one, no and two padding
  // characters.
  for (const length of [254, 255, 256]) {
    expect(decodePrintBase64(uint8ToBase64(EVERY_BYTE.slice(0, length)))).toEqual(EVERY_BYTE.slice(0, length));
  }
  // Blanks and the end padding go first, leaving QUJD: 4 characters of 6 bits are 24 bits, or 3
  // bytes.
  expect(decodePrintBase64('QU\nJ D=')).toEqual(Uint8Array.of(65, 66, 67));
  // Padding in the middle is not stripped and fails like the two characters of the URL-safe
  // alphabet.
  for (const text of ['QU=JD', 'QUJD-', 'QUJ_']) {
    expect(() => decodePrintBase64(text)).toThrow('Invalid base64 printer payload.');
  }
});

test('a demo reports success and touches no printer', async () => {
  const printers = attachPrinters();
  // Fetched before the demo starts, to show that the check is made per call and not when wrapping.
  const module = getBrivelEscPosPrinter();
  const connect = vi.spyOn(device.tcp, 'connect');
  startLocalDemoSession('restaurant');
  expect((await transportEscPosReceipt('Hi', {}, { usb })).printed).toBe(true);
  expect(await transportEscPosToAllByteTargets('Hi', {}, { usb })).toMatchObject({ attempted: 0, succeeded: 1 });
  await sendTcpBuffer('pos', 9100, EVERY_BYTE);
  expect(await module?.printBase64(1, 2, 'QQ')).toBe(true);
  expect(await module?.listUsbDevices()).toMatchObject([{ label: 'Demo USB Printer' }]);
  expect(printers.jobs).toEqual([]);
  expect(connect).not.toHaveBeenCalled();
});
