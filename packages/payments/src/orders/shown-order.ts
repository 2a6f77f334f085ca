import { ordersRepository } from '@brivel/api';
import { restoreOrderGuest } from '@brivel/cannabis';
import { authStore, isCannabisBusinessType } from '@brivel/core';
import { asRecord, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';
import type { SavedOrder } from '@brivel/records';
import { normalizeMobileSavedOrder, plainCentsOf, soldText, sumOf } from '@brivel/sale-rules';

/** The order has to be shown anew before anything else is done with it. The message tells why. */
export class LookAgainError extends Error {
  override readonly name = 'LookAgainError';
}

/** What a dispensary sells depends on who buys it. */
const isForGuest = (order: SavedOrder): boolean =>
  [authStore.getState().businessType, order.businessType].some(isCannabisBusinessType);

function factsOf(raw: object): string {
  const order = normalizeMobileSavedOrder(raw);
  const { totalAmount, tax, exciseTax, discount, orderPayments } = order;
  const status = asRecord(asRecord(raw).orderStatusModel).status ?? order.status;
  const amounts = [totalAmount, tax, exciseTax, order.tip ?? order.tips, discount];
  const paidCents = (payment: SavedOrder['orderPayments'][number]) =>
    plainCentsOf(payment.amount) - plainCentsOf(payment.refundAmount);
  return JSON.stringify([
    soldText(order),
    ...amounts.map(plainCentsOf),
    sumOf(orderPayments, paidCents),
    /^(reject|cancel|void)/i.test(textOf(status).trim()),
    isForGuest(order) && restoreOrderGuest(order).selectedGuest?.id,
  ]);
}

/**
 * Whether both sell the same for the same money. Both are raw, or both normalised: each time that is done, a deal's price
 * may move by a cent.
 */
export const isSameOrder = (one: object, other: object): boolean => factsOf(one) === factsOf(other);

const detailsOf = ({ tableNumber, orderCheckoutDataList }: UnknownRecord): string =>
  JSON.stringify([
    textOf(tableNumber),
    recordsIn(orderCheckoutDataList)
      .map(({ fieldName, fieldValue }) => `${textOf(fieldName)}: ${textOf(fieldValue)}`)
      .sort(),
  ]);

/** For "Order details", which sends the table and every answer. */
export const hasSameDetails: OrderComparison<SavedOrder> = (shown, order) =>
  isSameOrder(shown, normalizeMobileSavedOrder(order)) && detailsOf({ ...shown }) === detailsOf(order);

interface ShownOrder {
  readonly id: number;
  readonly paid?: boolean | null;
  readonly deleted?: boolean | null;
}

/** A list shows less of an order than its own screen. */
export type OrderComparison<Shown extends ShownOrder> = (shown: Shown, order: UnknownRecord) => boolean;

/** Fails for an order that was paid, deleted or changed since it was shown. */
export function assertAsShown<Shown extends ShownOrder>(
  shown: Shown,
  order: UnknownRecord,
  isSame: OrderComparison<Shown> = isSameOrder,
): void {
  const name = `Order #${shown.id}`;
  if (order.deleted === true && !shown.deleted) throw new LookAgainError(`${name} was deleted meanwhile.`);
  if (order.paid === true && !shown.paid) throw new LookAgainError(`${name} was already paid.`);
  if (isSame(shown, order)) return;
  throw new LookAgainError(`${name} has changed. Review it as it is now, then try again.`);
}

/** To be called before a saved order is changed, charged, refunded, merged or deleted. `shown` is normalised. */
export async function readAsShown<Shown extends ShownOrder>(
  shown: Shown,
  isSame: OrderComparison<Shown> = (_, order) => isSameOrder(shown, normalizeMobileSavedOrder(order)),
): Promise<UnknownRecord> {
  const order = await ordersRepository.getAdminOrder(shown.id);
  assertAsShown(shown, order, isSame);
  return order;
}
