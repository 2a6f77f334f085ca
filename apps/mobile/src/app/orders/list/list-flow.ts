import { brivelApi, cashierApi, serviceClock } from '@brivel/api';
import { authStore, createLatest, createStore, getActiveCashierSession, isAdminOrManagerRole } from '@brivel/core';
import { recordsIn, toggled } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { verifiedNativeCashierRole } from '@brivel/printing';
import { captureNativeSavedOrderAction } from '../action-guard';
import { offersOrderManagement } from '../delete-right';
import { midnightOf, type ListRights, type ListState, type OrdersTab } from './list-state';
import { readListedOrder, readOrderTypeChoices, type ListedOrder } from './listed-order';
import { manageActions } from './manage-actions';
import type { ListedRange } from './order-merge';

/** Null when they can't be read. An empty reply is a day without orders; anything else that is no list doesn't say. */
const ordersIn = (reading: Promise<{ readonly orders: unknown }>, deleted: boolean) =>
  reading.then(
    ({ orders }) =>
      orders == null || Array.isArray(orders)
        ? recordsIn(orders).map((entry) => readListedOrder(entry, deleted))
        : null,
    () => null,
  );

function currentRights(): ListRights {
  const session = getActiveCashierSession();
  return {
    seesDeleted: [authStore.getState().profileRole, verifiedNativeCashierRole(session)].some(isAdminOrManagerRole),
    mayDelete: offersOrderManagement(),
    mayMerge: session.cashierId !== null,
  };
}

/** A day's orders, for one identity: with another account, store or cashier the screen makes a new flow. */
export function createOrderListFlow(openOrder: (orderId: number) => void) {
  const { storeId } = authStore.getState();
  const rights = currentRights();
  const today = () => midnightOf(serviceClock.now());
  const store = createStore<ListState>({
    day: today(),
    orders: storeId ? { saved: null, paid: null, deleted: null } : { saved: [], paid: [], deleted: [] },
    loading: Boolean(storeId),
    refreshing: false,
    tab: 'saved',
    search: '',
    types: [],
    typeId: null,
    managing: false,
    selected: [],
    excluding: null,
    note: '',
    runningId: null,
  });
  const { getState, setState } = store;
  const loads = createLatest();
  let isOpen = false;
  /** Else a day of the past was chosen, and stays. */
  let followsToday = true;
  const capture = (orderId: number) => captureNativeSavedOrderAction(orderId, () => isOpen);

  /**
   * A bar's tabs are still open after midnight, so until 5:00 today's list begins with the day before. That begins at its
   * own 5:00: a row tells no day, and the same time of two nights would stand side by side.
   */
  function range(): ListedRange | null {
    const { day } = getState();
    const isNight = day === today() && new Date(serviceClock.now()).getHours() < 5;
    const from = isNight ? new Date(midnightOf(day, -1)).setHours(5) : day;
    return storeId ? { storeId, from, to: midnightOf(day, 1) } : null;
  }
  /** Of the orders that are shown, also when it has struck 5:00 since. */
  let listed: ListedRange | null = null;

  async function load(kind: 'loading' | 'refreshing'): Promise<void> {
    const asked = range();
    if (!asked) return;
    const holds = capture(0);
    const isNewest = loads.begin();
    setState({ [kind]: true });
    const [active, deleted] = await Promise.all([
      ordersIn(brivelApi.orders.fetchCashierOrdersByRange(asked), false),
      rights.seesDeleted ? ordersIn(cashierApi.orderManagement.fetchDeleted(asked), true) : [],
    ]);
    if (!isNewest() || !isOpen) return;
    // The session was written, but is the same person's, so nobody else will ask again.
    if (!holds()) return load(kind);

    const saved = active?.filter(({ paid }) => !paid) ?? null;
    const paid = active?.filter((order) => order.paid) ?? null;
    // What isn't on the list any more must not be merged or deleted unseen.
    const selected = getState().selected.filter((id) => saved?.some((order) => order.id === id));
    listed = asked;
    setState({ orders: { saved, paid, deleted }, selected, loading: false, refreshing: false });
  }

  async function loadTypes(): Promise<void> {
    if (!storeId) return;
    // Without them there is only no filter to choose.
    const reply = await cashierApi.orderTypes.getByStore(storeId).catch(() => []);
    if (isOpen) setState({ types: readOrderTypeChoices(recordsIn(reply)) });
  }

  function start(): Stop {
    isOpen = true;
    void loadTypes();
    return () => {
      isOpen = false;
      loads.cancel();
    };
  }

  function showDay(day: number): Promise<void> {
    followsToday = day === today();
    setState({ day, selected: [] });
    return load('loading');
  }

  function press({ id, paid, deleted }: ListedOrder): void {
    const { managing, selected } = getState();
    if (!managing || paid || deleted) return openOrder(id);
    setState({ selected: toggled(selected, id) });
  }

  /** A register that was left on overnight goes on to the new day. */
  function focus(): void {
    if (followsToday && getState().day !== today()) void showDay(today());
    else void load('refreshing');
  }

  const refresh = () => load('refreshing');
  return {
    getState,
    subscribe: store.subscribe,
    rights,
    today,
    start,
    /** Each time the list comes into view. What it showed stays meanwhile, and so does the place in it. */
    focus,
    refresh,
    press,
    stepDay: (days: number) => showDay(Math.min(midnightOf(getState().day, days), today())),
    showToday: () => showDay(today()),
    setSearch: (search: string) => setState({ search }),
    setType: (typeId: number | null) => setState({ typeId }),
    setNote: (note: string) => setState({ note }),
    setTab: (tab: OrdersTab) => setState(tab === 'saved' ? { tab } : { tab, managing: false, selected: [] }),
    toggleManaging: () => setState({ managing: rights.mayMerge && !getState().managing, selected: [] }),
    ...manageActions({ store, rights, capture, range: () => listed, refresh }),
  };
}

export type OrderListFlow = ReturnType<typeof createOrderListFlow>;
