import { resetCoreState } from '@brivel/core/testing';
import { device, type Fetch } from '@brivel/device';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { buildPlainTextLabelJob, type StoredPrinter } from '../labels';
import { startNetworkPrinter } from '../testing/network-printer';
import { printerTransportLabel, PrintJobManager, storedPrinterId, transportZpl, type RawZplSender } from '.';

const ZPL = '^XAé😀\ud800^XZ';
const BYTES = Uint8Array.from(Buffer.from('5e5841c3a9f09f9880efbfbd5e585a', 'hex'));
const CLOUD = { connectionType: 'ip', apiKey: 'key', tenant: 'shop', serialNumber: ['A', 'B'] };

beforeEach(resetCoreState);

test('a label arrives as UTF-8 by every way, and a printer that is off is a failure', async () => {
  const network = await startNetworkPrinter();
  const attached = createFakePrinters();
  testDevice.printers = attached;
  testDevice.granted.add('bluetoothConnect').add('bluetoothScan');
  const onNetwork = { connectionType: 'ip', ip: network.host, port: String(network.port) };
  const printers = [
    onNetwork,
    { connectionType: 'usb', vendorId: '1', productId: 2 },
    { connectionType: 'bluetooth', address: 'AA' },
  ];
  for (const printer of printers) expect(await transportZpl(ZPL, printer)).toEqual({ ok: true });
  expect(attached.jobs).toEqual([
    { printer: 'usb:1:2', bytes: BYTES },
    { printer: 'bluetooth:AA', bytes: BYTES },
  ]);
  await vi.waitFor(() => expect(network.jobs).toEqual([BYTES]));

  await network.switchOff();
  expect(await transportZpl(ZPL, onNetwork)).toEqual({
    ok: false,
    error: expect.stringMatching(/^Brivel couldn’t reach the label printer at .* label wasn’t sent.*ECONNREFUSED/),
  });
});

test('a host that never answers is given up after 12 s', async () => {
  vi.useFakeTimers();
  const socket = { on: () => () => {}, write: vi.fn(), end: vi.fn(), destroy: vi.fn() };
  vi.spyOn(device.tcp, 'connect').mockReturnValue(socket);
  const result = transportZpl(ZPL, { connectionType: 'ip', ipAddress: '10.0.0.9' });
  await vi.advanceTimersByTimeAsync(12_000);
  expect((await result).error).toMatch(/^Brivel couldn’t reach .*timed out after 12000ms/);
  expect(socket.destroy).toHaveBeenCalled();
});

test.each<[StoredPrinter, string, string, string]>([
  [{ connectionType: 'ip', apiKey: 'key' }, 'tcp::9100', 'Configured label printer', 'IP printer missing address'],
  [{ connectionType: 'usb', usbPrinter: { vendorId: 1 } }, 'usb:1:', 'USB label printer', 'missing vendor/product IDs'],
  [{ connectionType: 'bluetooth', id: 7 }, 'bt:7', 'Zebra Bluetooth printer', 'missing a saved address'],
  [{ connectionType: 'zebra_sdk', serialNumber: 'S' }, 'zebra-sdk:S', 'S', 'only configured for iOS'],
  [{ ...CLOUD, connectionType: 'lpt' }, 'zebra-cloud:A,B', 'Zebra Cloud: A,B', 'Unsupported printer connection type.'],
])('%j can’t be reached', async (printer, id, label, error) => {
  testDevice.printers = createFakePrinters();
  expect([storedPrinterId(printer), printerTransportLabel(printer)]).toEqual([id, label]);
  expect((await transportZpl(ZPL, printer)).error).toContain(error);
});

test('Zebra’s cloud outranks the address, and gets a form that another parser reads', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  vi.useFakeTimers({ toFake: ['Date'], now: 255 });
  const requests: Request[] = [];
  testDevice.fetch = async (address, init) => new Response(String(requests.push(new Request(address, init))));
  const zpl = 'é\r\n--brivel-zpl-ff-8\r\n--brivel-zpl-ff-8-\r\n';
  expect(await transportZpl(zpl, { ...CLOUD, ipAddress: '10.0.0.9' })).toEqual({ ok: true });

  const [request] = requests;
  expect(request?.url).toBe('https://api.zebra.com/v2/devices/printers/send');
  expect(Object.fromEntries(request?.headers ?? [])).toMatchObject({ apikey: 'key', tenant: 'shop' });
  const form = await request?.formData();
  expect(form?.getAll('sn')).toEqual(['A', 'B']);
  const file: unknown = form?.getAll('zpl_file')[0];
  expect(await new Response(file instanceof Blob ? file : null).text()).toBe(zpl);
});

test.each<[string, Fetch]>([
  ['Zebra Cloud HTTP 401', async () => new Response(null, { status: 401 })],
  ['Bad Gateway', async () => new Response(null, { status: 502, statusText: 'Bad Gateway' })],
  ['Zebra Cloud did not answer in time.', () => new Promise(() => {})],
])('the cloud is asked once and fails with %j', async (error, answer) => {
  vi.useFakeTimers();
  const send = vi.fn(answer);
  testDevice.fetch = send;
  const result = transportZpl(ZPL, CLOUD);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await result).toEqual({ ok: false, error });
  expect(send).toHaveBeenCalledOnce();
});

test('the job manager drops a repeat within its window, and tries three times with growing pauses', async () => {
  vi.useFakeTimers({ now: 0 });
  const send = vi.fn<RawZplSender>(async () => ({ ok: false, error: `at ${Date.now()}` }));
  const manager = new PrintJobManager(send);
  const job = buildPlainTextLabelJob('Hello', '2x1');
  const result = manager.submitPrint(job, 2);
  await vi.runAllTimersAsync();
  expect(await result).toEqual({ ok: false, error: 'at 1200' });
  expect(send.mock.calls.map(([{ zpl }]) => zpl.match(/\^XZ\n/g)?.length)).toEqual([2, 2, 2]);

  const allowedAt = (now: number) => {
    vi.setSystemTime(now);
    return manager.shouldPrint(job, 'line');
  };
  expect([0, 4999, 5000].map(allowedAt)).toEqual([true, false, true]);
});
