import { flushMobileFailureReportQueue, flushMobileKovraRuntimeQueue } from '@brivel/api';
import { isAppInForeground, subscribeToForeground } from '@brivel/core';
import type { Stop } from '@brivel/device';

const FLUSH_PERIOD_MS = 60_000;

// What can't be sent stays in its queue for the next time.
const flushFailureReports = (): void => void Promise.allSettled([flushMobileFailureReportQueue()]);
const flushBoth = (): void =>
  void Promise.allSettled([flushMobileKovraRuntimeQueue(), flushMobileFailureReportQueue()]);

export function startReportFlushing(): Stop {
  flushBoth();
  const stopWatching = subscribeToForeground(flushBoth);
  const timer = setInterval(() => {
    if (isAppInForeground()) flushFailureReports();
  }, FLUSH_PERIOD_MS);
  return () => {
    stopWatching();
    clearInterval(timer);
  };
}
