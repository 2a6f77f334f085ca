import { flushMobileFailureReportQueue, flushMobileKovraRuntimeQueue } from '@brivel/api';
import { device, type Stop } from '@brivel/device';

const FLUSH_PERIOD_MS = 60_000;

// What can't be sent stays in its queue for the next time.
const flushFailureReports = (): void => void Promise.allSettled([flushMobileFailureReportQueue()]);
const flushBoth = (): void =>
  void Promise.allSettled([flushMobileKovraRuntimeQueue(), flushMobileFailureReportQueue()]);

export function startReportFlushing(): Stop {
  flushBoth();
  const stopWatching = device.appState.subscribe((status) => {
    if (status === 'active') flushBoth();
  });
  const timer = setInterval(() => {
    if (device.appState.current() === 'active') flushFailureReports();
  }, FLUSH_PERIOD_MS);
  return () => {
    stopWatching();
    clearInterval(timer);
  };
}
