/*
 * Takes a print request from the app to paper through the print queue. `print` settles the text
 * and notes who is signed in; `dispatch` then looks up the printers, has a delivery made for them,
 * and hands the queue both the stored payload and the function that does the sending. Failures
 * come back as a result with a message, and are reported only while the same register scope is
 * still signed in.
 */
import { reportMobilePrinterFailure, type PrinterFailureInput } from '@brivel/api';
import { currentRegisterScope, isLocalDemoActive } from '@brivel/core';
import { errorText } from '@brivel/core/values';
import { buildEscPosFromPlainText, uint8ToBase64 } from '@brivel/receipts';
import { createPrintIdempotencyKey, REPEAT_PRINT_AFTER_MS } from '../queue/job-keys';
import { QUEUE_MESSAGES } from '../queue/messages';
import { mobilePrintQueue, type PrintQueue } from '../queue/print-queue';
import type { NativePrinterTarget } from '../settings/printer.types';
import { printersForJob } from '../settings/printers-for-job';
import { logPrint } from '../transports/diagnostics';
import { decodePrintBase64 } from '../transports/print-base64';
import { pulseCashDrawer } from './cash-drawer';
import type { PreparedJob } from './delivery';
import { formatReceiptText } from './fallback-receipt';
import { listPrinters } from './printer-list';
import { reportedTargets } from './reported-targets';
import { roledDelivery } from './roled-delivery';
import type { ListedPrinter, PrintJobRequest, PrintResult } from './service.types';
import { singlePrinterDelivery } from './single-printer-delivery';

export interface PrintService {
  readonly print: (request: PrintJobRequest) => Promise<PrintResult>;
  /** The printer's name plays no part. Without a target the device's settings decide. */
  readonly openCashDrawer: (printerName?: string, target?: NativePrinterTarget | null) => Promise<PrintResult>;
  readonly listPrinters: () => Promise<ListedPrinter[]>;
}

/**
 * Passed in so that tests can run with a queue of their own and collect the reports.
 */
interface PrintServiceParts {
  readonly queue: PrintQueue;
  readonly reportFailure: (failure: PrinterFailureInput) => void;
}

/** Room for the cook to tear the ticket off and clip it to the rail. */
const KITCHEN_FEED_LINES = 8;

/**
 * Blank text counts as missing. An empty answer makes `print` refuse the request, even one that
 * brings printer-ready bytes.
 */
function textToPrint({ plainText, content }: PrintJobRequest): string {
  if (plainText?.trim()) return plainText;
  return content ? formatReceiptText(content) : '';
}

export function createPrintService({ queue, reportFailure }: PrintServiceParts): PrintService {
  // The order id comes from `content` alone, so a request with just plain text is reported with
  // null.
  function report(request: PrintJobRequest, message: string, context: object, targets: readonly object[]): void {
    const { type: jobType, diagnosticId, content } = request;
    reportFailure({ orderId: content?.orderId ?? null, message, jobType, diagnosticId, targets, context });
  }

  // Throws when supplied bytes can't be decoded, for instance; `print` turns that into a failed
  // result.
  async function dispatch(request: PrintJobRequest, text: string, isSameOwner: () => boolean): Promise<PrintResult> {
    const { type, printerName, diagnosticId, targets: named } = request;
    const { roled, single } = await printersForJob(type, named);
    // They may be the printers of whoever has signed in meanwhile.
    if (!isSameOwner()) return { success: false, message: QUEUE_MESSAGES.ownerChanged };

    const feedLines = type === 'kitchen_ticket' ? KITCHEN_FEED_LINES : undefined;
    const options = { openDrawer: false, feedLines, protocol: single.rawProtocol };
    // These bytes follow the single printer's protocol. For printers with roles they serve only as
    // the queue's payload, because `roledDelivery` prepares bytes for each printer itself.
    const supplied = request.protocolBase64Escpos?.[single.rawProtocol];
    const bytes = supplied ? decodePrintBase64(supplied) : buildEscPosFromPlainText(text, options);
    const job: PreparedJob = {
      request,
      text,
      options,
      // The owner is checked at the moment of the failure, which may come long after the job was
      // started.
      reportFailure(message, context) {
        if (isSameOwner()) report(request, message, context, reportedTargets(named, single));
      },
    };
    logPrint('info', diagnosticId, 'queue-dispatch', {
      type,
      textLength: text.length,
      targetCount: named?.length ?? 0,
      targets: named?.map(({ label, transport }) => ({ label, transport: transport.kind })) ?? [],
    });

    const { printerId, retryTargets, run } = roled
      ? roledDelivery(job, roled)
      : singlePrinterDelivery(job, single, { bytes, areSupplied: Boolean(supplied) });

    // The key is made of what was asked for, not of the printers found for it. Leaving `copies`
    // out equals asking for 1, so both give the same key.
    const { success, message, queuedJobId } = await queue.enqueueAndRun(
      {
        idempotencyKey: createPrintIdempotencyKey([type, printerName, text, request.copies ?? 1, diagnosticId]),
        printerId,
        printerName,
        payloadKind: 'escpos',
        payload: { kind: 'escpos', base64: uint8ToBase64(bytes), plainText: text, retryTargets },
        // A ticket or a report may be wanted again word for word; a receipt belongs to one sale.
        repeatAfterMs: type === 'receipt' ? undefined : REPEAT_PRINT_AFTER_MS,
      },
      run,
    );
    logPrint('info', diagnosticId, 'queue-result', { success, message, queuedJobId });
    // After a partial failure this comes on top of the reports that the delivery made for single
    // printers.
    if (!success) job.reportFailure(message || 'Printer did not accept the print job.', { stage: 'queue-result' });
    return { success, message };
  }

  return {
    async print(request) {
      if (isLocalDemoActive()) return { success: true, message: 'Simulated demo print.' };
      const text = textToPrint(request);
      if (!text) return { success: false, message: 'No print content' };
      // Taken before the first await; any later and a change of sign-in during the printer lookup
      // could go unnoticed.
      const scope = currentRegisterScope();
      // A report goes to the business that is signed in by then.
      const isSameOwner = () => currentRegisterScope() === scope;
      try {
        // The `await` is needed: returning the bare promise would let a rejection get past the
        // catch.
        return await dispatch(request, text, isSameOwner);
      } catch (error) {
        const message = errorText(error);
        logPrint('warn', request.diagnosticId, 'queue-error', { type: request.type, error: message });
        // The failure may have come before any printer was found, so no targets are named.
        if (isSameOwner()) report(request, message, { stage: 'queue-exception' }, []);
        return { success: false, message };
      }
    },
    openCashDrawer: (_printerName, target) => pulseCashDrawer(target),
    listPrinters,
  };
}

/**
 * The instance for the app, on the shared mobile queue and with failures reported through the API.
 */
export const printService = createPrintService({ queue: mobilePrintQueue, reportFailure: reportMobilePrinterFailure });
