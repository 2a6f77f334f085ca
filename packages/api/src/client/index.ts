export { isAmbiguousWorkforcePinError } from './ambiguous-pin';
export { type ApiClientConfig, createApiClient } from './api-client';
export { type CacheDomain, DOMAIN_CACHE_RULES, type DomainCacheRule, getCacheTtlForDomain } from './cache-rules';
export { abortError } from './cancellation';
export type {
  ApiClient,
  ApiPlatformAdapter,
  ApiRequestInit,
  ApiRequestOptions,
  ApiSession,
  ApiTransferOptions,
  HeaderRecord,
  ParsedResponse,
  TimingCallback,
} from './client.types';
export {
  assertRequestActive,
  givenUp,
  recordRequestTiming,
  type RequestDeadline,
  requestDeadline,
  waitAtMost,
  waitForRequest,
} from './deadline';
export { ApiHttpError, type ApiHttpErrorFields, hasHttpStatus } from './http-error';
export { getInvalidationTagsForMutation, type InvalidationTag, MUTATION_INVALIDATION } from './mutation-invalidation';
export { unwrapResponse } from './parse-response';
export { isReachableHttpResponse, probeApiReachability, type ReachabilityOptions } from './reachability';
export { redactDiagnosticPayload, redactDiagnosticText } from './redaction';
export { RequestCoordinator, sharedRequestCoordinator } from './request-coordinator';
export { DEFAULT_RETRY_POLICY, MOBILE_RETRY_POLICY, type RetryPolicy } from './retry-policy';
export { serviceClock } from './service-clock';
export { isSessionChangedError } from './session-owner';
export { WAIT_MS } from './waits';
export { decodeJwtPayload, readBrivelTenantSlugFromAccessToken, readGoogleIdTokenEmail } from './token-readers';
