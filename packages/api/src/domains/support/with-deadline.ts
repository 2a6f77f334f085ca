import {
  type ApiRequestOptions,
  assertRequestActive,
  requestDeadline,
  type TimingCallback,
  waitAtMost,
  waitForRequest,
} from '../../client';

/** What the caller of an operation with a deadline may pass. */
export interface LookupOptions {
  readonly signal?: AbortSignal;
  readonly onTiming?: TimingCallback;
}

/**
 * Runs `work`, fallbacks included, under one deadline. `timed()` gives the options of each request in it
 * (fresh, never retried, cut off by the deadline) and throws once the time is up, so nothing is sent late.
 */
export async function withDeadline<Reply>(
  milliseconds: number,
  caller: LookupOptions | undefined,
  work: (timed: () => ApiRequestOptions) => Promise<Reply>,
): Promise<Reply> {
  const { signal, dispose } = requestDeadline(milliseconds, caller?.signal);
  // Cancelled, not timed out: a lookup gives up long before the connection counts as lost.
  const requests = new AbortController();
  const timed = (): ApiRequestOptions => {
    assertRequestActive(signal);
    return {
      skipCache: true,
      disableRetries: true,
      enforceAbort: true,
      signal: requests.signal,
      onTiming: caller?.onTiming,
    };
  };
  try {
    // Started in a step of its own, so that a caller who cancels straight away sends nothing.
    const started = Promise.resolve().then(() => work(timed));
    return await waitForRequest(started, signal);
  } finally {
    requests.abort();
    dispose();
  }
}

/**
 * For what a register can do without. The request is cancelled then: had it timed out, it would count towards a lost
 * connection, and a slow help service would lock the register.
 */
export async function askAtMost<Reply>(
  milliseconds: number,
  ask: (signal: AbortSignal) => Promise<Reply>,
): Promise<Reply> {
  const controller = new AbortController();
  return waitAtMost(milliseconds, ask(controller.signal)).finally(() => controller.abort());
}
