/*
 * Turns calls such as get and post into service requests and decides which replies are kept,
 * shared or dropped. A GET passes through read, which tries the kept reply, then a read in flight,
 * then a new send; other methods pass through write, which sends first and then drops kept
 * replies. Downloads and streams take sendOnce and bypass both. The shared state sits in the
 * coordinator, which several clients may use at once, so its keys carry a partition made from the
 * caller and the extra headers.
 */
import { isAnalyticsPath } from './analytics-queue';
import type {
  ApiClient,
  ApiPlatformAdapter,
  ApiRequestOptions,
  ApiTransferOptions,
  ParsedResponse,
} from './client.types';
import { waitForRequest } from './deadline';
import { prepareExchange, type ServiceRequest, SESSION_EXPIRED_MESSAGE } from './exchange';
import { createHttpError } from './http-error';
import { type RequestCoordinator, sharedRequestCoordinator } from './request-coordinator';
import { executeWithRetry } from './retry';
import { DEFAULT_RETRY_POLICY, type RetryPolicy } from './retry-policy';
import { cachePartition, currentCaller, guardSignIn } from './session-owner';
import { WAIT_MS } from './waits';

export interface ApiClientConfig {
  readonly adapter: ApiPlatformAdapter;
  readonly retryPolicy?: RetryPolicy;
  readonly coordinator?: RequestCoordinator;
}

export function createApiClient({
  adapter,
  retryPolicy = DEFAULT_RETRY_POLICY,
  coordinator = sharedRequestCoordinator,
}: ApiClientConfig): ApiClient {
  /** Runs a read and keeps its reply, unless something newer has happened to its key meanwhile. */
  function startRead(
    key: string,
    options: ApiRequestOptions,
    run: (newerRead: () => Promise<ParsedResponse> | undefined) => Promise<ParsedResponse>,
  ) {
    const { signal, domain } = options;
    // Claimed before the request goes out: claimed any later, a change made while it was on its
    // way would go unnoticed and a stale reply could be kept.
    const claim = coordinator.claimCacheWrite(key);

    // The arrow function reads `flight` late, because it has no value until the whole chain is
    // built. Calling it synchronously inside run would throw.
    const flight: Promise<ParsedResponse> = run(() => coordinator.getNewerRead(flight))
      .then((parsed) => {
        // A reply that lost its claim is still returned to whoever waits for it; it is just not
        // kept.
        const stillWanted = !signal?.aborted && coordinator.ownsCacheWrite(key, claim);
        if (stillWanted) coordinator.setCacheEntry(key, parsed.data, domain);
        return parsed;
      })
      .finally(() => {
        // Another read may have taken this key's place by now, and removing without the comparison
        // would throw out that one's entry.
        if (coordinator.getInFlightPromise(key) === flight) coordinator.removeInFlightPromise(key);
        coordinator.releaseCacheWrite(key, claim);
      });
    // One caller's cancellation must not fail another's read.
    if (!signal) coordinator.setInFlightPromise(key, flight);
    return flight;
  }

  function read(request: ServiceRequest): Promise<ParsedResponse> {
    const { path, options } = request;
    const caller = currentCaller(adapter);
    const partition = cachePartition(caller, options.extraHeaders);
    const key = coordinator.getCacheKey(path, partition);

    // A hit is a wrapper around the value, so a kept null or 0 still ends the read here.
    const kept = coordinator.getCached(key, options.skipCache);
    if (kept) return Promise.resolve({ data: kept.value, headers: {} });
    // A plain read may join; one with a signal or `skipCache` needs `joinsRunning`. If nothing is
    // in flight it starts its own read, which startRead offers to others only when there is no
    // signal.
    const mayJoin = options.joinsRunning || (!options.signal && !options.skipCache);
    const joined = mayJoin ? coordinator.getInFlightPromise(key) : undefined;
    if (joined) return waitForRequest(joined, options.signal);

    const exchange = prepareExchange(adapter, caller, request);
    if (options.skipCache) coordinator.invalidateCacheForPath(path, partition);
    return startRead(key, options, (newerRead) => {
      // Retries happen inside the queued task, so an analytics read holds its place in the queue
      // until its last attempt has settled.
      const run = () => executeWithRetry(exchange, retryPolicy, newerRead);
      return isAnalyticsPath(path) ? coordinator.analyticsReads.run(run, options.signal) : run();
    });
  }

  function write(request: ServiceRequest): Promise<ParsedResponse> {
    const { method, path, options } = request;
    const caller = currentCaller(adapter);
    const partition = cachePartition(caller, options.extraHeaders);
    const isMutation = coordinator.shouldMutateInvalidate(method);
    const keyed = isMutation && !options.skipIdempotencyKey;
    // Made once and outside run, so that all sends of this write share it.
    const idempotencyKey = keyed ? options.idempotencyKey || adapter.generateIdempotencyKey() : undefined;

    async function run(): Promise<ParsedResponse> {
      const exchange = prepareExchange(adapter, caller, { ...request, idempotencyKey });
      const parsed = await executeWithRetry(exchange, retryPolicy);
      // Reached on success only, since a failure throws above. `changesOnly` outranks
      // `mutationName`, and an empty list counts as given: it drops nothing.
      if (options.changesOnly) for (const read of options.changesOnly) coordinator.forgetRead(read, partition);
      else if (options.mutationName) coordinator.invalidateForMutation(options.mutationName);
      else if (isMutation) coordinator.invalidateAll();
      return parsed;
    }
    if (!idempotencyKey) return run();

    // Looked up by method, path, partition and idempotency key, not by body. Two calls that pass
    // the same key while the first is still running lead to one send.
    const key = coordinator.getMutationKey(method, path, partition, idempotencyKey);
    const joined = coordinator.getInFlightMutationPromise(key);
    if (joined) return joined;
    // The removal runs in a later microtask even when run fails at once, hence after the entry is
    // set below.
    const flight = run().finally(() => coordinator.removeInFlightMutationPromise(key));
    coordinator.setInFlightMutationPromise(key, flight);
    return flight;
  }

  // Being async, it turns whatever read or write throws before it has a promise into a rejection.
  // The comparison is exact: 'get' in lower case would go to write.
  async function requestParsed(method: string, path: string, options: ApiRequestOptions = {}, body?: unknown) {
    const request = { method, path, options, body };
    return method === 'GET' ? read(request) : write(request);
  }

  const request: ApiClient['request'] = async (...call) => (await requestParsed(...call)).data;

  /** Downloads and streams: one send, without key, cache or retries. */
  async function sendOnce(method: string, path: string, body: unknown, transfer: ApiTransferOptions = {}) {
    const options = { extraHeaders: transfer.extraHeaders, signal: transfer.signal, answerWithinMs: WAIT_MS.work };
    const exchange = prepareExchange(adapter, currentCaller(adapter), { method, path, body, options });
    const response = await exchange.send();
    // Comes before the 401 is reported, so that a refusal meant for an earlier session is not
    // blamed on the present one.
    exchange.assertSameOwner();
    if (response.status === 401) exchange.reportUnauthorized();
    return { exchange, response };
  }

  return {
    get: (path, options) => request('GET', path, options),
    getWithHeaders: (path, options) => requestParsed('GET', path, options),
    post: (path, body, options) => request('POST', path, options, body),
    put: (path, body, options) => request('PUT', path, options, body),
    patch: (path, body, options) => request('PATCH', path, options, body),
    delete: (path, options) => request('DELETE', path, options),
    request,

    async getBlob(path, options) {
      const { exchange, response } = await sendOnce('GET', path, undefined, options);
      if (response.status < 200 || response.status > 299) throw await createHttpError('GET', path, response);
      const bytes = new Uint8Array(await response.arrayBuffer());
      // Reading the body takes time as well, so the owner is checked again before the bytes are
      // handed out.
      exchange.assertSameOwner();
      return bytes;
    },

    async postStream(path, body, options) {
      const { response } = await sendOnce('POST', path, body, options);
      if (response.status < 400) return response;
      const message = response.status === 401 ? SESSION_EXPIRED_MESSAGE : undefined;
      throw await createHttpError('POST', path, response, message);
    },

    invalidateCache(path) {
      if (path) coordinator.invalidateCacheForPath(path, cachePartition(currentCaller(adapter)));
      else coordinator.invalidateAll();
    },

    guardSignIn: () => guardSignIn(adapter),
    getCoordinator: () => coordinator,
  };
}
