import { normalizePrintError } from '../queue/print-error';
import type { PrintAttemptResult, QueuedPrintJob } from '../queue/queue.types';
import { sendQueuedZpl } from './label-retry';
import { sendQueuedEscPos } from './receipt-retry';

/** The runner for the queue's `retryReady`. Never fails. */
export async function retryQueuedPrinterJob(job: QueuedPrintJob): Promise<PrintAttemptResult> {
  try {
    if (job.payloadKind === 'escpos') return await sendQueuedEscPos(job);
    if (job.payloadKind === 'zpl') return await sendQueuedZpl(job);
    return { success: false, message: 'Queued print payload is not supported on this screen.', code: 'UNSUPPORTED' };
  } catch (error) {
    return normalizePrintError(error, 'Queued print retry failed.');
  }
}
