export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const toError = (failure: unknown): Error => (failure instanceof Error ? failure : new Error(String(failure)));
