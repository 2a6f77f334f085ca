/*
 * Holds the state behind one guest's purchase history: the tab, the list of orders and the order
 * opened from it. The caller runs start to load the list and later calls the stop it returns,
 * which cancels both kinds of load. List and opened order have separate load trackers, so opening
 * an order does not discard a list still on its way.
 */
import { brivelApi } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { chargedLines, pickSavedOrderLines } from '@brivel/sale-rules';
import { historyOrderOf, readHistoryOrders, type CustomerHistoryOrder } from './history-orders';

type Loaded<Value> = Value | 'loading' | 'failed';

export interface HistoryState {
  readonly tab: 'history' | 'loyalty';
  readonly orders: Loaded<readonly CustomerHistoryOrder[]>;
  /** The order whose lines are shown in place of the list. */
  readonly selected: { readonly id: number; readonly order: Loaded<CustomerHistoryOrder> } | null;
}

/** One showing of one guest's purchases. */
export function createHistoryFlow(guestId: number) {
  const store = createStore<HistoryState>({ tab: 'history', orders: 'loading', selected: null });
  const listLoads = createLatest();
  const orderLoads = createLatest();

  async function load(): Promise<void> {
    const isCurrent = listLoads.begin();
    store.setState({ orders: 'loading' });
    // A rejected request becomes null and then 'failed', while an empty reply stays an empty list,
    // so a failure and a guest without orders look different.
    const orders = await brivelApi.settings.fetchOrdersByCustomerId(guestId).then(readHistoryOrders, () => null);
    if (isCurrent()) store.setState({ orders: orders ?? 'failed' });
  }

  async function select(id: number): Promise<void> {
    const isCurrent = orderLoads.begin();
    store.setState({ selected: { id, order: 'loading' } });
    const reply = asRecord(await brivelApi.orders.getAdminOrder(id).catch(() => null));
    // Both ids must match: for order 12 of guest 7, a reply with customerId 9 gives 'failed'. A
    // missing id turns into NaN, which equals nothing.
    const isTheirs = Number(reply.id) === id && Number(reply.customerId) === guestId;
    const order = isTheirs
      ? { ...historyOrderOf(reply), lines: chargedLines(reply, pickSavedOrderLines(reply)) }
      : 'failed';
    if (isCurrent()) store.setState({ selected: { id, order } });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    load,
    select,
    showTab: (tab: HistoryState['tab']) => store.setState({ tab }),

    backToList(): void {
      // Without this, a reply arriving after the guest's list is back would open the order again.
      orderLoads.cancel();
      store.setState({ selected: null });
    },

    start(): Stop {
      void load();
      return () => {
        listLoads.cancel();
        orderLoads.cancel();
      };
    },
  };
}

export type HistoryFlow = ReturnType<typeof createHistoryFlow>;
