import { cashierApi, parseCashSalesAmount } from '@brivel/api';
import { authStore, connectivityStore, getActiveCashierSession } from '@brivel/core';
import type { Holdings } from '../state/holdings';
import { storeIdOf } from '../state/store-facts';

const REFRESH_EVERY_MS = 60_000;

export interface RestaurantPosSessionCash {
  /** Null while no amount is known. */
  readonly getSessionCashSales: () => number | null;
  /** Never fails. */
  readonly refreshSessionCash: () => Promise<void>;
}

/** The cash that the signed-in profile has taken at the open store, as the service's report counts it. */
export function createRestaurantPosSessionCash({ reactor, snapshotRef }: Holdings): RestaurantPosSessionCash {
  let sessionCashSales: number | null = null;
  const currentStoreId = () => storeIdOf(snapshotRef.current);
  const currentProfileId = () => authStore.getState().profileId ?? getActiveCashierSession().profileId;

  function show(amount: number | null): void {
    if (amount === sessionCashSales) return;
    sessionCashSales = amount;
    reactor.wake();
  }

  async function refreshSessionCash(): Promise<void> {
    const storeId = currentStoreId();
    const profileId = currentProfileId();
    if (storeId === null || profileId === null) return show(null);
    if (!connectivityStore.isConnected()) return;
    try {
      const reply = await cashierApi.reports.getCashierSessionCash(storeId, profileId);
      if (storeId === currentStoreId() && profileId === currentProfileId()) show(parseCashSalesAmount(reply));
    } catch {
      // The amount is for information only: the last one stays until the next read.
    }
  }

  reactor.react(
    () => [connectivityStore.isConnected(), currentStoreId(), authStore.getState().profileId],
    (run, [online]) => {
      void refreshSessionCash();
      if (online) run.every(REFRESH_EVERY_MS, () => void refreshSessionCash());
    },
  );

  return { getSessionCashSales: () => sessionCashSales, refreshSessionCash };
}
