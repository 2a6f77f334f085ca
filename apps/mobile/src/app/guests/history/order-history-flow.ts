import { cashierApi, type GuestOrderSummary } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';
import { isRecord } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { GuestRecord } from '@brivel/records';
import { fetchGuestOrders } from '../guest-book';

interface OrderHistoryState {
  readonly guest: GuestRecord | null;
  readonly orders: readonly GuestOrderSummary[];
  readonly loading: boolean;
  readonly refreshing: boolean;
  readonly error: string;
}

/** The orders of whichever guest the service finds under this number. */
export function createOrderHistoryFlow(mobile: string) {
  const store = createStore<OrderHistoryState>({
    guest: null,
    orders: [],
    loading: true,
    refreshing: false,
    error: '',
  });
  const loads = createLatest();

  async function load(refreshing: boolean): Promise<void> {
    const isNewest = loads.begin();
    store.setState({ error: '', refreshing });
    try {
      const guest = mobile.trim() ? ((await cashierApi.guests.getByMobileNumber(mobile)) ?? null) : null;
      if (!isNewest()) return;
      if (guest !== null && !isRecord(guest)) throw new Error('The reply names no guest.');
      // One guest's orders must not stand under another's name, should their own fail to load.
      const isOther = guest?.id != null && guest.id !== store.getState().guest?.id;
      store.setState({ guest, ...(isOther && { orders: [] }) });
      if (guest?.id == null) return;
      const orders = await fetchGuestOrders(guest.id);
      if (isNewest()) store.setState({ orders });
    } catch {
      if (isNewest()) store.setState({ error: 'Could not load order history for this guest.' });
    } finally {
      if (isNewest()) store.setState({ loading: false, refreshing: false });
    }
  }

  function start(): Stop {
    void load(false);
    return loads.cancel;
  }

  return { getState: store.getState, subscribe: store.subscribe, start, refresh: () => void load(true) };
}
