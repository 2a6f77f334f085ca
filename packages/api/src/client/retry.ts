import { pause } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { isAnalyticsPath } from './analytics-queue';
import { abortReason, whenAborted } from './cancellation';
import type { ParsedResponse } from './client.types';
import { type Exchange, SESSION_EXPIRED_MESSAGE } from './exchange';
import { type ApiHttpError, createHttpError } from './http-error';
import { parseResponse } from './parse-response';
import type { RetryPolicy } from './retry-policy';

const DUPLICATE_RETRIES = 5;
// Saving a large ticket can keep the service busy for long, and giving up would leave the sale in doubt.
const DUPLICATE_RETRIES_FOR_RUNNING_ORDER = 20;
const STILL_WORKING_PHRASES = ['being processed', 'in progress', 'already processing', 'currently processing'];

const MAX_ANALYTICS_WAITS = 2;
const MAX_ANALYTICS_WAIT_SECONDS = 30;

/** The service is still working on an earlier send with the same idempotency key. */
export function isDuplicateRequestInProgress(error: ApiHttpError): boolean {
  const text = `${error.message} ${error.responseBody}`.toLowerCase();
  return text.includes('duplicate request') && STILL_WORKING_PHRASES.some((phrase) => text.includes(phrase));
}

function duplicateRequestDelayMs(retriesSoFar: number, baseBackoffMs: number): number {
  const step = Math.max(1, Math.min(baseBackoffMs, 400));
  return Math.min(2000, step * (retriesSoFar + 1));
}

/** Unlike a backoff it ends with the signal: it is long, and the read holds a place in the analytics queue. */
function waitForAnalyticsRetry(seconds: number, signal: AbortSignal | undefined): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      stopListening?.();
      resolve();
    }, seconds * 1000);
    const stopListening =
      signal &&
      whenAborted(signal, () => {
        clearTimeout(timer);
        reject(abortReason(signal));
      });
  });
}

/** Four budgets that don't draw on each other. Each operation waits for the next send, or throws the failure. */
function retryBudgets(exchange: Exchange, policy: RetryPolicy) {
  const { method, path, options, idempotencyKey } = exchange;
  const used = { network: 0, server: 0, duplicate: 0, analytics: 0 };

  function spend(kind: keyof typeof used, budget: number, failure: unknown): number {
    if (used[kind] >= budget) throw failure;
    used[kind] += 1;
    return used[kind] - 1;
  }
  const allowed = (budget: number) => (options.disableRetries ? 0 : budget);
  async function waitToRetry(milliseconds: number, failure: unknown): Promise<void> {
    await pause(milliseconds);
    exchange.assertSameOwner();
    if (options.mayRetry && !(await options.mayRetry().catch(() => false))) throw failure;
  }
  const backOff = (retriesSoFar: number, failure: unknown) =>
    waitToRetry(policy.baseBackoffMs * 2 ** retriesSoFar, failure);

  return {
    afterFailedSend(failure: unknown): Promise<void> {
      const hasTimeChosen = method === 'GET' || options.answerWithinMs !== undefined;
      // Staff have waited for as long as was meant for them.
      const isTimeUp = options.signal?.aborted || asRecord(failure).name === 'TimeoutError';
      if (hasTimeChosen && isTimeUp) throw failure;
      return backOff(spend('network', allowed(policy.maxNetworkRetries), failure), failure);
    },

    afterRefusal(error: ApiHttpError): Promise<void> {
      if (!idempotencyKey || !isDuplicateRequestInProgress(error)) throw error;
      const savesOrder = options.mutationName === 'saveRunningOrder';
      const budget = allowed(savesOrder ? DUPLICATE_RETRIES_FOR_RUNNING_ORDER : DUPLICATE_RETRIES);
      return waitToRetry(duplicateRequestDelayMs(spend('duplicate', budget, error), policy.baseBackoffMs), error);
    },

    afterServerError(error: ApiHttpError): Promise<void> {
      const analyticsBusy = method === 'GET' && error.status === 503 && isAnalyticsPath(path);
      const seconds = analyticsBusy ? error.retryAfterSeconds : undefined;
      if (seconds === undefined) return backOff(spend('server', allowed(policy.maxServerRetries), error), error);

      if (seconds > MAX_ANALYTICS_WAIT_SECONDS) throw error;
      spend('analytics', MAX_ANALYTICS_WAITS, error);
      return waitForAnalyticsRetry(Math.max(1, seconds), options.signal);
    },
  };
}

/**
 * Nothing may be awaited before the first send: sign-out posts its logout and clears the session in the same step,
 * and the owner check would then stop the logout from leaving. A read that a newer one has overtaken is not sent again
 * but waits for that one, or a bad line would gather them.
 */
export async function executeWithRetry(
  exchange: Exchange,
  policy: RetryPolicy,
  newerRead?: () => Promise<ParsedResponse> | undefined,
): Promise<ParsedResponse> {
  const { method, path, options } = exchange;
  const retry = retryBudgets(exchange, policy);

  for (let sends = 0; ; sends++) {
    exchange.assertSameOwner();
    const newer = sends > 0 ? newerRead?.() : undefined;
    if (newer) return newer;
    if (method === 'GET' && options.signal?.aborted) throw abortReason(options.signal);

    let response: Response;
    try {
      response = await exchange.send();
    } catch (failure) {
      exchange.assertSameOwner();
      await retry.afterFailedSend(failure);
      continue;
    }

    if (response.status === 401) {
      exchange.reportUnauthorized();
      throw await createHttpError(method, path, response, SESSION_EXPIRED_MESSAGE);
    }
    exchange.assertSameOwner();

    if (response.status < 400) {
      const parsed = await parseResponse(method, response, options);
      exchange.assertSameOwner();
      return parsed;
    }

    const error = await createHttpError(method, path, response);
    // "Not implemented": asking again changes nothing. A demo says so of all that it leaves out.
    if (response.status === 501) throw error;
    await (response.status < 500 ? retry.afterRefusal(error) : retry.afterServerError(error));
  }
}
