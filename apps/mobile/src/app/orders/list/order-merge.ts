import { brivelApi, cashierApi, createRequestKeeper } from '@brivel/api';
import { recordsIn } from '@brivel/core/values';
import { readListedOrder } from './listed-order';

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

/** Two orders that were merged are gone from the list but for one, so a repetition would be refused. */
export async function mergeOrders(range: ListedRange, orderIds: readonly number[]): Promise<void> {
  await merges.send({ range, orderIds }, orderIds.length, (idempotencyKey) =>
    cashierApi.orderManagement.merge(orderIds, idempotencyKey),
  );
}
