import type { ParsedResponse } from '../../client';

/** The orders of a time range, which the service may have cut short. */
export interface OrderRangeResult {
  readonly orders: unknown;
  readonly truncated: boolean;
  readonly limit: number | null;
}

export function orderRangeResult({ data, headers }: ParsedResponse): OrderRangeResult {
  const stated = Number(headers['x-result-limit']);
  const limit = Number.isFinite(stated) && stated > 0 ? stated : null;
  const reachedLimit = limit !== null && Array.isArray(data) && data.length >= limit;
  return { orders: data, truncated: headers['x-result-truncated'] === 'true' || reachedLimit, limit };
}
