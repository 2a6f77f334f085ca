import { brivelApi, cashierApi, createRequestKeeper } from '@brivel/api';
import { recordsIn, type UnknownRecord } from '@brivel/core/values';
import { getOrderPaymentSummary, LookAgainError } from '@brivel/payments';
import { plainCentsOf } from '@brivel/sale-rules';
import { assertDeletable } from '../order-actions/state-hold';
import { type ListedOrder, readListedOrder } from './listed-order';

/** A store's day, as the list shows it. */
export interface ListedRange {
  readonly storeId: number;
  readonly from: number;
  readonly to: number;
}

interface AskedMerge {
  readonly range: ListedRange;
  readonly orderIds: readonly number[];
}

const merges = createRequestKeeper<AskedMerge, number>({
  name: 'order-merge',
  thing: 'the merge',
  keptIn: 'memory',
  async look({ range, orderIds }) {
    const { orders } = await brivelApi.orders.fetchCashierOrdersByRange(range);
    if (!Array.isArray(orders)) throw new Error('The service sent no list of orders.');
    const left = recordsIn(orders).map((entry) => readListedOrder(entry, false));
    return left.filter(({ id, paid }) => !paid && orderIds.includes(id)).length;
  },
  isDone: (_asked, _before, now) => now <= 1,
});

/** The list shows no payments, so nobody would notice that money was taken for what they merge or delete. */
function isAsListed({ id, totalAmount }: ListedOrder, order: UnknownRecord): boolean {
  if (getOrderPaymentSummary(order).hasRecordedPayment) {
    throw new LookAgainError(`Order #${id} was paid in part. Open it to take the rest or to delete it.`);
  }
  return plainCentsOf(totalAmount) === plainCentsOf(order.totalAmount);
}

/** Nothing is done with any of them when one was paid, deleted or changed since it was listed, or is held by the state. */
export async function assertAllDeletable(orders: readonly ListedOrder[]): Promise<void> {
  await Promise.all(orders.map((order) => assertDeletable(order, isAsListed)));
}

/** Two orders that were merged are gone from the list but for one, so a repetition would be refused. */
export async function mergeOrders(range: ListedRange, orders: readonly ListedOrder[]): Promise<void> {
  const asked = { range, orderIds: orders.map(({ id }) => id) };
  if (await merges.isCarriedOut(asked, orders.length)) return;
  await assertAllDeletable(orders);
  await merges.send(asked, orders.length, (idempotencyKey, { orderIds }) =>
    cashierApi.orderManagement.merge(orderIds, idempotencyKey),
  );
}
