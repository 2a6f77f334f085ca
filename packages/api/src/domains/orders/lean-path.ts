import { whenNotFound } from '../support';

type PolledRead = 'cdsRoute' | 'kdsFeed';

// These reads are polled, so asking an older service for the summary every time would double them.
// What the service offers doesn't depend on who is signed in: the memory lasts as long as the process.
const withoutSummary = new Set<PolledRead>();

export function readLean(
  read: PolledRead,
  summary: () => Promise<unknown>,
  full: () => Promise<unknown>,
): Promise<unknown> {
  if (withoutSummary.has(read)) return full();
  return whenNotFound(summary(), () => {
    withoutSummary.add(read);
    return full();
  });
}

export function resetOrdersLeanPathProbesForTests(): void {
  withoutSummary.clear();
}
