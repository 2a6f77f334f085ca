// These rules read the texts that the transports and the print run write: change the one with the other.

interface SdkErrorText {
  readonly name?: string;
  readonly message?: string;
}

export interface ReceiptFailureRecord {
  readonly message?: string;
  readonly phase?: string;
  readonly name?: string;
  readonly sdkError?: SdkErrorText;
  readonly printDiagnostic?: { readonly stage?: string; readonly message?: string; readonly sdkError?: SdkErrorText };
}

export type ReceiptFailure = string | ReceiptFailureRecord | null | undefined;

const CONNECTING_PHASES = ['star-open', 'tcp-connect'];
const RECOVERING = /previous Star printer connection is still finishing|Printer queue at .+ is busy/i;
const UNREACHABLE =
  /StarIO10 could not open|phase=(?:star-open|tcp-connect)\b|couldn’t reach the (?:receipt )?printer|^(?:Copy 1:\s*)?TCP connect\b/i;
const IN_USE = /StarIO10InUseError|Receipt printer is busy\.|device is in use\b/i;
const DEVICE_ERROR = /Device has error\b|printer reported a device error/i;
const PRINTER_FAILURE =
  /Receipt.*(?:couldn.t|not printed|print failed)|Receipt printer (?:is busy|needs attention)|StarIO10|StarLanPrintError|phase=|Reconnect your receipt printer|couldn’t reach the receipt printer/i;

const recordOf = (failure: ReceiptFailure): ReceiptFailureRecord =>
  typeof failure === 'string' ? { message: failure } : (failure ?? {});

function shortText(failure: ReceiptFailure): string {
  const { message, printDiagnostic } = recordOf(failure);
  return `${message ?? ''} ${printDiagnostic?.message ?? ''}`;
}

/** An earlier request still holds the printer's connection. */
export function receiptPrinterRecovering(failure: ReceiptFailure): boolean {
  return RECOVERING.test(shortText(failure));
}

/** The printer was never reached, so nothing can have printed. */
export function receiptConnectionFailed(failure: ReceiptFailure): boolean {
  if (receiptPrinterRecovering(failure)) return false;
  const { message, phase, printDiagnostic } = recordOf(failure);
  const stage = printDiagnostic?.stage || phase;
  return stage ? CONNECTING_PHASES.includes(stage) : UNREACHABLE.test(message ?? '');
}

export function receiptPrinterInUse(failure: ReceiptFailure): boolean {
  const { name, sdkError, printDiagnostic } = recordOf(failure);
  const errorName = printDiagnostic?.sdkError?.name ?? sdkError?.name ?? name;
  return errorName === 'StarIO10InUseError' || IN_USE.test(shortText(failure));
}

export function receiptPrinterDeviceError(failure: ReceiptFailure): boolean {
  const { message, sdkError, printDiagnostic } = recordOf(failure);
  const texts = [message, sdkError?.message, printDiagnostic?.message, printDiagnostic?.sdkError?.message];
  return DEVICE_ERROR.test(texts.filter(Boolean).join(' '));
}

/** Whether a sale's receipt status tells of trouble at the printer. */
export function isReceiptPrinterFailure(text: string | null | undefined): boolean {
  return PRINTER_FAILURE.test(text ?? '');
}
