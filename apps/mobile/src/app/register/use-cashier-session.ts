import { getActiveCashierSession, subscribeActiveCashierSession, type ActiveCashierSession } from '@brivel/core';
import { useSyncExternalStore } from 'react';

/** `select` must not build a new object. */
export function useCashierSession<Selected>(select: (session: ActiveCashierSession) => Selected): Selected {
  return useSyncExternalStore(subscribeActiveCashierSession, () => select(getActiveCashierSession()));
}
