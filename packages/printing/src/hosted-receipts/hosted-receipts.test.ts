/*
 * Runs hosted, sample and bridge receipts against fake printers, and judges them by the papers
 * that come out, the queue and the reports. The core stores are shared state, so each test starts
 * from a reset and a fresh sign-in. Where a receipt must wait its turn, a latch keeps the first
 * print open at the printer while the test changes the station or login behind the second.
 */
import { authStore, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import { createLatch } from '@brivel/device/testing/peers';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { savePrinterUsbConfig } from '../settings';
import { printTemplateProvenance, type PrintTemplateContext } from '../templates';
import { createPrintTemplatePort } from '../templates/template-port';
import { startNetworkPrinter } from '../testing/network-printer';
import {
  APPROVED_TEMPLATE,
  paperText,
  RECEIPT_PROFILE as profile,
  startReceiptPrinting,
} from '../testing/receipt-counter';
import { validateHostedCustomerReceipt, validateRenderedReceipt, type HostedReceiptDocument } from '.';

const provenance = printTemplateProvenance(APPROVED_TEMPLATE);
const base64 = btoa('hosted');
const DOCUMENT = { version: 1, protocol: 'escpos', targetKey: 'usb', profile, plainText: 'Total', base64 } as const;

/**
 * `resolve` answers the template lookup, which runs between the first and the last reading of the
 * printer, so a test can change state in the midst of the preparation. `papers` is a function
 * because jobs arrive later.
 */
async function startCounter(resolve: () => PrintTemplateContext | null = () => null) {
  const usb = (testDevice.printers = createFakePrinters());
  await savePrinterUsbConfig({ vendorId: 1, productId: 2 });
  const templates = {
    ...createPrintTemplatePort(),
    getNativeReceiptTemplateProfile: async () => ({ profile, targetKey: 'usb', starSdk: false }),
    resolveNativePrintTemplate: async () => resolve(),
  };
  return { ...startReceiptPrinting({ templates }), usb, papers: () => usb.jobs.map(({ bytes }) => paperText(bytes)) };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

describe('a hosted document', () => {
  test('is malformed unless every member is sound, up to the largest size', () => {
    // Each fault is laid over a sound document, so one bad member must be enough. 'Q===' and
    // 'QQ=A' have a fitting length of 4 and fail on where their padding stands; 16,777,220 letters
    // are a multiple of 4, but 4 over the limit.
    const faults = [
      { version: '1' },
      { plainText: ' \n' },
      { targetKey: 'k'.repeat(2049) },
      { fontScale: 'jumbo' },
      ...['', 'QQ=', 'QUJD\nQUJD==', 'Q===', 'QQ=A', 'A'.repeat(16_777_220)].map((text) => ({ base64: text })),
    ];
    for (const fault of faults)
      expect(() => validateHostedCustomerReceipt({ ...DOCUMENT, ...fault })).toThrow('Invalid hosted');
    // 16,777,214 letters and two padding signs make 16,777,216 characters, exactly the limit.
    expect(() => validateHostedCustomerReceipt({ ...DOCUMENT, base64: `${'A'.repeat(16_777_214)}==` })).not.toThrow();
  });

  // Taken apart so that `protocol` can be put back as the last key. Profiles are compared as JSON
  // text, so the same values in another order count as another printer.
  const { protocol, ...restOfProfile } = profile;
  // A row holds a change to the document, the template now in force, and the refusal. The control
  // character is stopped before the printer is even read; provenance must match in both
  // directions, so a document without any is refused once a template applies.
  test.each<[Partial<HostedReceiptDocument>, PrintTemplateContext | null, string]>([
    [{ targetKey: 'tcp' }, null, 'Receipt printer changed.'],
    [{ profile: { ...restOfProfile, protocol } }, null, 'Receipt printer changed.'],
    [{ starDocument: { operations: [{ type: 'cut' }] } }, null, 'Receipt SDK target changed.'],
    [{ starDocument: { operations: [{ type: 'text', value: '\u0007' }] } }, null, 'Invalid Star label text'],
    [{ provenance }, null, 'Protected receipt revision changed.'],
    [{}, APPROVED_TEMPLATE, 'Protected receipt revision changed.'],
    [{ provenance: { ...provenance, revisionId: 'older' } }, APPROVED_TEMPLATE, 'Protected receipt revision changed.'],
  ])('that no longer fits is refused with nothing queued (%#)', async (change, template, message) => {
    const { printCustomerReceipt, queue } = await startCounter(() => template);
    const result = await printCustomerReceipt({ orderId: 41, snapshot: {}, rendered: { ...DOCUMENT, ...change } });
    expect(result.message).toContain(`Receipt failed at shouldSkipReceiptPrint: ${message}`);
    expect(await queue.getQueue()).toEqual([]);
  });

  test('prints its bytes as they are: once unasked, and once for each request for a reprint', async () => {
    const { printCustomerReceipt, papers } = await startCounter(() => APPROVED_TEMPLATE);
    const request = { orderId: 41, snapshot: {}, rendered: { ...DOCUMENT, provenance } };
    const reprint = { ...request, forceReprint: true, diagnosticId: 'r1' };
    expect((await printCustomerReceipt({ ...request, openDrawer: true })).message).toContain(
      'Open the drawer separately',
    );
    // All four succeed, yet two papers come out: the second plain request repeats order 41, and
    // the second reprint repeats 'r1'. The request with the drawer was refused earlier and left no
    // paper.
    for (const each of [request, request, reprint, reprint])
      expect((await printCustomerReceipt(each)).success).toBe(true);
    expect(papers()).toEqual(['hosted', 'hosted']);
  });

  test('is not printed at another station, whether that came during its checks or while it waited its turn', async () => {
    // The station changes during the template lookup, after the owner was noted. Returning null
    // fits a document without provenance, so the closing comparison of owners is what refuses it.
    const moved = await startCounter(() => (workspaceStore.setState({ selectedStationId: 2 }), null));
    await expect(moved.prepareHostedReceiptDocument(DOCUMENT)).rejects.toThrow('Printing account or receipt printer');

    const { printHostedCustomerReceipt, usb, queue, papers, reports } = await startCounter();
    const slowPrint = createLatch<boolean>();
    usb.accept = () => slowPrint.opened;
    const prints = [1, 2].map((orderId) => printHostedCustomerReceipt({ orderId, rendered: DOCUMENT }));
    // Both must be in the queue before the station changes. Any sooner, and the preparation would
    // reject the print, instead of the check that is made when its turn comes.
    await vi.waitFor(async () => expect(await queue.getQueue()).toHaveLength(2));
    workspaceStore.setState({ selectedStationId: 3 });
    slowPrint.open(true);
    expect(await Promise.all(prints)).toMatchObject([
      { success: true },
      { printDiagnostic: { message: 'Printing account changed.' } },
    ]);
    expect([papers().length, reports.length]).toEqual([1, 1]);
  });

  test.each([
    ['prints after the page has renewed its token', true, ['hosted', 'hosted']],
    ['doesn’t come out for the next person', false, ['hosted']],
  ])('%s while it waited its turn', async (_, preserveLogin, expected) => {
    const { printHostedCustomerReceipt, usb, queue, papers } = await startCounter();
    const slowPrint = createLatch<boolean>();
    usb.accept = () => slowPrint.opened;
    const prints = [1, 2].map((orderId) => printHostedCustomerReceipt({ orderId, rendered: DOCUMENT }));
    await vi.waitFor(async () => expect(await queue.getQueue()).toHaveLength(2));
    // Both rows set the same new token and differ in `preserveLogin` alone. The first print is
    // already at the printer and finishes either way; the second comes out if its owner key still
    // matches.
    await authStore.setAuth('renewed', 'acme', { preserveLogin });
    slowPrint.open(true);
    await Promise.all(prints);
    expect(papers()).toEqual(expected);
  });
});

test('refund and test receipts are told apart in their reports', async () => {
  const { printSampleCustomerReceipt, reports } = startReceiptPrinting();
  // Both calls pass order 41, but a test receipt drops it, so its report isn't tied to a real
  // order.
  await printSampleCustomerReceipt({ plainText: 'Refund', purpose: 'refund_receipt', orderId: 41 }, 'r1');
  await printSampleCustomerReceipt({ plainText: 'Test', orderId: 41 }, 'r2');
  expect(reports).toMatchObject([
    { source: 'refund-receipt', isTestPrint: false, orderId: 41 },
    { source: 'settings-test-receipt-print', isTestPrint: true, orderId: null },
  ]);
});

describe('a receipt rendered for a named printer', () => {
  const printerTarget = { host: '10.0.0.9', port: 9100, rawProtocol: 'escpos' } as const;
  const RECEIPT = {
    bridgeVersion: 1,
    protocol: 'escpos',
    profile,
    provenance,
    base64,
    printerTarget,
    plainText: 'T',
  } as const;
  // Without HTML this is refused as malformed. With it, as in the last test, validation lets it
  // through and the run ends as skipped.
  const forAirPrint = { protocol: 'airprint', profile: { ...profile, protocol: 'airprint' } } as const;

  test.each([
    [{ bridgeVersion: '1' }, 'Unsupported rendered receipt'],
    [{ profile: { ...profile, heightDots: 8001 } }, 'Unsupported rendered receipt'],
    [{ provenance: { ...provenance, checksum: 'AB'.repeat(32) } }, 'Unsupported rendered receipt'],
    [{ base64: 'QQ' }, 'Invalid rendered printer bytes.'],
    [{ printerTarget: { ...printerTarget, rawProtocol: 'starline' } }, 'printer protocol mismatch.'],
    [forAirPrint, 'requires self-contained HTML.'],
  ])('is refused with %j', (fault, message) => {
    expect(() => validateRenderedReceipt({ ...RECEIPT, ...fault })).toThrow(message);
  });

  test('goes there once, and never to the saved printer in its place', async () => {
    const { printRenderedBridgeReceipt, papers } = await startCounter();
    const { host, port, jobs } = await startNetworkPrinter();
    const receipt = { ...RECEIPT, printerTarget: { ...printerTarget, host, port } };
    await printRenderedBridgeReceipt(receipt, 'r1');
    // The repeated 'r1' must not make a second job. `startCounter` has also saved a USB printer,
    // so a receipt that strayed there would show in `papers`.
    await printRenderedBridgeReceipt(receipt, 'r1');
    const airPrint = await printRenderedBridgeReceipt({ ...RECEIPT, ...forAirPrint, html: '<p>' }, 'r2');
    expect(airPrint).toMatchObject({ success: false, transport: 'skipped' });
    await vi.waitFor(() => expect(jobs.map(paperText)).toEqual(['hosted']));
    expect(papers()).toEqual([]);
  });
});
