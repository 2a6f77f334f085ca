import {
  authStore,
  createWriteChain,
  getActiveOfflineRuntimeScope,
  isOfflineRuntimeScopeActive,
  scopedOfflineStorageKey,
} from '@brivel/core';
import { asRecord, isRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { RestaurantCheckpoint } from '@brivel/records';
import {
  CHECKPOINT_KEY_MARK,
  checkpointKeyPrefix,
  type CheckpointScope,
  isRestaurantCheckpoint,
  restaurantCheckpointKey,
} from './checkpoint';

function signedInStore(): CheckpointScope | null {
  const { tenantSlug: tenant, storeId } = authStore.getState();
  return tenant && storeId ? { tenant, storeId } : null;
}

function isSignedInStore(tenant: string, storeId: number): boolean {
  const store = signedInStore();
  return store?.tenant === tenant && store.storeId === storeId;
}

async function removeGuestFrom(key: string): Promise<void> {
  const checkpoint = parseJson(await device.storage.getItem(key));
  const holders = [checkpoint, asRecord(checkpoint).draft].filter(isRecord);
  const withGuest = holders.filter(({ selectedGuest }) => selectedGuest != null);
  for (const holder of withGuest) holder.selectedGuest = null;
  if (withGuest.length > 0) await device.storage.setItem(key, JSON.stringify(checkpoint));
}

/** Copies of open tickets, one for each writing device, so that they outlast a lost page or a restart. */
export function createCheckpointStore() {
  const inTurn = createWriteChain();

  /** True when the draft is stored and its store is still the signed-in one. */
  async function mirrorRestaurantCheckpoint(checkpoint: unknown): Promise<boolean> {
    const store = signedInStore();
    if (!store || !isRestaurantCheckpoint(checkpoint, store)) return false;
    const scope = getActiveOfflineRuntimeScope();
    const key = scopedOfflineStorageKey(restaurantCheckpointKey(checkpoint), scope);

    return inTurn(async () => {
      const stored = await device.storage.getItem(key);
      const storedAt = Number(asRecord(parseJson(stored)).updatedAt);
      // One from the future was written before the clock was set back, and must not outlast the ticket.
      if (storedAt > checkpoint.updatedAt && storedAt <= device.clock.now()) return false;
      const text = JSON.stringify(checkpoint);
      if (text !== stored) await device.storage.setItem(key, text);
      return isSignedInStore(store.tenant, store.storeId) && isOfflineRuntimeScopeActive(scope);
    });
  }

  /** Leaves a newer draft of the same device alone. */
  async function removeRestaurantCheckpoint(tenant: string, storeId: number, deviceId: string, id: string) {
    if (!isSignedInStore(tenant, storeId)) return;
    const key = scopedOfflineStorageKey(restaurantCheckpointKey({ tenant, storeId, deviceId }));
    await inTurn(async () => {
      const stored = await device.storage.getItem(key);
      if (stored && asRecord(JSON.parse(stored)).id === id) await device.storage.removeItem(key);
    });
  }

  /** Those of the signed-in store, newest first. */
  async function readRestaurantCheckpoints(): Promise<RestaurantCheckpoint[]> {
    // Behind the writes that were asked for earlier, without holding up later ones.
    await inTurn(async () => undefined);
    const store = signedInStore();
    if (!store) return [];
    const prefix = scopedOfflineStorageKey(checkpointKeyPrefix(store));
    const keys = (await device.storage.getAllKeys()).filter((key) => key.startsWith(prefix));
    const stored = await Promise.all(keys.map(async (key) => parseJson(await device.storage.getItem(key))));
    return stored.filter((value) => isRestaurantCheckpoint(value, store)).sort((a, b) => b.updatedAt - a.updatedAt);
  }

  /** For the sign-out: the drafts of every owner stay, their guests go. */
  const scrubRestaurantCheckpointGuestIdentity = (): Promise<void> =>
    inTurn(async () => {
      const keys = (await device.storage.getAllKeys()).filter((key) => key.includes(CHECKPOINT_KEY_MARK));
      for (const key of keys) {
        // One draft that fails must not leave the guests' names in all the others.
        await removeGuestFrom(key).catch((error: unknown) => device.log.warn('A draft kept its guest.', error));
      }
    });

  return {
    mirrorRestaurantCheckpoint,
    removeRestaurantCheckpoint,
    readRestaurantCheckpoints,
    scrubRestaurantCheckpointGuestIdentity,
  };
}

export const {
  mirrorRestaurantCheckpoint,
  removeRestaurantCheckpoint,
  readRestaurantCheckpoints,
  scrubRestaurantCheckpointGuestIdentity,
} = createCheckpointStore();
