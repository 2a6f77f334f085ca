// What the two ways of printing a customer's receipt, from the order and from a hosted document, have in common.
import { withoutAbsent } from '@brivel/core/values';
import { createPrintIdempotencyKey } from '../queue/job-keys';
import type { CustomerReceiptPrintResult, ReceiptPrintRunResult, ReceiptQueueEntry } from './run.types';

/** An order has one automatic receipt, and one more for each `reprint`. */
export function customerReceiptQueueEntry(orderId: number, reprint?: string | number): ReceiptQueueEntry {
  return withoutAbsent({
    idempotencyKey: createPrintIdempotencyKey(['customer-receipt', orderId, reprint ?? 'auto']),
    orderId: orderId > 0 ? orderId : undefined,
    localOrderId: orderId < 0 ? orderId : undefined,
  });
}

export function customerReceiptResult(result: ReceiptPrintRunResult): CustomerReceiptPrintResult {
  const { success, message, failureReportQueued, failureReportId } = result;
  const { error, phase: stage, attemptId: diagnosticId } = result.printLog;
  if (!error) return { success, message };
  const { name: errorName, ...described } = error;
  const printDiagnostic = { stage, errorName, ...described, diagnosticId };
  return { success, message, failureReportQueued, failureReportId, printDiagnostic };
}
