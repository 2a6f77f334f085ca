/*
 * Runs the print service against test printers that record the bytes they get, and checks four
 * things: the result, the recorded jobs, the stored queue and the failure reports. Settings are
 * saved through the real settings module for whichever tenant is signed in at that moment, so the
 * order of sign-ins and saves matters. Calling `startApp` again gives a new queue and service over
 * the same device storage, which is how the tests restart the app.
 */
import type { PrinterFailureInput } from '@brivel/api';
import { heldReply, settle } from '@brivel/api/testing';
import { startLocalDemoSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { createFakePrinters, createFakeStarPrinters, testDevice } from '@brivel/device/testing';
import { buildDrawerKickEscPos, buildEscPosFromPlainText } from '@brivel/receipts';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { QUEUE_MESSAGES } from '../queue/messages';
import { createPrintQueue } from '../queue/print-queue';
import { createWebShellScopes } from '../queue/web-shell-scope';
import * as settings from '../settings';
import { startNetworkPrinter } from '../testing/network-printer';
import { formatReceiptText } from './fallback-receipt';
import { createPrintService } from './print-service';

/**
 * The same text in each test gives the same idempotency key, which the tests about repeats depend
 * on.
 */
const RECEIPT = { type: 'receipt', plainText: 'Total $6.50' } as const;
const TICKET = { type: 'kitchen_ticket', plainText: '2 X Taco' } as const;
const usb = { vendorId: 1, productId: 2 };

/**
 * Nothing in memory is shared between two calls, so whatever a second app knows of the first it
 * has read from storage.
 */
function startApp() {
  const queue = createPrintQueue({ webShell: createWebShellScopes() });
  // Reports are collected here in place of being sent, so a test can also prove that none was
  // made.
  const reports: PrinterFailureInput[] = [];
  return { queue, reports, ...createPrintService({ queue, reportFailure: (report) => void reports.push(report) }) };
}

/**
 * Saves the printer's address as the single TCP printer of the current tenant. Sign in first, or
 * the address lands with another one.
 */
async function singleNetworkPrinter() {
  const printer = await startNetworkPrinter();
  await settings.saveTcpConfig(printer.host, printer.port);
  return printer;
}

/**
 * Polls, because the bytes travel over a socket and may be recorded a little after `print` has
 * resolved. Equality covers the whole list, so an extra job fails it too.
 */
const expectJobs = (printer: { jobs: Uint8Array[] }, jobs: Uint8Array[]) =>
  vi.waitFor(() => expect(printer.jobs).toEqual(jobs));

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

// Both tenants have a printer of their own, so a paper at the wrong one would show up in
// `others.jobs`.
test('a paper never comes out at whoever has signed in while its printer was looked up', async () => {
  await signInForTest({ tenant: 'other' });
  const others = await singleNetworkPrinter();
  await signInForTest();
  const own = await singleNetworkPrinter();
  const { print, queue, reports } = startApp();
  const lookUp = heldReply();
  const getItem = device.storage.getItem.bind(device.storage);
  // Holds back only the first storage read after this point and then passes it on to the real
  // storage. That keeps `print` waiting in its printer lookup while the tenant changes.
  vi.spyOn(device.storage, 'getItem').mockImplementationOnce((key) => lookUp.reply().then(() => getItem(key)));
  // Not awaited: it can't finish before `lookUp.release()`.
  const printing = print(RECEIPT);
  await signInForTest({ tenant: 'other' });
  await lookUp.release();
  expect(await printing).toMatchObject({ success: false, message: QUEUE_MESSAGES.ownerChanged });
  // The job stops before it is queued, so neither printer has paper, nothing waits for a retry,
  // and the new tenant gets no report.
  expect([own.jobs, others.jobs, await queue.getQueue(), reports]).toEqual([[], [], [], []]);
});

test('a failure that comes after the sign-out is not reported to the next business', async () => {
  const printers = (testDevice.printers = createFakePrinters());
  await settings.savePrinterUsbConfig(usb);
  const jam = heldReply();
  // The printer answers only once the jam is released, and then with a refusal.
  printers.accept = () => jam.reply().then(() => false);
  const { print, reports } = startApp();
  const printing = print(RECEIPT);
  // Lets the job reach the printer. Signing in sooner would end it at the owner check after the
  // lookup, and the later check, the one made when a failure is reported, would go untested.
  await settle();
  await signInForTest({ tenant: 'other' });
  await jam.release();
  // The caller still learns of the failure; only the report is held back.
  expect([(await printing).success, reports]).toEqual([false, []]);
});

describe('a receipt comes out once', () => {
  test('when it is asked for twice at once, and again after a restart', async () => {
    const printer = await singleNetworkPrinter();
    const { print } = startApp();
    const sent = { success: true, message: 'Sent to printer' };
    // Both calls carry the same key, so they share one print and get the same answer.
    expect(await Promise.all([print(RECEIPT), print(RECEIPT)])).toEqual([sent, sent]);
    // The new app finds the finished job in storage and answers from that, without sending
    // anything.
    expect(await startApp().print(RECEIPT)).toEqual({ success: true, message: 'Print job already completed.' });
    // Three requests, one job on paper.
    await expectJobs(printer, [buildEscPosFromPlainText(RECEIPT.plainText)]);
  });

  test('when the printer was off at first', async () => {
    const printer = await singleNetworkPrinter();
    const { print, reports } = startApp();
    await printer.switchOff();
    expect((await print(RECEIPT)).success).toBe(false);
    // The printer was found and the job queued, so the stage is that of a queue result and the
    // report names the single printer as its target.
    expect(reports).toMatchObject([
      { jobType: 'receipt', context: { stage: 'queue-result' }, targets: [{ transport: 'tcp', port: printer.port }] },
    ]);
    await printer.switchOn();
    // A failed job doesn't count as completed: the same request is sent again under the same key.
    expect((await print(RECEIPT)).success).toBe(true);
    await expectJobs(printer, [buildEscPosFromPlainText(RECEIPT.plainText)]);
  });

  test('when the app dies before it could note the print', async () => {
    const printer = await singleNetworkPrinter();
    // Bound before the spy is set, since the mock passes other writes on and would otherwise call
    // itself without end.
    const setItem = device.storage.setItem.bind(device.storage);
    // The write that records the success never finishes, so storage still holds the state from
    // before the print, as after a crash at that point.
    vi.spyOn(device.storage, 'setItem').mockImplementation((key, text) =>
      text.includes('"succeeded"') ? new Promise(() => {}) : setItem(key, text),
    );
    // This promise never settles, so the test waits for the paper instead.
    void startApp().print(RECEIPT);
    await vi.waitFor(() => expect(printer.jobs).toHaveLength(1));

    const runner = vi.fn();
    // Storage can't tell whether the paper came out. The restarted queue therefore blocks the job
    // and asks for a look at the printer, rather than risk a second receipt.
    expect(await startApp().queue.retryReady(runner)).toMatchObject({
      blocked: 1,
      message: expect.stringContaining('Check the printer'),
    });
    expect(runner).not.toHaveBeenCalled();
  });
});

test('a later report of the same words prints again; a receipt does not', async () => {
  const printers = (testDevice.printers = createFakePrinters());
  await settings.savePrinterUsbConfig(usb);
  const { print } = startApp();
  // The receipt and the report have the same text, but the type is part of the key, so they are
  // separate jobs.
  const printAll = () => Promise.all([print(RECEIPT), print(TICKET), print({ ...RECEIPT, type: 'report' })]);
  // With the clock standing still, the second round surely falls inside the time in which a repeat
  // is ignored.
  vi.useFakeTimers();
  await printAll();
  await printAll();
  // Three from the first round and none from the second.
  expect(printers.jobs).toHaveLength(3);
  vi.advanceTimersByTime(5000);
  await printAll();
  // After five seconds the ticket and the report print again and the receipt doesn't: 3 + 2 = 5.
  expect(printers.jobs).toHaveLength(5);
});

describe('printers with roles', () => {
  test('keep only the one that failed for a retry, though another has no retry target', async () => {
    const [front, bar] = [await startNetworkPrinter(), await startNetworkPrinter()];
    // AirPrint gives no retry target. It stands first in the list, so a place counted with it
    // included would point at the wrong printer.
    const air = front.entry('Air', { transport: { kind: 'airprint' } });
    await settings.saveRoledPrinters([
      air,
      front.entry('Front'),
      bar.entry('Bar'),
      bar.entry('Grill', { role: 'kitchen' }),
    ]);
    await bar.switchOff();
    const { print, queue, reports } = startApp();

    // Grill has the kitchen role and gets no receipt, so it is missing from the message although
    // its printer is off too.
    expect(await print(RECEIPT)).toEqual({ success: false, message: 'Sent to 1 printer(s); failed: Air, Bar.' });
    // Front is done and Air can't be retried, which leaves Bar. The id has the printer ids in
    // sorted order, not in the order they were saved.
    expect(await queue.getQueue()).toMatchObject([
      { printerId: 'targets:air|bar|front', payload: { retryTargets: [{ config: { tcpPort: bar.port } }] } },
    ]);
    // One report for each printer that failed, then one for the job as a whole.
    expect(reports.map(({ context }) => context)).toEqual([
      { stage: 'roled-target', failedTarget: 'Air', failedTransport: 'airprint', partialSuccess: true },
      { stage: 'roled-target', failedTarget: 'Bar', failedTransport: 'tcp', partialSuccess: true },
      { stage: 'queue-result' },
    ]);
    // The ticket goes to Grill alone, which shares Bar's switched-off printer. With nothing
    // printed the delivery throws, and the reasons end up in the message.
    expect((await print(TICKET)).message).toMatch(/^Kitchen ticket failed on all selected printers\. Grill: .*REFUSED/);
  });

  test('get their own bytes before those of their protocol, and those before the text', async () => {
    const printer = await startNetworkPrinter();
    const star = (testDevice.starPrinters = createFakeStarPrinters());
    const targets = [
      printer.entry('Own', { role: 'kitchen' }),
      printer.entry('Star', { role: 'kitchen', rawProtocol: 'starline' }),
      printer.entry('Plain', { role: 'kitchen' }),
    ];
    // Own has an entry under its id, Star has one for its protocol, and Plain has neither and
    // falls back to the text.
    const bytes = { targetBase64Escpos: { own: 'AQ==' }, protocolBase64Escpos: { starline: 'Ag==' } };
    expect(await startApp().print({ ...TICKET, targets, ...bytes })).toEqual({
      success: true,
      message: 'Sent to 3 printer(s).',
    });
    // Own and Plain share one listener, so their jobs arrive there in the order of the targets.
    // The eight feed lines are what a kitchen ticket asks for.
    await expectJobs(printer, [Uint8Array.of(1), buildEscPosFromPlainText(TICKET.plainText, { feedLines: 8 })]);
    expect(star.jobs).toMatchObject([{ bytes: Uint8Array.of(2) }]);
  });

  test('are set aside by an empty list of targets, but not by none', async () => {
    const [single, roled] = [await singleNetworkPrinter(), await startNetworkPrinter()];
    await settings.saveRoledPrinters([roled.entry('Front')]);
    const { print } = startApp();
    // An empty list sets the stored Front printer aside and leaves the single one.
    await print({ type: 'receipt', plainText: 'A', targets: [] });
    // Without a list the stored printers with roles are used.
    await print({ type: 'receipt', plainText: 'B' });
    await expectJobs(single, [buildEscPosFromPlainText('A')]);
    await expectJobs(roled, [buildEscPosFromPlainText('B')]);
  });
});

test('without roles a kitchen ticket goes to every printer, and only the one that failed is kept', async () => {
  const printer = await singleNetworkPrinter();
  // Refuses whatever goes to a printer whose name begins with "usb", so the built-in one still
  // accepts.
  testDevice.printers = Object.assign(createFakePrinters(), { accept: (name: string) => !name.startsWith('usb') });
  await settings.savePrinterUsbConfig(usb);
  await settings.saveBuiltInPrinterProvider('woyou');
  const { print, queue, reports } = startApp();
  expect(await print(TICKET)).toEqual({ success: false, message: 'Kitchen ticket sent to 2 printer(s); failed: usb.' });
  // The job is filed under the built-in printer, which ranks first, yet holds a retry target for
  // USB alone. The TCP host is null there, so a retry can't print a second ticket on the network
  // printer.
  expect(await queue.getQueue()).toMatchObject([
    { printerId: 'builtin:woyou', payload: { retryTargets: [{ config: { usb, tcpHost: null }, render: 'raw' }] } },
  ]);
  expect(reports[0]?.context).toEqual({ stage: 'legacy-fan-out', failedTransport: 'usb', partialSuccess: true });
  // The network printer did get its ticket, in spite of the USB failure.
  await vi.waitFor(() => expect(printer.jobs).toHaveLength(1));
});

test('what cannot be printed comes back as a failure that says why', async () => {
  const { print, reports } = startApp();
  // Text of nothing but spaces counts as no text.
  expect(await print({ type: 'receipt', plainText: ' ' })).toEqual({ success: false, message: 'No print content' });
  // With no printer set up there is nothing to fan out to, so the words come from the attempt on a
  // single printer.
  expect((await print(TICKET)).message).toMatch(/^Configure a built-in printer/);
  // The decoding fails before the job reaches the queue.
  expect(await print({ ...TICKET, protocolBase64Escpos: { escpos: '%' } })).toEqual({
    success: false,
    message: 'Invalid base64 printer payload.',
  });
  // This report comes from the catch in `print`, which has no printers to name, hence the empty
  // list.
  expect(reports.at(-1)).toMatchObject({ context: { stage: 'queue-exception' }, targets: [] });
});

describe('the cash drawer', () => {
  test('is pulsed on the single printer, until printers have roles and their switches decide', async () => {
    const printer = await singleNetworkPrinter();
    const { openCashDrawer } = startApp();
    expect(await openCashDrawer()).toEqual({ success: true, message: 'Cash drawer command sent (tcp).' });
    await settings.saveRoledPrinters([printer.entry('Front')]);
    // Once printers have roles the saved single printer no longer opens the drawer by itself; a
    // printer's switch must be on.
    expect((await openCashDrawer()).message).toMatch(/Turn on “Open cash drawer on this printer”/);
    await settings.saveRoledPrinters([printer.entry('Front', { openDrawer: true })]);
    await openCashDrawer();
    // Three calls, two pulses: the one made with the switch off sent nothing.
    await expectJobs(printer, [buildDrawerKickEscPos(), buildDrawerKickEscPos()]);
    // A kitchen printer has no such switch, and one that is in the list already can't be imported.
    await settings.saveRoledPrinters([printer.entry('Front', { role: 'kitchen' })]);
    expect((await openCashDrawer()).message).toMatch(/Make it “Receipt \+ Kitchen”/);
    // Another address than that of the saved single printer, which is therefore not in the list
    // yet and can be offered for import.
    const transport = { kind: 'tcp', host: '10.0.0.8', port: 9100 } as const;
    await settings.saveRoledPrinters([printer.entry('Grill', { role: 'kitchen', transport })]);
    expect((await openCashDrawer()).message).toMatch(/Tap “Import current printers into roled list”/);
    // With the saved printer gone there is nothing left to import, so the advice changes to
    // setting one up.
    await settings.clearTcpConfig();
    expect((await openCashDrawer()).message).toMatch(/^Configure a USB/);
  });

  test('is not tried on a second printer', async () => {
    const printer = await singleNetworkPrinter();
    testDevice.printers = Object.assign(createFakePrinters(), { accept: () => false });
    await settings.savePrinterUsbConfig(usb);
    // USB is tried first and refuses. The network printer is set up as well but must stay
    // untouched, or a drawer could be pulsed twice.
    expect(await startApp().openCashDrawer()).toEqual({
      success: false,
      message: 'Failed to open cash drawer. usb: USB printer rejected the drawer command.',
    });
    expect(printer.jobs).toEqual([]);
  });

  test('of an mC-Print3 gets the Star command, whatever its protocol and whatever else is attached', async () => {
    const star = (testDevice.starPrinters = createFakeStarPrinters());
    testDevice.printers = createFakePrinters();
    // A USB printer is attached and saved too, so the Star model has to win over it.
    await Promise.all([settings.savePrinterUsbConfig(usb), settings.saveTcpConfig('saved', 9100)]);
    await settings.saveReceiptNetworkModel('mC-Print3');
    const { openCashDrawer } = startApp();
    await openCashDrawer();
    // The named target says ESC/POS and uses a different model name, and still has to get the Star
    // command.
    await openCashDrawer(undefined, { host: 'named', port: 9100, rawProtocol: 'escpos', model: 'MCP31LB' });
    // The first call used the saved host and the second the one it was given.
    expect(star.jobs).toMatchObject(['saved', 'named'].map((host) => ({ host, document: { openDrawer: true } })));
  });
});

test('Bluetooth that is off does not hide the other printers', async () => {
  testDevice.printers = Object.assign(createFakePrinters(), {
    hasBuiltInPrinter: true,
    usbDevices: [
      { ...usb, label: 'Front' },
      { ...usb, deviceName: 'Back' },
    ],
    // Only this lookup rejects; the list must still hold the built-in and USB printers.
    listBluetoothDevices: () => Promise.reject(new Error('Bluetooth is off')),
  });
  // Back has no label and is listed by its device name. The built-in printer and the first USB
  // printer both count as default.
  expect((await startApp().listPrinters()).map(({ name, isDefault }) => [name, isDefault])).toEqual([
    ['Built-in thermal printer', true],
    ['Front', true],
    ['Back', false],
  ]);
});

test('a demo prints and opens nothing', async () => {
  startLocalDemoSession('restaurant');
  const { print, openCashDrawer, queue } = startApp();
  expect(await print(RECEIPT)).toEqual({ success: true, message: 'Simulated demo print.' });
  expect(await openCashDrawer()).toEqual({ success: true, message: 'Simulated demo cash drawer.' });
  // The demo answers before the queue is touched, so nothing is left to print after it ends.
  expect(await queue.getQueue()).toEqual([]);
});

test('the fallback receipt fills 42 columns and leaves out a tip of nothing', () => {
  // 2 x 3.25 makes 6.50, and 6.50 + 0.44 - 1.00 makes the total of 5.94. The total is passed in;
  // the formatter doesn't add it up.
  const text = formatReceiptText({
    storeName: 'Rosa',
    storeAddress: '1 Main St',
    orderNumber: '41',
    orderType: 'Dine in',
    date: new Date(),
    cashierName: 'Jo',
    items: [{ name: 'Taco', quantity: 2, price: 3.25 }],
    subtotal: 6.5,
    tax: 0.44,
    tip: 0,
    discount: 1,
    total: 5.94,
    paymentMethod: 'Cash',
  });
  // Date and time depend on the locale and the clock, so those rows are left out, along with the
  // dividers.
  expect(text.split('\n').filter((line) => !/^(Date|Time|---)/.test(line))).toEqual([
    '                   Rosa',
    '                1 Main St',
    'Order reference unavailable        Dine in',
    'Cashier:                                Jo',
    '2x Taco                              $6.50',
    'Subtotal:                            $6.50',
    'Tax:                                 $0.44',
    'Discount:                           -$1.00',
    'TOTAL:                               $5.94',
    'Payment:                              Cash',
    '',
    '                Thank you!',
  ]);
});
