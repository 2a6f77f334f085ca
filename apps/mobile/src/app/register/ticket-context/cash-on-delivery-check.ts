import { brivelApi } from '@brivel/api';
import { createLatest, createStore } from '@brivel/core';

interface CheckState {
  readonly phase: 'loading' | 'ready' | 'error';
  /** The store that was confirmed to offer it. */
  readonly enabledAt: number | null;
}

/** Asks whether a store lets its drivers collect cash. Until it says so, it doesn't. */
export function createCashOnDeliveryCheck() {
  const store = createStore<CheckState>({ phase: 'loading', enabledAt: null });
  const checks = createLatest();

  async function ask(storeId: number | null): Promise<void> {
    const isCurrent = checks.begin();
    store.setState({ phase: storeId ? 'loading' : 'error', enabledAt: null });
    if (!storeId) return;
    try {
      const options = await brivelApi.driverSetup.paymentOptions(storeId);
      const isEnabled = options?.storeId === storeId && options.cashOnDeliveryEnabled === true;
      if (isCurrent()) store.setState({ phase: 'ready', enabledAt: isEnabled ? storeId : null });
    } catch {
      // The panel offers a retry, whatever the reason was.
      if (isCurrent()) store.setState({ phase: 'error' });
    }
  }

  return { getState: store.getState, subscribe: store.subscribe, ask, stop: checks.cancel };
}
