import { withoutAbsent } from '@brivel/core/values';
import { type ApiClient, type ApiRequestOptions, type ParsedResponse, WAIT_MS } from '../../client';

/** A record that the caller builds and the domain sends unchanged. */
export type RequestBody = object;

/** Sends nothing, which the service tells apart from `{}` and from null. */
export const NO_BODY = undefined;
export const NO_CACHE = { skipCache: true } as const;
/**
 * As `NO_CACHE`, for what the register asks whenever the connection returns: on a bad line that is often, and every
 * question would be there many times.
 */
export const ASKED_OFTEN = { skipCache: true, joinsRunning: true } as const;
export const NO_KEY = { skipIdempotencyKey: true } as const;
export const NO_RETRIES = { disableRetries: true } as const;
/** For what the service takes long to put together. */
export const LONG_WORK = { answerWithinMs: WAIT_MS.work } as const;

/** The options of a named write. Without a key of the caller's, the client makes one. */
export function mutation(mutationName: string, idempotencyKey?: string | null): ApiRequestOptions {
  return { mutationName, idempotencyKey };
}

/** For a write that staff stand and wait for. Then they need a way on, and it isn't repeated behind their backs. */
export const STAFF_WAITS = { answerWithinMs: WAIT_MS.staff } as const;

export function staffMutation(mutationName: string, idempotencyKey?: string | null): ApiRequestOptions {
  return { ...mutation(mutationName, idempotencyKey), ...STAFF_WAITS };
}

type Read = <Reply = unknown>(path: string, options?: ApiRequestOptions) => Promise<NoInfer<Reply>>;
type Write = <Reply = unknown>(path: string, body?: unknown, options?: ApiRequestOptions) => Promise<NoInfer<Reply>>;

/** The client's verbs with a domain's default options under each call's own. */
export interface ServiceCalls {
  readonly get: Read;
  readonly post: Write;
  readonly put: Write;
  readonly patch: Write;
  readonly delete: Read;
  getWithHeaders(path: string, options?: ApiRequestOptions): Promise<ParsedResponse>;
  getBlob(path: string, options?: ApiRequestOptions): Promise<Uint8Array>;
  /**
   * For an operation of several requests, taken at its start. Once someone else is signed in these calls throw and send
   * nothing, so that going on after an ignored failure never writes into the next business.
   */
  forThisSignIn(): ServiceCalls;
}

/**
 * Replies are handed on unchanged, so a reply type states what the service promises and nothing checks it.
 * This is the one place where that promise is taken on trust.
 */
function promised<Reply>(reply: Promise<unknown>): Promise<Reply> {
  return reply as Promise<Reply>;
}

export function serviceCalls(client: ApiClient, defaults: ApiRequestOptions): ServiceCalls {
  function calls(guard?: () => void): ServiceCalls {
    function over(options?: ApiRequestOptions): ApiRequestOptions {
      guard?.();
      return { ...defaults, ...withoutAbsent(options ?? {}) };
    }
    return {
      get: (path, options) => promised(client.get(path, over(options))),
      post: (path, body, options) => promised(client.post(path, body, over(options))),
      put: (path, body, options) => promised(client.put(path, body, over(options))),
      patch: (path, body, options) => promised(client.patch(path, body, over(options))),
      delete: (path, options) => promised(client.delete(path, over(options))),
      getWithHeaders: (path, options) => client.getWithHeaders(path, over(options)),
      getBlob: (path, options) => client.getBlob(path, over(options)),
      forThisSignIn: () => calls(guard ?? client.guardSignIn()),
    };
  }
  return calls();
}

type Operation = (...args: never[]) => Promise<unknown>;

/**
 * A domain's table of operations. Building a path can throw; here that becomes a rejection, so that an operation
 * has one way to fail. The request still leaves in the caller's own step.
 */
export function operations<Rows extends Record<string, Operation>>(rows: Rows): Rows {
  const guarded = Object.entries(rows).map(([name, row]): [string, Operation] => [
    name,
    async (...args) => row(...args),
  ]);
  return { ...rows, ...Object.fromEntries(guarded) };
}
