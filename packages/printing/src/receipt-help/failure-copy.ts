import { CANNABIS_RETAIL_LICENSE_REQUIRED_MESSAGE as LICENSE_REQUIRED } from '@brivel/receipts';
import {
  receiptConnectionFailed,
  receiptPrinterDeviceError,
  receiptPrinterInUse,
  receiptPrinterRecovering,
} from './failure-kinds';

export interface ReceiptFailureCopy {
  readonly title: string;
  readonly message: string;
  /** What it is about when the printer itself is not to blame. */
  readonly about?: 'setup' | 'order' | 'drawer' | 'storage';
}

export const RECEIPT_DEVICE_ERROR_COPY: ReceiptFailureCopy = {
  title: 'Receipt printer needs attention',
  message:
    'The printer reported a device error. Brivel could not determine the exact cause. Check that paper is loaded, the cover is fully closed, and there is no paper jam. Check the printer’s error light. If the error remains, restart the printer. Check whether a receipt already printed before retrying. If it still fails, contact support with the order number and printer error-light pattern.',
};

const at = (host: string | null | undefined) => (host ? ` at ${host}` : '');

export function receiptFailureCopy(
  connectionFailed: boolean,
  host?: string | null,
  recovering = false,
  inUse = false,
  deviceError = false,
): ReceiptFailureCopy {
  if (deviceError) return RECEIPT_DEVICE_ERROR_COPY;
  if (recovering) {
    return {
      title: 'Printer connection is still recovering',
      message:
        'Brivel is waiting for an earlier printer request to finish. Wait a moment, then retry this receipt. If this continues, fully close and reopen Brivel.',
    };
  }
  if (inUse) {
    return {
      title: 'Receipt printer is busy',
      message:
        'Star reports that the printer is in use. Wait a moment, then retry. If other devices use it, temporarily close Brivel on those devices. Check whether a receipt printed before retrying.',
    };
  }
  if (connectionFailed) {
    return {
      title: 'Couldn’t connect to your receipt printer',
      message: `Brivel couldn’t reach the printer${at(host)}, so this receipt wasn’t sent.`,
    };
  }
  return {
    title: 'Receipt couldn’t print',
    message: 'Brivel couldn’t confirm printing. Check whether a receipt came out before retrying.',
  };
}

// Written by the print run and the customer receipt: change the one with the other.
const NOT_SET_UP = /No usable receipt printer transport is configured/;
const ONLY_DRAWER_FAILED = /Receipt printed\. Cash drawer command failed: (.+)/s;
const NOT_PREPARED = /Receipt failed at (?!runConfiguredReceiptPrint|markReceiptPrintedSuccess)\S+: (.+)/s;

// SQLite's own words.
const DISK_FULL = /database or disk is full/i;

/** For a failure at which no printer was asked, or that one didn't cause. */
function copyWithoutPrinter(failure: string): ReceiptFailureCopy | null {
  if (NOT_SET_UP.test(failure)) {
    return {
      title: 'No receipt printer is set up',
      message:
        'Nothing was sent. In Settings → Printers, enter the receipt printer’s IP address, or select a USB or Bluetooth printer.',
      about: 'setup',
    };
  }
  const shutDrawer = ONLY_DRAWER_FAILED.exec(failure)?.[1];
  if (shutDrawer) {
    return { title: 'Cash drawer didn’t open', message: `The receipt has printed. ${shutDrawer}`, about: 'drawer' };
  }
  if (DISK_FULL.test(failure)) {
    return {
      title: 'Receipt couldn’t print',
      message: 'This device’s storage is full. Check whether a receipt came out before retrying.',
      about: 'storage',
    };
  }
  const reason = failure.includes(LICENSE_REQUIRED) ? LICENSE_REQUIRED : NOT_PREPARED.exec(failure)?.[1];
  return reason
    ? {
        title: 'Receipt couldn’t print',
        message: `${reason.replace(/\.?\s*$/, '.')} Nothing was sent to the printer.`,
        about: 'order',
      }
    : null;
}

/** What went wrong, in words for the person at the register. `host` is the network printer's, if there is one. */
export function explainReceiptFailure(failure: string, host?: string | null): ReceiptFailureCopy {
  return (
    copyWithoutPrinter(failure) ??
    receiptFailureCopy(
      receiptConnectionFailed(failure),
      host,
      receiptPrinterRecovering(failure),
      receiptPrinterInUse(failure),
      receiptPrinterDeviceError(failure),
    )
  );
}

/** What to do about a failure that is known; null for any other. A text that is such advice already stays as it is. */
export function receiptPrinterRecoveryMessage(failure: string): string | null {
  if (receiptPrinterDeviceError(failure)) {
    const { title, message } = RECEIPT_DEVICE_ERROR_COPY;
    return `${title}. ${message} If payment completed, do not charge the customer again.`;
  }
  if (failure.startsWith('Receipt printer is busy.')) return failure;
  if (/StarIO10InUseError|device is in use\b/i.test(failure)) {
    return 'Receipt printer is busy. Wait a moment, then retry the receipt. If other devices use this printer, temporarily close Brivel on those devices. Check whether a receipt printed before retrying; if payment completed, do not charge the customer again.';
  }
  if (failure.startsWith('Brivel couldn’t reach the receipt printer')) return failure;
  if (!/Not opened|StarIO10 could not open|Reconnect your receipt printer/i.test(failure)) return null;
  if (!failure.includes('StarIO10 could not open')) {
    return 'Reconnect your receipt printer, then retry the receipt. For a completed payment, reprint from the completed order; do not charge the customer again.';
  }
  const host = /StarIO10 could not open ([\w.-]+)/.exec(failure)?.[1];
  return `Brivel couldn’t reach the receipt printer${at(host)}, so this receipt wasn’t sent. Reconnect your receipt printer, then retry. If payment completed, do not charge the customer again.`;
}
