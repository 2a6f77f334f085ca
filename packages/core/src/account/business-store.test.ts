import { expect, test, vi } from 'vitest';
import { createBrivelStore } from './business-store';

test('a refresh selects a store with its menu, and a failed one keeps that selection', async () => {
  const persistStoreId = vi.fn();
  const onError = vi.fn().mockRejectedValue(new Error('no screen to tell'));
  const load = vi.fn(async () => ({
    profile: { storeId: 5 },
    basicInfo: {},
    stores: [
      { id: 4, menuId: 40 },
      { id: 5, menuId: 50 },
    ],
  }));
  const store = createBrivelStore(
    { getPersistedStoreId: () => 4, persistStoreId },
    load,
    (_, own, held) => own ?? held,
    onError,
  );
  expect(store.getState()).toMatchObject({ selectedStoreId: 4, menuIdForSelectedStore: null });

  await store.refresh();
  expect(store.getState()).toMatchObject({ selectedStoreId: 5, menuIdForSelectedStore: 50, loading: false });
  store.setSelectedStoreId(4);
  expect(persistStoreId.mock.calls).toEqual([[5], [4]]);

  load.mockRejectedValue('offline');
  await store.refresh();
  const bootstrapError = new Error('offline');
  expect(store.getState()).toMatchObject({
    profile: null,
    stores: [],
    menuIdForSelectedStore: 40,
    bootstrapError,
    loading: false,
  });
  expect(onError).toHaveBeenCalledWith(bootstrapError);
});
