import { cashierApi, parseCashSalesAmount } from '@brivel/api';
import { authStore, connectivityStore, createStore, getActiveCashierSession, type ReadableStore } from '@brivel/core';
import type { BootstrapSnapshot } from '@brivel/records';

const REFRESH_EVERY_MS = 60_000;

export interface SessionCashParts {
  readonly register: ReadableStore<{ readonly snapshot: BootstrapSnapshot | null }>;
}

export interface SessionCashState {
  /** Null while no amount is known. */
  readonly sessionCashSales: number | null;
}

export interface RestaurantPosSessionCash extends ReadableStore<SessionCashState> {
  /** Follows the store, the profile and the connection until the answer is called. */
  readonly start: () => () => void;
  /** Never fails. */
  readonly refreshSessionCash: () => Promise<void>;
}

/** The cash that the signed-in profile has taken at the open store, as the service's report counts it. */
export function createRestaurantPosSessionCash({ register }: SessionCashParts): RestaurantPosSessionCash {
  const cash = createStore<SessionCashState>({ sessionCashSales: null });
  const currentStoreId = () => register.getState().snapshot?.storeContext?.id ?? null;
  const currentProfileId = () => authStore.getState().profileId ?? getActiveCashierSession().profileId;

  function show(sessionCashSales: number | null): void {
    if (sessionCashSales !== cash.getState().sessionCashSales) cash.setState({ sessionCashSales });
  }

  async function refreshSessionCash(): Promise<void> {
    const storeId = currentStoreId();
    const profileId = currentProfileId();
    if (storeId == null || profileId == null) return show(null);
    if (!connectivityStore.isConnected()) return;
    try {
      const reply = await cashierApi.reports.getCashierSessionCash(storeId, profileId);
      if (storeId === currentStoreId() && profileId === currentProfileId()) show(parseCashSalesAmount(reply));
    } catch {
      // The amount is for information only: the last one stays until the next read.
    }
  }

  function start(): () => void {
    let timer: ReturnType<typeof setInterval> | undefined;
    let seen: string | undefined;

    function follow(): void {
      const online = connectivityStore.isConnected();
      const situation = `${currentStoreId()}:${authStore.getState().profileId}:${online}`;
      if (situation === seen) return;
      seen = situation;
      if (online) {
        timer ??= setInterval(() => void refreshSessionCash(), REFRESH_EVERY_MS);
      } else {
        clearInterval(timer);
        timer = undefined;
      }
      void refreshSessionCash();
    }

    const stops = [register.subscribe(follow), authStore.subscribe(follow), connectivityStore.subscribe(follow)];
    follow();
    return () => {
      for (const stop of stops) stop();
      clearInterval(timer);
    };
  }

  return { getState: cash.getState, subscribe: cash.subscribe, start, refreshSessionCash };
}
