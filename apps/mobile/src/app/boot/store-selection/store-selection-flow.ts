import { authStore, createStore, holdSignIn, workspaceStore } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';

export interface StoreSelectionState {
  readonly applyingId: number | null;
  readonly error: string | null;
}

export function createStoreSelectionFlow() {
  const store = createStore<StoreSelectionState>({ applyingId: null, error: null });

  async function choose(storeId: number, onSelected: () => void): Promise<void> {
    if (store.getState().applyingId !== null) return;
    const isSameSignIn = holdSignIn();
    store.setState({ applyingId: storeId, error: null });
    try {
      // In this order, a failure can't open the new store with the old store's drawer.
      await workspaceStore.clearWorkspace();
      if (isSameSignIn()) await authStore.setStoreId(storeId);
      onSelected();
    } catch (error) {
      store.setState({ error: failureMessage(error, 'Could not select that store.') });
    }
    store.setState({ applyingId: null });
  }

  return { getState: store.getState, subscribe: store.subscribe, choose };
}
