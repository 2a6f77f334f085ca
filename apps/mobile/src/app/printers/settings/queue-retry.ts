import { tell } from '@brivel/core';
import { mobilePrintQueue, type PrintRetrySummary, reportPrintQueue, retryQueuedPrinterJob } from '@brivel/printing';
import { NOT_SAVED, type PrintersStore, tellFailure, whileBusy } from './printers-state';

export async function readQueue(store: PrintersStore): Promise<void> {
  store.setState({ queue: await reportPrintQueue() });
}

function titleOf({ processed, failed, blocked }: PrintRetrySummary): string {
  if (blocked > 0) return 'Check these print jobs';
  return processed > 0 || failed > 0 ? 'Retry complete' : 'No additional print sent';
}

function messageOf({ processed, failed, message }: PrintRetrySummary): string {
  return message || `${processed} ${processed === 1 ? 'job' : 'jobs'} sent, ${failed} failed.`;
}

export function settleReviewedJobs(store: PrintersStore): Promise<void> {
  return whileBusy(store, 'retrying', tellFailure(NOT_SAVED), async () => {
    await mobilePrintQueue.settleReviewed();
    await readQueue(store);
  });
}

export function retryQueue(store: PrintersStore): Promise<void> {
  return whileBusy(store, 'retrying', tellFailure('Retry failed'), async () => {
    const result = await mobilePrintQueue.retryReady(retryQueuedPrinterJob);
    await readQueue(store);
    void tell(titleOf(result), messageOf(result));
  });
}
