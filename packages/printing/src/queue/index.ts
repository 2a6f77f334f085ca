export { createPrintIdempotencyKey, createPrintJobId, REPEAT_PRINT_AFTER_MS } from './job-keys';
export { normalizePrintError, type PrintFailure } from './print-error';
export { mobilePrintQueue, type PrintQueue } from './print-queue';
export type * from './queue.types';
export {
  createWebShellPrintQueueScope,
  getWebShellPrintQueueScope,
  subscribeWebShellPrintQueueScope,
  type WebShellPrintQueueScope,
  type WebShellPrintSessionInput,
} from './web-shell-scope';
export { summarizePrintQueue, type PrintQueueSummary } from './queue-summary';
