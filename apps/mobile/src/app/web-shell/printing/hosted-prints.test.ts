/*
 * Checks printing for the page at two levels. Some tests go through createHostedPrints and look at
 * the replies, the pending count and the stored printer setting. Others call runNativePrint
 * directly and look at what reaches the printer. Core state, the sign-in and the scripted service
 * are set up anew before each test, and most printers are fakes or spies.
 */
import { scriptAppService, settle } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import {
  loadPrinterUsbConfig,
  printService,
  printTemplates,
  saveStoredPrinters,
  sendZplViaTcp,
} from '@brivel/printing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { BridgeReply } from '../protocol/bridge-reply';
import type { NativePrintKind } from '../protocol/bridge-request';
import { createHostedPrints } from './hosted-prints';
import { runNativePrint } from './run-print';

// Only the raw ZPL sender is replaced; the rest of the printing package stays real, so stored
// settings and job building are exercised.
vi.mock(import('@brivel/printing'), async (original) => ({
  ...(await original()),
  sendZplViaTcp: vi.fn<typeof sendZplViaTcp>(async () => ({ ok: true })),
}));

/**
 * `push` returns the new length, so the send callback reports each reply as heard. The request id
 * is the print's kind, so two prints of one kind share an id. A test may pass its own `run` to
 * hold a print open.
 */
function open(run = runNativePrint) {
  const replies: BridgeReply[] = [];
  const prints = createHostedPrints((reply) => replies.push(reply) > 0, run);
  const print = (kind: NativePrintKind, members: object = {}) =>
    prints.print({ type: 'START_NATIVE_PRINT', requestId: kind, payload: { kind, ...members } });
  return { prints, replies, print };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

// The runner notes the printer it finds and then never settles. Two sevens show that both prints
// saw the setting made before them and that the second did not wait for the first. The null is
// stored at the end although both are still pending.
test('a print waits for the printer setting that came before it, and not for other prints', async () => {
  const seen: unknown[] = [];
  const { prints, print } = open(async () => {
    seen.push((await loadPrinterUsbConfig())?.vendorId);
    return new Promise(() => undefined);
  });
  prints.configure({ usb: { vendorId: 7, productId: 1 } });
  void print('cash_drawer');
  void print('label_zpl');
  await settle();
  prints.configure({ usb: null });
  await settle();
  expect([seen, prints.pendingCount(), await loadPrinterUsbConfig()]).toEqual([[7, 7], 2, null]);
});

test('the printer that the page names holds for its business, whichever store it shows', async () => {
  const { prints } = open();
  prints.configure({ usb: { vendorId: 7, productId: 1 } });
  await settle();
  await signInForTest({ storeId: 4 });
  expect((await loadPrinterUsbConfig())?.vendorId).toBe(7);

  // The next page names its printer before its session.
  await authStore.clearAuth();
  // Nobody is signed in here, so neither setting has a business yet. The later one, 8, must end up
  // with the business that signs in next, and the null must not erase the 7 of the first.
  prints.configure({ usb: null });
  prints.configure({ usb: { vendorId: 8, productId: 1 } });
  await settle();
  await signInForTest({ tenant: 'other' });
  await settle();
  const theirs = (await loadPrinterUsbConfig())?.vendorId;
  await signInForTest();
  expect([theirs, (await loadPrinterUsbConfig())?.vendorId]).toEqual([8, 7]);
});

// The first attempt has no printer and must answer with an error that carries the stage. The
// second follows the setting without a pause between them, so it passes only if the print waits
// for it. One job and no pending print remain.
test('the drawer fails with its stage, and opens once the page has named the printer', async () => {
  const printers = (testDevice.printers = createFakePrinters());
  const { prints, print, replies } = open();
  await print('cash_drawer');
  prints.configure({ usb: { vendorId: 7, productId: 1 } });
  await print('cash_drawer');
  const printDiagnostic = { stage: 'runNativePrint.cash_drawer', diagnosticId: 'cash_drawer' };
  expect(replies).toMatchObject([
    { type: 'NATIVE_PRINT_ERROR', payload: { detail: null, printDiagnostic } },
    { type: 'NATIVE_PRINT_RESULT', payload: { ok: true } },
  ]);
  expect([printers.jobs.length, prints.pendingCount()]).toEqual([1, 0]);
});

// A probe that was carried out answers with a result even when `ok` is false; one without a host
// is an error. An explicit null version must not be treated like a version left out.
test('a probe that finds nothing is a result, and a null template version is one that is refused', async () => {
  const { print, replies } = open();
  await print('printer_tcp_probe', { host: '127.0.0.1', port: 1 });
  await print('printer_tcp_probe');
  await print('customer_receipt', { orderId: 4, templateVersion: null });
  expect(replies).toMatchObject([
    { type: 'NATIVE_PRINT_RESULT', payload: { ok: false } },
    { type: 'NATIVE_PRINT_ERROR' },
    { payload: { message: 'Unsupported protected-printing bridge version. Update the app.' } },
  ]);
});

// Copies are read as a number, rounded down and kept at one or more: "2" and 2.7 give two, 0.5 and
// "many" give one. Port 0 counts as unset and becomes 9100.
test.each([
  ['2', 'Z\nZ'],
  [2.7, 'Z\nZ'],
  [0.5, 'Z'],
  ['many', 'Z'],
])('%j copies of raw ZPL go as %j', async (copies, zpl) => {
  await runNativePrint({ kind: 'label_zpl', zpl: 'Z', copies, printerTarget: { host: '10.0.0.9', port: 0 } }, 'a');
  expect(sendZplViaTcp).toHaveBeenLastCalledWith({ host: '10.0.0.9', port: 9100, zpl });
});

// Ten million copies of the six characters "^XA^XZ", each with a line break, would make a text of
// about 70 million characters.
test.each<[NativePrintKind, object]>([
  ['label_zpl', { zpl: '^XA^XZ', copies: 1e7 }],
  ['plain_text_label', { text: 'Soup', copies: 1e6 }],
  ['restaurant_cart_line_label', { line: { name: 'Soup', quantity: 1e6 } }],
])('a %s whose copies would fill the memory is refused', async (kind, members) => {
  // With a printer stored, the refusal cannot be put down to a missing one.
  await saveStoredPrinters([{ brand: 'Zebra', model: 'ZD421', connectionType: 'ip', ipAddress: '10.0.0.9' }]);
  const { print, replies } = open();
  await print(kind, members);
  expect(replies).toMatchObject([{ payload: { message: 'Too many label copies for one print.' } }]);
});

// Identical labels may be wanted several times, so the request id and not the content decides what
// is a repeat.
test.each<[NativePrintKind, object]>([
  ['label_job', { job: { labelSize: '2x1', content: { text: 'Latte' } } }],
  ['label_job', { job: { content: {} }, rendered: { version: 1, targetKey: 'usb', zpl: '^XA^XZ' } }],
  ['label_zpl', { zpl: '^XA^XZ' }],
  ['plain_text_label', { text: 'Latte' }],
  ['restaurant_cart_line_label', { line: { name: 'Latte' } }],
])('equal labels print once for each request: %s %j', async (kind, members) => {
  const printers = (testDevice.printers = createFakePrinters());
  await saveStoredPrinters([{ brand: 'Zebra', connectionType: 'usb', usbPrinter: { vendorId: 1, productId: 2 } }]);
  // The sizes agree with a 2x1 label: 406 / 203 is 2 inches and 203 / 203 is 1.
  const profile = { protocol: 'zpl', dpi: 203, widthDots: 406, heightDots: 203, supportsRaster: true } as const;
  vi.spyOn(printTemplates, 'getNativeLabelTemplateProfile').mockResolvedValue({ profile, targetKey: 'usb' });
  // Four calls carry three different ids, so three jobs are expected. The repeated "b" still
  // reports success, as its label has been printed.
  const outcomes = await Promise.all(['a', 'b', 'b', 'c'].map((id) => runNativePrint({ kind, ...members }, id)));
  expect(outcomes).toEqual(Array(4).fill({ ok: true, message: 'Label sent to printer.' }));
  expect(printers.jobs).toHaveLength(3);
});

// A host of blanks counts as no address, and the answer is a message to act on, not a thrown
// error.
test('a drawer whose printer has no address yet says what to set up', async () => {
  const { message } = await runNativePrint({ kind: 'cash_drawer', printerTarget: { host: ' ' } }, 'a');
  expect(message).toMatch(/^Configure a USB/);
});

// The first target's numeric id becomes the text "4" and its port 0 becomes 9100. The second has
// no id, so one is made from its host and port, and its bytes are filed under that same id. If the
// two differed, the bytes could not be matched to their printer.
test('a kitchen ticket’s prepared bytes stay with their printer', async () => {
  const print = vi.spyOn(printService, 'print').mockResolvedValue({ success: true, message: 'Sent' });
  const printerTargets = [
    { id: 4, host: 'grill', port: 0, rawProtocol: 'starline' },
    { host: 'bar', port: 9101, base64Escpos: 'QQ==' },
  ];
  await runNativePrint({ kind: 'kitchen_ticket', plainText: 'Soup', printerTargets }, 'a');
  expect(print.mock.lastCall?.[0]).toMatchObject({
    targets: [{ id: '4', transport: { port: 9100 }, rawProtocol: 'starline' }, { id: 'tcp:bar:9101' }],
    targetBase64Escpos: { 'tcp:bar:9101': 'QQ==' },
  });
});
