import { brivelApi, hasHttpStatus } from '@brivel/api';
import type { CannabisComplianceStatus } from '@brivel/records';

/**
 * What the state's system holds of an order. "free": nothing, and nothing is on its way. "open": it was asked, and
 * nobody can say yet. "gap": the sale goes on without it.
 */
export type OrderAtState = 'free' | 'open' | 'gap' | 'dispensed';

const FREE = ['NOT_STARTED', 'FAILED', 'VOIDED'];

/** A reply may be empty, which confirms nothing. */
export function orderAtState(status: CannabisComplianceStatus | null | undefined): OrderAtState {
  if (!status) return 'open';
  if (status.status === 'COMPLETE') return 'dispensed';
  if (status.status === 'GAP_PENDING') return 'gap';
  // An order that nobody has tried to dispense may also be called pending.
  const isUntried = status.status === 'PENDING' && !status.attempts?.length;
  return isUntried || FREE.includes(status.status) ? 'free' : 'open';
}

/** Fails when the service can't say. */
export async function readOrderAtState(
  orderId: number,
): Promise<{ readonly held: OrderAtState; readonly status: CannabisComplianceStatus | null }> {
  try {
    const status = await brivelApi.cannabisCompliance.status(orderId);
    return { held: orderAtState(status), status: status ?? null };
  } catch (error) {
    if (hasHttpStatus(error, 404)) return { held: 'free', status: null };
    throw error;
  }
}
