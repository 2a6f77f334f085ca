import { currentRegisterScope, sha256OfBytes } from '@brivel/core';
import type { StoredPrinter } from '../labels/label.types';
import { createPrintIdempotencyKey, REPEAT_PRINT_AFTER_MS } from '../queue/job-keys';
import { QUEUE_MESSAGES } from '../queue/messages';
import type { PrintQueue } from '../queue/print-queue';
import type { PrintTemplateProvenance } from '../templates/template.types';
import { failedWith, PRINTED, refused, type LabelPrintResult } from './label-result';
import { storedPrinterId } from './printer-address';
import { transportZpl, zplToUtf8Bytes } from './zpl-transport';

/** A label that has passed every check and waits to be queued. */
export interface ZplDelivery {
  readonly zpl: string;
  readonly printer: StoredPrinter;
  readonly provenance?: PrintTemplateProvenance;
}

export const NO_LABEL_PRINTER = 'No connected Zebra or GoDEX label printer in Settings.';

async function queueZplPrint(
  queue: PrintQueue,
  delivery: ZplDelivery,
  apartBy: string | number,
): Promise<LabelPrintResult> {
  const { zpl, printer, provenance } = delivery;
  const printerId = storedPrinterId(printer);
  // The queue keeps a printed job's key. Some ninety labels whole would push out the record of printed receipts.
  const content = sha256OfBytes(zplToUtf8Bytes(zpl));
  const { success, message } = await queue.enqueueAndRun(
    {
      idempotencyKey: createPrintIdempotencyKey(['label', printerId, content, apartBy || null]),
      repeatAfterMs: REPEAT_PRINT_AFTER_MS,
      printerId,
      printerName: printer.deviceName ?? undefined,
      payloadKind: 'zpl',
      payload: { kind: 'zpl', zpl, template: provenance },
    },
    async () => {
      const { ok, error } = await transportZpl(zpl, printer);
      return { success: ok, message: ok ? 'Label sent to printer.' : error || 'Label print failed.' };
    },
  );
  return success ? PRINTED : refused(message);
}

/**
 * Queues what `preparation` yields; a result in its place ends the print. Whatever fails on the way is a result too.
 * Only a failure of the queue itself (its storage, or a change of its owner) is thrown.
 * Two lines of a ticket may give equal labels, and so may two requests of the hosted page. `apartBy`, the place in the run
 * or the request's id, keeps the second from passing for a double tap.
 */
export async function deliverLabel(
  queue: PrintQueue,
  preparation: Promise<ZplDelivery | LabelPrintResult>,
  apartBy: string | number = 0,
) {
  const scope = currentRegisterScope();
  const prepared = await preparation.catch(failedWith);
  if ('ok' in prepared) return prepared;
  // Its printer may be that of whoever has signed in meanwhile.
  if (currentRegisterScope() !== scope) throw new Error(QUEUE_MESSAGES.ownerChanged);
  return queueZplPrint(queue, prepared, apartBy);
}
