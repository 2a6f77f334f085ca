import { brivelApi, hasHttpStatus, wasRefused } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';
import type { CannabisComplianceStatus } from '@brivel/records';

/**
 * What the state's system holds of an order. "free": nothing, and nothing is on its way. "open": it was asked, and
 * nobody can say yet. "gap": the sale goes on without it.
 */
export type OrderAtState = 'free' | 'open' | 'gap' | 'dispensed';

const FREE = ['NOT_STARTED', 'FAILED', 'VOIDED'];

/** Of an order that nobody has tried to dispense, the service may have no record, or one without a status. */
export function orderAtState(status: CannabisComplianceStatus | null | undefined): OrderAtState {
  const word = trimmedText(status?.status) || 'NOT_STARTED';
  if (word === 'COMPLETE') return 'dispensed';
  if (word === 'GAP_PENDING') return 'gap';
  // Or it calls such an order pending.
  const isUntried = word === 'PENDING' && !status?.attempts?.length;
  return isUntried || FREE.includes(word) ? 'free' : 'open';
}

/** Fails when the service can't say. An order that it doesn't know was never dispensed. */
export async function readOrderAtState(
  orderId: number,
  readStatus = brivelApi.cannabisCompliance.status,
): Promise<{ readonly held: OrderAtState; readonly status: CannabisComplianceStatus | null }> {
  try {
    const status = await readStatus(orderId);
    return { held: orderAtState(status), status: status ?? null };
  } catch (error) {
    if (hasHttpStatus(error, 404)) return { held: 'free', status: { orderId, status: 'NOT_STARTED' } };
    throw error;
  }
}

/**
 * Whether an unpaid order must stay as the state knows it. Where the state can't say, it may change: whoever saves or
 * charges it asks again. Nobody does after a deletion, so there a status that the service fails to give counts as held.
 */
export const isHeldAtState = (orderId: number, { isDeletion = false } = {}): Promise<boolean> =>
  readOrderAtState(orderId, brivelApi.cannabisCompliance.statusWithAudit).then(
    ({ held }) => held === 'dispensed' || held === 'open',
    (failure: unknown) => isDeletion && !wasRefused(failure),
  );
