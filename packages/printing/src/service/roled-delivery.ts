/*
 * Makes one delivery out of several printers with roles. Everything is prepared up front, and the
 * queue later calls `run`, which sends to the printers one by one and tells which retry targets
 * are done, so that a retry leaves those out.
 */
import { errorText } from '@brivel/core/values';
import { buildEscPosFromPlainText, uint8ToBase64 } from '@brivel/receipts';
import { entryToTransportConfig } from '../settings/printer-entries';
import type { PrinterEntry } from '../settings/printer.types';
import { decodePrintBase64 } from '../transports/print-base64';
import { transportEscPosReceipt } from '../transports/receipt-transport';
import { createReceiptPrintRetryTarget } from '../transports/retry-target';
import { listRetryTargets, sentMessage, type Delivery, type PreparedJob } from './delivery';

const JOB_NAMES = { receipt: 'Receipt', kitchen_ticket: 'Kitchen ticket', report: 'Report' } as const;

/**
 * Bytes for the printer's id win over those for its protocol, and the text is the last resort. An
 * empty string counts as not supplied.
 */
function prepareFor(entry: PrinterEntry, { request, text, options: jobOptions }: PreparedJob) {
  const protocol = entry.rawProtocol ?? 'escpos';
  const options = { ...jobOptions, protocol };
  const supplied = request.targetBase64Escpos?.[entry.id] || request.protocolBase64Escpos?.[protocol];
  const rawBytes = supplied ? decodePrintBase64(supplied) : undefined;
  const config = {
    ...entryToTransportConfig(entry, request.printerName),
    diagnosticId: request.diagnosticId,
    rawBytes,
  };
  // A retry target holds bytes even if the first attempt prints from text.
  const base64 = uint8ToBase64(rawBytes ?? buildEscPosFromPlainText(text, options));
  return { entry, options, config, retryTarget: createReceiptPrintRetryTarget(config, options, base64, text) };
}

/** To each of these printers in turn, in its own protocol. One that fails doesn't keep the job from the others. */
export function roledDelivery(job: PreparedJob, entries: readonly PrinterEntry[]): Delivery {
  // Runs before anything is sent, so bytes that can't be decoded for one printer stop the job for
  // all of them.
  const printers = entries.map((entry) => prepareFor(entry, job));
  // Built from the same `printers` objects that `run` collects, because `indexesOf` compares by
  // identity.
  const { retryTargets, indexesOf } = listRetryTargets(printers.map((each) => [each, each.retryTarget] as const));

  async function run() {
    const printed: typeof printers = [];
    const failed: (PrinterEntry & { error: string })[] = [];
    for (const printer of printers) {
      try {
        await transportEscPosReceipt(job.text, printer.options, printer.config);
        printed.push(printer);
      } catch (error) {
        failed.push({ ...printer.entry, error: errorText(error) });
      }
    }

    // With no paper out the whole job counts as failed, and the thrown error carries the reason of
    // each printer.
    if (printed.length === 0) {
      const reasons = failed.map(({ label, error }) => `${label}: ${error || 'failed'}`).join('; ');
      throw new Error(`${JOB_NAMES[job.request.type]} failed on all selected printers. ${reasons}`);
    }
    // Waits until all printers were tried: only here is it certain that one printed, which
    // `partialSuccess` claims.
    for (const { label, error, transport } of failed) {
      job.reportFailure(error || `${label} failed.`, {
        stage: 'roled-target',
        failedTarget: label,
        failedTransport: transport.kind,
        partialSuccess: true,
      });
    }
    const failedLabels = failed.map(({ label }) => label);
    // With Air, Front and Bar, where Air has no retry target, the targets are [Front, Bar]. If
    // only Front prints, the completed indexes are [0] and Bar stays for a retry.
    return {
      success: failed.length === 0,
      message: sentMessage('Sent to', printed.length, failedLabels),
      completedRetryTargetIndexes: indexesOf(printed),
    };
  }

  // Sorted, so the same printers give the same id in whatever order they are listed. `map` has
  // made a new array, so `entries` keeps its order.
  const ids = entries.map(({ id }) => id).sort();
  return { printerId: `targets:${ids.join('|')}`, retryTargets, run };
}
