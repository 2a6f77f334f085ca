import { finishAll } from '@brivel/core';
import { mobileFailureReportQueue } from './failure-report-queue';
import { mobileKovraRuntimeQueue } from './kovra-queue';

/** What was filed before a store was chosen would be sent by the next business, under its own token. */
export function dropOwnerlessReports(): Promise<void> {
  return finishAll([mobileFailureReportQueue.dropOwnerless(), mobileKovraRuntimeQueue.dropOwnerless()]);
}
