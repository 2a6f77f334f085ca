/*
 * Lets a register claim a card reader, keep or give up its hold, and run payments on it through
 * the service. Changes are sent under a mutation name, and two kinds carry more: direct reader
 * actions take a fencing token, and the creation and offline reconciliation of an attempt take the
 * attempt's own key. The methods keep no state, so the caller holds on to the context ids, attempt
 * ids and tokens between calls.
 */
import type { ApiRequestOptions } from '../../client';
import { Endpoint, type Id, type PathValue } from '../../paths';
import { keyFrom, mutation, type RequestBody, type ServiceCalls } from '../support';

/** The attempt's own id is its idempotency key, so that a repeated attempt is never charged twice. */
function onceForAttempt(mutationName: string, attempt: RequestBody): ApiRequestOptions {
  // The order of the spreads matters: the key from the attempt must come last to replace the one
  // that mutation brings. An attempt with clientAttemptId 'attempt' is sent under the key
  // 'attempt'.
  return { ...mutation(mutationName), ...keyFrom(attempt, 'clientAttemptId') };
}

/** The token shows that this register still holds the reader. */
function fenced(mutationName: string, fencingToken: string | number): ApiRequestOptions {
  // Header values are text, so a numeric token such as 7 is sent as '7'.
  return { ...mutation(mutationName), extraHeaders: { 'X-Reader-Fencing-Token': String(fencingToken) } };
}

/** Readers that the service drives, who holds them, and the payment attempts made on them. */
export function smartReaderOperations(api: ServiceCalls) {
  return {
    fetchSmartReaderCapability: (storeId: Id, stationId: Id) =>
      api.get(Endpoint.TERMINAL_SMART_READER_CAPABILITY(storeId, stationId)),
    fetchSmartReaderManagementStatus: (storeId: Id, stationId: Id) =>
      api.get(Endpoint.TERMINAL_SMART_READER_MANAGEMENT_STATUS(storeId, stationId)),
    createSmartReaderEnrollmentCode: (body: RequestBody) =>
      api.post(Endpoint.TERMINAL_DEVICE_ENROLLMENT_CODES, body, mutation('createSmartReaderEnrollmentCode')),
    disableSmartReader: (storeId: Id, stationId: Id) =>
      api.post(Endpoint.TERMINAL_SMART_READER_DISABLE(storeId, stationId), {}, mutation('disableSmartReader')),
    // The path says which payment to take, so the body is empty. The token goes in a header and
    // must belong to the current hold on the reader.
    processSmartReaderPayment: (
      first: PathValue,
      second: PathValue,
      paymentIntentId: string,
      fencingToken: string | number,
    ) =>
      api.post(
        Endpoint.TERMINAL_SMART_READER_PROCESS_PAYMENT(first, second, paymentIntentId),
        {},
        fenced('processSmartReaderPayment', fencingToken),
      ),
    // Cancelling needs the token as well, since it too acts on a reader that another register may
    // have taken over.
    cancelSmartReaderAction: (first: PathValue, second: PathValue, fencingToken: string | number) =>
      api.post(
        Endpoint.TERMINAL_SMART_READER_CANCEL(first, second),
        {},
        fenced('cancelSmartReaderAction', fencingToken),
      ),

    // Reader contexts
    fetchTerminalReaderContext: (storeId: Id, stationId: Id) =>
      api.get(Endpoint.TERMINAL_READER_CONTEXT_CURRENT(storeId, stationId)),
    enterTerminalReaderStandby: (body: RequestBody) =>
      api.post(Endpoint.TERMINAL_READER_CONTEXT_STANDBY, body, mutation('enterTerminalReaderStandby')),
    acquireWindowsTerminalReader: (body: RequestBody) =>
      api.post(Endpoint.TERMINAL_READER_CONTEXT_ACQUIRE_WINDOWS, body, mutation('acquireWindowsTerminalReader')),
    acquireOnDeviceTerminalReader: (body: RequestBody) =>
      api.post(Endpoint.TERMINAL_READER_CONTEXT_ACQUIRE_APP_MODE, body, mutation('acquireOnDeviceTerminalReader')),
    // From here on a context is addressed by its id, whereas standby and the two ways to acquire a
    // reader describe it in the body alone.
    heartbeatTerminalReaderContext: (contextId: Id, body: RequestBody) =>
      api.post(Endpoint.TERMINAL_READER_CONTEXT_HEARTBEAT(contextId), body, mutation('heartbeatTerminalReaderContext')),
    resumeTerminalReaderFailover: (contextId: Id, body: RequestBody) =>
      api.post(
        Endpoint.TERMINAL_READER_CONTEXT_RESUME_FAILOVER(contextId),
        body,
        mutation('resumeTerminalReaderFailover'),
      ),
    releaseTerminalReaderContext: (contextId: Id, body: RequestBody) =>
      api.post(Endpoint.TERMINAL_READER_CONTEXT_RELEASE(contextId), body, mutation('releaseTerminalReaderContext')),

    // Payment attempts
    createTerminalPaymentAttempt: (body: RequestBody) =>
      api.post(Endpoint.TERMINAL_PAYMENT_ATTEMPTS, body, onceForAttempt('createTerminalPaymentAttempt', body)),
    fetchTerminalPaymentAttempt: (attemptId: Id) => api.get(Endpoint.TERMINAL_PAYMENT_ATTEMPT(attemptId)),
    // Takes the id of an existing attempt, so the attempt has to be created first. No key is drawn
    // from the attempt here, unlike at its creation.
    processTerminalPaymentAttempt: (attemptId: Id) =>
      api.post(Endpoint.TERMINAL_PAYMENT_ATTEMPT_PROCESS(attemptId), {}, mutation('processTerminalPaymentAttempt')),
    completeOnDeviceTerminalPaymentAttempt: (attemptId: Id, body: RequestBody) =>
      api.post(
        Endpoint.TERMINAL_PAYMENT_ATTEMPT_COMPLETE_ON_DEVICE(attemptId),
        body,
        mutation('completeOnDeviceTerminalPaymentAttempt'),
      ),
    cancelTerminalPaymentAttempt: (attemptId: Id) =>
      api.post(Endpoint.TERMINAL_PAYMENT_ATTEMPT_CANCEL(attemptId), {}, mutation('cancelTerminalPaymentAttempt')),
    // An offline attempt must keep its clientAttemptId in storage: sending it again under the same
    // id gives the same key, here 'stored' for an attempt stored with that id.
    reconcileOfflineTerminalAttempt: (body: RequestBody) =>
      api.post(
        Endpoint.TERMINAL_OFFLINE_ATTEMPT_RECONCILE,
        body,
        onceForAttempt('reconcileOfflineTerminalAttempt', body),
      ),
  };
}
