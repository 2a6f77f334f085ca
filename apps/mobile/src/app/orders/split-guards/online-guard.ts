import { connectivityStore, tell, useStore } from '@brivel/core';

/** Whether a split may be saved or charged now. Says why not. */
export function canSplit(): boolean {
  if (connectivityStore.isConnected()) return true;
  void tell('Online Required', 'Split payments require an active internet connection. Please try again when online.');
  return false;
}

/** No caller in the app. */
export function useSplitPaymentGuard() {
  const isOnline = useStore(connectivityStore, () => connectivityStore.isConnected());
  return { canSplit, isOnline };
}
