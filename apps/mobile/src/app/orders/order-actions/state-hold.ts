import { brivelApi, hasHttpStatus, WAIT_MS, waitAtMost, wasRefused } from '@brivel/api';
import { errorMessage, textOf } from '@brivel/core/values';
import {
  LookAgainError,
  type OrderComparison,
  readAsShown,
  refuseIfCardApproved,
  refuseNewTotalOfPaidOrder,
} from '@brivel/payments';
import type { CannabisComplianceStatus, SavedOrder } from '@brivel/records';
import { orderAtState, resolveCannabisComplianceProvider, sentDispenses } from '@brivel/regulator';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { isCannabisOrder } from './order-kind';

/** For what the order can be shown without. */
export const orNone = <Value>(reading: Promise<Value>): Promise<Value | null> => reading.catch(() => null);

/** Stands for a status that the service failed to give. The next try may get it. */
const UNREAD = 'UNREAD';

/** Null for a sale that the regulator has no record of, as far as this cashier is told. */
export async function fetchCompliance(order: SavedOrder): Promise<CannabisComplianceStatus | null> {
  if (!isCannabisOrder(order) || !order.storeId) return null;
  const { capabilities, statusWithAudit } = brivelApi.cannabisCompliance;
  const store = await orNone(waitAtMost(WAIT_MS.staff, capabilities(order.storeId)));
  if (store && resolveCannabisComplianceProvider(store) === 'BLOCKED') return null;
  const wasSent = () => sentDispenses.includes(order.id);
  try {
    const status = await statusWithAudit(order.id);
    if (status?.status) return status;
  } catch (error) {
    if (hasHttpStatus(error, 404)) return null;
    if (!wasRefused(error) && !wasSent()) return { orderId: order.id, status: UNREAD };
  }
  return wasSent() ? { orderId: order.id, status: 'UNKNOWN' } : null;
}

/** "held": the state has the sale. "tracked": the store alone has it. "checking": nobody can say yet. */
export type StateHold = 'held' | 'tracked' | 'checking';

export function saleHoldOf(compliance: CannabisComplianceStatus | null): StateHold | null {
  if (!compliance || compliance.status === UNREAD) return null;
  const atState = orderAtState(compliance);
  const isLocal = textOf(compliance.captureMode).toUpperCase() === 'LOCAL_ONLY' && !compliance.retailDispenseTicketId;
  if (atState === 'dispensed') return isLocal ? 'tracked' : 'held';
  return atState === 'open' ? 'checking' : null;
}

/** Whether the lines, discounts and guest of an unpaid order must stay as the state was, or may have been, told. */
export const stateHoldOf = (order: SavedOrder, compliance: CannabisComplianceStatus | null): StateHold | null =>
  order.paid ? null : saleHoldOf(compliance);

export function holdRefusal(orderId: number, hold: StateHold): string {
  if (hold === 'checking') {
    return `Order #${orderId} is still being checked with RLD. Reconcile it before you change, merge or delete the order.`;
  }
  const holder = hold === 'held' ? 'RLD holds' : 'The store’s cannabis records hold';
  return `${holder} the sale of order #${orderId}. Void it before you change, merge or delete the order.`;
}

type Shown = Parameters<typeof readAsShown>[0];

/** For a change of what an order sells. Fails unless the order is as shown, and free to change. */
export async function assertChangeable<Entry extends Shown>(
  shown: Entry,
  isSame?: OrderComparison<Entry>,
  refuseIfPaid = refuseNewTotalOfPaidOrder,
): Promise<void> {
  const order = normalizeMobileSavedOrder(await readAsShown(shown, isSame));
  const compliance = await fetchCompliance(order);
  if (!order.paid && compliance?.status === UNREAD) {
    throw new LookAgainError(`Order #${order.id} could not be checked with RLD. Try again.`);
  }
  const hold = stateHoldOf(order, compliance);
  if (hold) throw new LookAgainError(holdRefusal(order.id, hold));
  await refuseIfPaid(shown.id).catch((refusal: unknown) => {
    throw new LookAgainError(errorMessage(refusal, `Order #${shown.id} could not be checked for its cards.`));
  });
}

/** For a merge or a deletion. A card that is approved and not recorded yet would have no order to go to. */
export const assertDeletable = <Entry extends Shown>(shown: Entry, isSame?: OrderComparison<Entry>): Promise<void> =>
  assertChangeable(shown, isSame, refuseIfCardApproved);
