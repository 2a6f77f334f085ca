/*
 * Delivers a job by the settings for a device without printer roles. A receipt or report is sent
 * once through the transport that ranks first; a kitchen ticket is sent to all that are set up,
 * and those that took it are marked as done by their place among the retry targets.
 */
import { uint8ToBase64 } from '@brivel/receipts';
import type { PrintAttemptResult } from '../queue/queue.types';
import { singleToTransportConfig, type SinglePrinterSettings } from '../settings/single-printer';
import { transportEscPosReceipt, transportEscPosToAllByteTargets } from '../transports/receipt-transport';
import { createReceiptPrintRetryTarget } from '../transports/retry-target';
import type { ByteTargetKind, ReceiptTransportConfig } from '../transports/transport.types';
import { listRetryTargets, sentMessage, type Delivery, type PreparedJob } from './delivery';
import { singlePrinterId } from './single-printer-id';

export interface JobBytes {
  readonly bytes: Uint8Array;
  /** The caller brought them. Otherwise they are the text's, from which a Star printer gets a document instead. */
  readonly areSupplied: boolean;
}

/**
 * Blanks out every printer in a config, so that a single one can be put back on top.
 */
const NO_PRINTER = { usb: null, bluetoothAddress: null, builtInProvider: null, tcpHost: null, iosAirPrint: false };

/** A kitchen ticket goes to every printer of the single-printer settings; anything else to the one that ranks first. */
export function singlePrinterDelivery(
  job: PreparedJob,
  settings: SinglePrinterSettings,
  { bytes, areSupplied }: JobBytes,
): Delivery {
  const { request, text, options } = job;
  const { usb, bluetoothAddress } = settings;
  const isKitchenTicket = request.type === 'kitchen_ticket';
  // `rawBytes` is set only for supplied bytes. Otherwise the transport gets the text and can
  // render it for the printer at hand.
  const config: ReceiptTransportConfig = {
    ...singleToTransportConfig(settings),
    printerName: request.printerName || (isKitchenTicket ? 'Kitchen Ticket' : 'Brivel Receipt'),
    diagnosticId: request.diagnosticId,
    rawBytes: areSupplied ? bytes : undefined,
  };
  const printerId = singlePrinterId(settings);
  const base64 = uint8ToBase64(bytes);

  async function sendToFirst(): Promise<PrintAttemptResult> {
    await transportEscPosReceipt(text, options, config);
    return { success: true, message: 'Sent to printer' };
  }

  if (!isKitchenTicket) {
    // A null target means that a retry isn't possible, and gives an empty list.
    const target = createReceiptPrintRetryTarget(config, options, base64, text);
    return { printerId, retryTargets: target ? [target] : [], run: sendToFirst };
  }

  // The order of the spreads matters: the job's config, then no printer at all, then the one to
  // retry. Without the middle step a retry for USB would still carry the TCP host. The bytes are
  // set here even if they were made from the text.
  const retryOnly = (printer: ReceiptTransportConfig) =>
    createReceiptPrintRetryTarget({ ...config, ...NO_PRINTER, ...printer, rawBytes: bytes }, options, base64, text);
  // The built-in printer has no place here, so its success adds no index.
  const { retryTargets, indexesOf } = listRetryTargets<ByteTargetKind>([
    ['usb', retryOnly({ usb })],
    ['bluetooth', retryOnly({ bluetoothAddress })],
    ['tcp', retryOnly({ tcpHost: config.tcpHost })],
  ]);

  async function sendToAll(): Promise<PrintAttemptResult> {
    const { attempted, succeeded, results } = await transportEscPosToAllByteTargets(text, options, config);
    // With nothing to try, this fails in the words that say what to set up.
    if (attempted === 0) return sendToFirst();

    const failed = results.filter(({ success }) => !success);
    // Throwing marks the whole ticket as failed, so no printer is reported as done.
    if (succeeded === 0) {
      const reasons = failed.map(({ kind, error }) => `${kind}: ${error || 'failed'}`).join('; ');
      throw new Error(`Kitchen ticket failed on all printers. ${reasons}`);
    }
    for (const { kind, error } of failed) {
      const context = { stage: 'legacy-fan-out', failedTransport: kind, partialSuccess: true };
      job.reportFailure(error || `${kind} printer failed.`, context);
    }
    const failedKinds = failed.map(({ kind }) => kind);
    // With USB and TCP set up the targets are [usb, tcp]. If USB fails and TCP prints, the
    // completed indexes are [1], and only USB is left for a retry.
    return {
      success: failed.length === 0,
      message: sentMessage('Kitchen ticket sent to', succeeded, failedKinds),
      completedRetryTargetIndexes: indexesOf(results.filter(({ success }) => success).map(({ kind }) => kind)),
    };
  }

  return { printerId, retryTargets, run: sendToAll };
}
