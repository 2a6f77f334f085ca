import { captureOfflineOwner, createWriteChain, offlineStorage } from '@brivel/core';
import { asList, isRecord } from '@brivel/core/values';
import type { PosGuest } from '@brivel/records';
import { medicalCardId, rawGuest } from '@brivel/sale-rules';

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
 * The service's lists don't have the state's last word on a patient's card and balance, by which they are sold to without
 * a connection.
 */
function withLastVerification(guest: PosGuest, known: PosGuest | undefined): PosGuest {
  const info = rawGuest(guest).userOtherInfoModel;
  const knownInfo = rawGuest(known).userOtherInfoModel;
  const isNewer = (knownInfo?.medicalBalanceCheckedAt ?? 0) > (info?.medicalBalanceCheckedAt ?? 0);
  if (!isNewer || medicalCardId({ selectedGuest: guest }) !== knownInfo?.medicalVerificationCardId) return guest;
  const verification = Object.entries(knownInfo).filter(([name]) => name.startsWith('medical'));
  const userOtherInfoModel = { ...info, ...Object.fromEntries(verification) };
  return { ...guest, rawGuest: { id: guest.id, ...guest.rawGuest, userOtherInfoModel } };
}

/**
 * Writes take turns, so that overlapping searches don't lose each other's guests. Whoever had to wait for the guests
 * passes the `owner` that asked for them.
 */
export function cacheGuests(guests: readonly PosGuest[], owner = captureOfflineOwner()): Promise<void> {
  return onWriteChain(async () => {
    owner.assertCurrent();
    const known = new Map(
      guestsIn(await offlineStorage.getOrFail(GUEST_CACHE_KEY, owner.scope)).map((guest) => [guest.id, guest]),
    );
    const given = guests.map((guest) => withLastVerification(guest, known.get(guest.id)));
    for (const { id } of guests) known.delete(id);
    await offlineStorage.set(GUEST_CACHE_KEY, [...given, ...known.values()].slice(0, MAX_GUESTS), owner.scope);
  });
}

/** For one who was deleted: without a connection they would still be found, and sold to. */
export function forgetGuest(guestId: number, owner = captureOfflineOwner()): Promise<void> {
  return onWriteChain(async () => {
    owner.assertCurrent();
    const known = guestsIn(await offlineStorage.getOrFail(GUEST_CACHE_KEY, owner.scope));
    const others = known.filter(({ id }) => id !== guestId);
    if (others.length < known.length) await offlineStorage.set(GUEST_CACHE_KEY, others, owner.scope);
  });
}
