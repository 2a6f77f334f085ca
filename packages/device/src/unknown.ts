export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const toError = (failure: unknown): Error => (failure instanceof Error ? failure : new Error(String(failure)));

/** Staff read this beside what they were doing, a payment too, so it doesn't tell them to try again. */
export const networkFailure = (cause: unknown): TypeError =>
  new TypeError('Network error: the service did not answer. Check the connection.', { cause });
