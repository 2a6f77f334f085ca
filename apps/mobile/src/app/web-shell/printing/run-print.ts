import { asRecord, hasText, isFiniteNumber, isRecord, stringOrAbsent, type UnknownRecord } from '@brivel/core/values';
import {
  assertNativeRawLabelAllowed,
  ensureNativePrintTemplateSignal,
  labelPrintService,
  printCustomerReceipt,
  printRenderedBridgeReceipt,
  printSampleCustomerReceipt,
  printService,
  printTemplates,
  probePrinter,
  repeatZpl,
  sendZplViaTcp,
  validateRenderedReceipt,
  type LabelPrintResult,
  type LabelRenderTarget,
  type PrintDiagnostic,
  type ReceiptPrintRunResult,
  type TemplatePrinterTarget,
} from '@brivel/printing';
import { printHostedKitchenTicket } from './kitchen-ticket';
import {
  addressOf,
  isCartLine,
  isLabelJob,
  isReceiptDocument,
  isRenderedLabel,
  optional,
  positiveInt,
  printerTargetOf,
  protocolOf,
  required,
} from './print-members';

export interface NativePrintOutcome {
  readonly ok: boolean;
  readonly message: string;
  readonly failureReportQueued?: boolean;
  readonly failureReportId?: string | null;
  readonly printDiagnostic?: Partial<PrintDiagnostic>;
  readonly connectionAttempted?: boolean;
  readonly code?: string;
  readonly labelRenderTarget?: LabelRenderTarget;
  readonly receiptRenderTarget?: TemplatePrinterTarget;
}

const copiesOf = (request: UnknownRecord) => Math.max(1, positiveInt(request.copies, 1));
const jobOf = (request: UnknownRecord) => required(request.job, isLabelJob, 'label job');
const documentOf = (request: UnknownRecord) => optional(request.rendered, isReceiptDocument, 'rendered receipt');

const labelOutcome = ({ ok, error }: LabelPrintResult) => ({ ok, message: error || 'Label sent to printer.' });

function receiptOutcome(result: ReceiptPrintRunResult): NativePrintOutcome {
  const { success: ok, message, failureReportQueued, failureReportId } = result;
  const { error, phase: stage, attemptId: diagnosticId } = result.printLog;
  const printDiagnostic = error
    ? { stage, errorName: error.name, message: error.message, stack: error.stack, diagnosticId }
    : undefined;
  return { ok, message, failureReportQueued, failureReportId, printDiagnostic };
}

async function printOrderReceipt(request: UnknownRecord, diagnosticId: string): Promise<NativePrintOutcome> {
  const printerTarget = printerTargetOf(request.printerTarget);
  if (request.templateVersion !== undefined) {
    await ensureNativePrintTemplateSignal('RECEIPT', request.templateVersion, () =>
      printTemplates.getNativeReceiptTemplateProfile(printerTarget),
    );
  }
  const { success, ...result } = await printCustomerReceipt({
    printerTarget,
    rendered: documentOf(request),
    orderId: required(request.orderId, isFiniteNumber, 'order'),
    snapshot: asRecord(request.snapshot),
    forceReprint: request.forceReprint === true,
    openDrawer: typeof request.openDrawer === 'boolean' ? request.openDrawer : undefined,
    receiptOrder: optional(request.receiptOrder, isRecord, 'order'),
    source: stringOrAbsent(request.source) ?? 'native-post-checkout-print',
    diagnosticId,
  });
  return { ok: success, ...result };
}

function printTextReceipt(request: UnknownRecord, diagnosticId: string) {
  const receipt = {
    printerTarget: printerTargetOf(request.printerTarget),
    plainText: stringOrAbsent(request.plainText) ?? '',
    rendered: documentOf(request),
    purpose: stringOrAbsent(request.purpose),
    orderId: isFiniteNumber(request.orderId) ? request.orderId : undefined,
  };
  return printSampleCustomerReceipt(receipt, diagnosticId);
}

async function printLabelJob(request: UnknownRecord, requestId: string): Promise<LabelPrintResult> {
  const job = jobOf(request);
  if (request.templateVersion !== undefined) {
    await ensureNativePrintTemplateSignal('LABEL', request.templateVersion, () =>
      printTemplates.getNativeLabelTemplateProfile(job),
    );
  }
  const rendered = optional(request.rendered, isRenderedLabel, 'rendered label');
  return rendered
    ? labelPrintService.printRenderedJob(job, rendered, copiesOf(request), requestId)
    : labelPrintService.printJob(job, copiesOf(request), requestId);
}

async function printZpl(request: UnknownRecord, requestId: string): Promise<LabelPrintResult> {
  const target = printerTargetOf(request.printerTarget);
  await assertNativeRawLabelAllowed(target);
  const zpl = repeatZpl(required(request.zpl, hasText, 'ZPL'), copiesOf(request)).slice(0, -1);
  return target ? sendZplViaTcp({ ...addressOf(target), zpl }) : labelPrintService.printRawZpl(zpl, requestId);
}

/** Runs one print request of the page. A printer's refusal is an outcome; a request that can't be run fails. */
export async function runNativePrint(request: UnknownRecord, diagnosticId: string): Promise<NativePrintOutcome> {
  const labelSize = stringOrAbsent(request.labelSize);
  switch (request.kind) {
    case 'cash_drawer': {
      const { success, message } = await printService.openCashDrawer(undefined, printerTargetOf(request.printerTarget));
      return { ok: success, message };
    }
    case 'receipt_profile': {
      const target = printerTargetOf(request.printerTarget);
      const receiptRenderTarget = await printTemplates.getNativeReceiptTemplateProfile(target);
      return { ok: true, message: 'Receipt target ready.', receiptRenderTarget };
    }
    case 'customer_receipt':
      return printOrderReceipt(request, diagnosticId);
    case 'plain_text_receipt':
      return receiptOutcome(await printTextReceipt(request, diagnosticId));
    case 'rendered_receipt':
      validateRenderedReceipt(request);
      return receiptOutcome(await printRenderedBridgeReceipt(request, diagnosticId));
    case 'kitchen_ticket':
      return printHostedKitchenTicket(request, diagnosticId);
    case 'label_profile': {
      const labelRenderTarget = await labelPrintService.getRenderTarget(jobOf(request));
      return { ok: true, message: 'Native label target resolved.', labelRenderTarget };
    }
    case 'label_job':
      return labelOutcome(await printLabelJob(request, diagnosticId));
    case 'printer_tcp_probe':
      return probePrinter({ kind: 'tcp', ...addressOf(request), protocol: protocolOf(request.protocol) });
    case 'label_zpl':
      return labelOutcome(await printZpl(request, diagnosticId));
    case 'plain_text_label': {
      const text = stringOrAbsent(request.text) ?? '';
      const textSize = stringOrAbsent(request.labelTextSize);
      const copies = copiesOf(request);
      return labelOutcome(await labelPrintService.printPlainTextLabel(text, copies, labelSize, textSize, diagnosticId));
    }
    case 'restaurant_cart_line_label': {
      const line = required(request.line, isCartLine, 'ticket line');
      return labelOutcome(await labelPrintService.printRestaurantCartLine(line, labelSize, null, diagnosticId));
    }
    default:
      return { ok: false, message: 'Unsupported native print job.' };
  }
}
