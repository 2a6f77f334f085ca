import { device } from '@brivel/device';
import { authStore } from '../account/auth-store';
import { parseJson } from '../values';
import { getActiveOfflineRuntimeScope } from './active-scope';
import { offlineStorage } from './offline-storage';
import { sessionStorageKey } from './scope-holder';

/**
 * What the device notes of the tickets of the store that is signed in at this moment. Whoever signs in there next goes on
 * with the open ticket, and needs its notes: its order would otherwise pass for another station's. Both operations fail
 * when storage does.
 */
export function ticketNotes(name: string) {
  const { tenantSlug, storeId } = authStore.getState();
  const scope = getActiveOfflineRuntimeScope();
  const key = sessionStorageKey(`brivel_restaurant_pos_notes:${tenantSlug}:${storeId}:${name}`);
  return {
    // Earlier versions kept them for each person, and an update may come while tickets are open.
    read: async (): Promise<unknown> =>
      parseJson(await device.storage.getItem(key)) ?? offlineStorage.getOrFail(name, scope),
    write: (notes: unknown): Promise<void> => device.storage.setItem(key, JSON.stringify(notes)),
  };
}
