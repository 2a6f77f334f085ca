export interface RetryPolicy {
  /** Retries after a send that failed. */
  readonly maxNetworkRetries: number;
  /** Retries after a status of 500 or more. */
  readonly maxServerRetries: number;
  /** The first wait, doubled for each further retry. */
  readonly baseBackoffMs: number;
}

export const DEFAULT_RETRY_POLICY: RetryPolicy = { maxNetworkRetries: 0, maxServerRetries: 0, baseBackoffMs: 1000 };

export const MOBILE_RETRY_POLICY: RetryPolicy = { maxNetworkRetries: 3, maxServerRetries: 2, baseBackoffMs: 1000 };
