import { brivelApi, hasHttpStatus } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import {
  OrderChangedError,
  type OrderComparison,
  readAsShown,
  refuseIfCardApproved,
  refuseNewTotalOfPaidOrder,
} from '@brivel/payments';
import type { CannabisComplianceStatus, SavedOrder } from '@brivel/records';
import { orderAtState, resolveCannabisComplianceProvider } from '@brivel/regulator';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { isCannabisOrder } from './order-kind';

/** For what the order can be shown without. */
export const orNone = <Value>(reading: Promise<Value>): Promise<Value | null> => reading.catch(() => null);

/** Null for a sale that the regulator has no record of. One that can't be asked for is unknown, and may be a state sale. */
export async function fetchCompliance(order: SavedOrder): Promise<CannabisComplianceStatus | null> {
  if (!isCannabisOrder(order) || !order.storeId) return null;
  const { capabilities, statusWithAudit } = brivelApi.cannabisCompliance;
  const store = await orNone(capabilities(order.storeId));
  if (store && resolveCannabisComplianceProvider(store) === 'BLOCKED') return null;
  try {
    return await statusWithAudit(order.id);
  } catch (error) {
    return hasHttpStatus(error, 404) ? null : { orderId: order.id, status: 'UNKNOWN' };
  }
}

/** "held": it has the sale. "checking": nobody can say yet. */
export type StateHold = 'held' | 'checking';

/** Whether the lines, discounts and guest of an unpaid order must stay as the state was, or may have been, told. */
export function stateHoldOf(order: SavedOrder, compliance: CannabisComplianceStatus | null): StateHold | null {
  if (order.paid || !compliance) return null;
  const atState = orderAtState(compliance);
  if (atState === 'dispensed') return 'held';
  return atState === 'open' ? 'checking' : null;
}

export const holdRefusal = (orderId: number, hold: StateHold): string =>
  hold === 'held'
    ? `RLD holds the sale of order #${orderId}. Void it before you change, merge or delete the order.`
    : `Order #${orderId} is still being checked with RLD. Reconcile it before you change, merge or delete the order.`;

type Shown = Parameters<typeof readAsShown>[0];

/** For a change of what an order sells. Fails unless the order is as shown, and free to change. */
export async function assertChangeable<Entry extends Shown>(
  shown: Entry,
  isSame?: OrderComparison<Entry>,
  refuseIfPaid = refuseNewTotalOfPaidOrder,
): Promise<void> {
  const order = normalizeMobileSavedOrder(await readAsShown(shown, isSame));
  const hold = stateHoldOf(order, await fetchCompliance(order));
  if (hold) throw new OrderChangedError(holdRefusal(order.id, hold));
  await refuseIfPaid(shown.id).catch((refusal: unknown) => {
    throw new OrderChangedError(errorMessage(refusal, `Order #${shown.id} could not be checked for its cards.`));
  });
}

/** For a merge or a deletion. A card that is approved and not recorded yet would have no order to go to. */
export const assertDeletable = <Entry extends Shown>(shown: Entry, isSame?: OrderComparison<Entry>): Promise<void> =>
  assertChangeable(shown, isSame, refuseIfCardApproved);
