/*
 * Builds the print runs for receipts whose content was made elsewhere, and hands them all to the
 * one `run` that it is given. A hosted document first goes through `prepareHostedDocument`, which
 * supplies settings, bytes and the ownership check; a bridge receipt is validated by its own rules
 * instead. Hosted and sample receipts are sent with the drawer kept shut.
 */
import { withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import { customerReceiptQueueEntry, customerReceiptResult } from '../receipt-run/customer-run';
import { receiptSettingsForNativeTarget } from '../receipt-run/receipt-settings';
import type { CustomerReceiptPrintResult, ReceiptPrintRunResult, RunReceiptPrint } from '../receipt-run/run.types';
import type { NativePrinterTarget } from '../settings/printer.types';
import type { PrintTemplates } from '../templates/template-port';
import { bridgeReceiptRun, validateRenderedReceipt, type RenderedBridgeReceipt } from './bridge-receipt';
import type { HostedReceiptDocument } from './hosted-document';
import { prepareHostedDocument } from './prepare-document';

export interface HostedCustomerReceiptRequest {
  readonly rendered: HostedReceiptDocument;
  readonly printerTarget?: NativePrinterTarget | null;
  readonly orderId: number;
  readonly forceReprint?: boolean;
  /**
   * Tells one reprint from another: the same id again stands for the same reprint.
   */
  readonly diagnosticId?: string;
}

export interface SampleReceiptRequest {
  readonly plainText: string;
  /** "refund_receipt", or a test receipt. */
  readonly purpose?: string;
  readonly orderId?: number;
  readonly printerTarget?: (Omit<NativePrinterTarget, 'rawProtocol'> & { readonly rawProtocol?: string }) | null;
  readonly rendered?: HostedReceiptDocument | null;
}

interface HostedReceiptParts {
  readonly run: RunReceiptPrint;
  readonly templates: PrintTemplates;
}

/** Receipts that come written. A document that is refused rejects, with nothing queued; a failed print is a result. */
export function createHostedReceipts({ run, templates }: HostedReceiptParts) {
  const prepareHostedReceiptDocument = (document: HostedReceiptDocument, target?: NativePrinterTarget | null) =>
    prepareHostedDocument(templates, document, target);

  async function printHostedCustomerReceipt(
    request: HostedCustomerReceiptRequest,
  ): Promise<CustomerReceiptPrintResult> {
    const { orderId, forceReprint, diagnosticId } = request;
    // Copied before the first wait, so that text and font scale still belong to the bytes if the
    // caller changes its object meanwhile.
    const rendered = { ...request.rendered };
    const prepared = await prepareHostedReceiptDocument(rendered, request.printerTarget);
    // The queue entry is what keeps an order from printing twice. A plain request for order 41
    // passes no reprint mark; a reprint passes its `diagnosticId`, say 'r1', or the current time
    // when that is absent or empty, so that separate reprints can be told apart.
    const result = await run({
      ...prepared,
      plainText: rendered.plainText,
      escOptions: { openDrawer: false, fontScale: rendered.fontScale },
      openDrawer: false,
      source: 'native-post-checkout-print',
      isTestPrint: false,
      orderId,
      forceReprint,
      diagnosticId,
      queue: customerReceiptQueueEntry(orderId, forceReprint ? diagnosticId || device.clock.now() : undefined),
    });
    return customerReceiptResult(result);
  }

  async function printSampleCustomerReceipt(
    { plainText, purpose, printerTarget, rendered, ...request }: SampleReceiptRequest,
    diagnosticId: string,
  ): Promise<ReceiptPrintRunResult> {
    const isRefund = purpose === 'refund_receipt';
    const orderId = isRefund ? request.orderId : undefined;
    // The request may carry any text as its protocol; whatever isn't 'starline' is printed as
    // ESC/POS.
    const rawProtocol = printerTarget?.rawProtocol === 'starline' ? 'starline' : 'escpos';
    const target: NativePrinterTarget | null = printerTarget ? { ...printerTarget, rawProtocol } : null;
    // The order of the spreads matters: a prepared document brings complete settings, which must
    // replace those made from the target alone. Without a document, the plain text is all there is
    // to print. The key names the purpose, as in 'refund-receipt:r1' and 'sample-receipt:r1', so a
    // refund and a test with the same id don't count as one job.
    return run({
      settingsOverrides: receiptSettingsForNativeTarget(target),
      ...(rendered && (await prepareHostedReceiptDocument(rendered, target))),
      plainText,
      escOptions: { openDrawer: false, fontScale: rendered?.fontScale },
      source: isRefund ? 'refund-receipt' : 'settings-test-receipt-print',
      isTestPrint: !isRefund,
      orderId,
      forceReprint: true,
      openDrawer: false,
      diagnosticId,
      printerName: target?.label ?? 'Receipt printer',
      queue: withoutAbsent({ idempotencyKey: `${isRefund ? 'refund' : 'sample'}-receipt:${diagnosticId}`, orderId }),
    });
  }

  async function printRenderedBridgeReceipt(
    receipt: RenderedBridgeReceipt,
    diagnosticId: string,
  ): Promise<ReceiptPrintRunResult> {
    // Throws before `run` is reached, so a malformed receipt rejects and leaves nothing in the
    // queue.
    validateRenderedReceipt(receipt);
    return run(bridgeReceiptRun(receipt, diagnosticId));
  }

  return {
    prepareHostedReceiptDocument,
    printHostedCustomerReceipt,
    printSampleCustomerReceipt,
    printRenderedBridgeReceipt,
  };
}

export type HostedReceipts = ReturnType<typeof createHostedReceipts>;
