import { finishAll, isProductionOfflineRuntime } from '@brivel/core';
import { mobileFailureReportQueue } from './failure-report-queue';
import { mobileKovraRuntimeQueue } from './kovra-queue';

/**
 * What was filed before a store was chosen would be sent by the next business, under its own token. The end of a demo
 * leaves it to the real one.
 */
export async function dropOwnerlessReports(): Promise<void> {
  if (!isProductionOfflineRuntime()) return;
  await finishAll([mobileFailureReportQueue.dropOwnerless(), mobileKovraRuntimeQueue.dropOwnerless()]);
}
