import { captureOfflineOwner, createWriteChain, offlineStorage } from '@brivel/core';
import { asList, isRecord } from '@brivel/core/values';
import type { PosGuest } from '@brivel/records';

const GUEST_CACHE_KEY = 'native_cached_guests_v1';
const MAX_GUESTS = 500;

const onWriteChain = createWriteChain();

const isGuest = (value: unknown): value is PosGuest => isRecord(value) && typeof value.displayName === 'string';

const guestsIn = (stored: unknown): PosGuest[] => asList(stored).filter(isGuest);

/** The guests last seen on this device, the most recent first. */
export async function cachedGuests(): Promise<PosGuest[]> {
  return guestsIn(await offlineStorage.get(GUEST_CACHE_KEY));
}

/**
 * Writes take turns, so that overlapping searches don't lose each other's guests. Whoever had to wait for the guests
 * passes the `owner` that asked for them.
 */
export function cacheGuests(guests: readonly PosGuest[], owner = captureOfflineOwner()): Promise<void> {
  return onWriteChain(async () => {
    owner.assertCurrent();
    const ids = new Set(guests.map(({ id }) => id));
    const stored = await offlineStorage.getOrFail(GUEST_CACHE_KEY, owner.scope);
    const others = guestsIn(stored).filter(({ id }) => !ids.has(id));
    await offlineStorage.set(GUEST_CACHE_KEY, [...guests, ...others].slice(0, MAX_GUESTS), owner.scope);
  });
}
