import { cashierApi, httpClient } from '@brivel/api';
import { authStore, createLatest, createStore, getActiveCashierSession, isAdminOrManagerRole } from '@brivel/core';
import { recordsIn, toggled } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { verifiedNativeCashierRole } from '@brivel/printing';
import { captureNativeSavedOrderAction } from '../action-guard';
import { offersOrderManagement } from '../delete-right';
import { midnightOf, type ListRights, type ListState, type OrdersTab } from './list-state';
import { readListedOrder, readOrderTypeChoices, type ListedOrder } from './listed-order';
import { manageActions } from './manage-actions';

const NO_ORDERS: ListState['orders'] = { saved: [], paid: [], deleted: [] };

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
  const today = () => midnightOf(device.clock.now());
  const store = createStore<ListState>({
    day: today(),
    orders: NO_ORDERS,
    loading: Boolean(storeId),
    refreshing: false,
    loadFailed: false,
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
  const capture = (orderId: number) => captureNativeSavedOrderAction(orderId, () => isOpen);

  async function load(kind: 'loading' | 'refreshing'): Promise<void> {
    if (!storeId) return;
    const holds = capture(0);
    const isNewest = loads.begin();
    const [from, to] = [getState().day, midnightOf(getState().day, 1)];
    setState({ [kind]: true });
    let orders: ListState['orders'] | null;
    try {
      const reply = await httpClient.get(`order/cashier/order-range/summary?from=${from}&to=${to}&storeId=${storeId}`);
      const active = recordsIn(reply).map((entry) => readListedOrder(entry, false));
      const asksOn = rights.seesDeleted && isNewest() && holds();
      const deleted = asksOn ? (await cashierApi.orderManagement.fetchDeleted({ storeId, from, to })).orders : [];
      orders = {
        saved: active.filter(({ paid }) => !paid),
        paid: active.filter(({ paid }) => paid),
        deleted: recordsIn(deleted).map((entry) => readListedOrder(entry, true)),
      };
    } catch {
      orders = null;
    }
    if (!isNewest() || !isOpen) return;
    // The session was written, but is the same person's, so nobody else will ask again.
    if (!holds()) return load(kind);

    const shown = orders ?? NO_ORDERS;
    // What isn't on the list any more must not be merged or deleted unseen.
    const selected = getState().selected.filter((id) => shown.saved.some((order) => order.id === id));
    setState({ orders: shown, selected, loadFailed: !orders, loading: false, refreshing: false });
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
    setState({ day, selected: [] });
    return load('loading');
  }

  function press({ id, paid, deleted }: ListedOrder): void {
    const { managing, selected } = getState();
    if (!managing || paid || deleted) return openOrder(id);
    setState({ selected: toggled(selected, id) });
  }

  const refresh = () => load('refreshing');
  return {
    getState,
    subscribe: store.subscribe,
    rights,
    today,
    start,
    /** Each time the list comes into view. What it showed stays meanwhile, and so does the place in it. */
    focus: () => void load('refreshing'),
    refresh,
    press,
    stepDay: (days: number) => showDay(Math.min(midnightOf(getState().day, days), today())),
    showToday: () => showDay(today()),
    setSearch: (search: string) => setState({ search }),
    setType: (typeId: number | null) => setState({ typeId }),
    setNote: (note: string) => setState({ note }),
    setTab: (tab: OrdersTab) => setState(tab === 'saved' ? { tab } : { tab, managing: false, selected: [] }),
    toggleManaging: () => setState({ managing: rights.mayMerge && !getState().managing, selected: [] }),
    ...manageActions({ store, rights, capture, refresh }),
  };
}

export type OrderListFlow = ReturnType<typeof createOrderListFlow>;
