import type { OfflineOwner } from '@brivel/core';
import type { PosGuest } from '@brivel/records';

/** Holds one guest, for the cashier, station and drawer that handed it over and for no one after them. */
function createSlot() {
  let entry: { readonly guest: PosGuest; readonly owner: OfflineOwner } | null = null;
  return {
    put(guest: PosGuest, owner: OfflineOwner): void {
      if (owner.isCurrent()) entry = { guest, owner };
    },
    take(): PosGuest | null {
      const taken = entry;
      entry = null;
      return taken?.owner.isCurrent() ? taken.guest : null;
    },
  };
}

/** What the guest screens leave for the register, which takes it when it is next shown. */
function createGuestHandoffs() {
  const toAttach = createSlot();
  const toRefresh = createSlot();
  return {
    setPendingGuestForPos: toAttach.put,
    consumePendingGuestForPos: toAttach.take,
    setPendingGuestUpdateForPos: toRefresh.put,
    consumePendingGuestUpdateForPos: toRefresh.take,
    clearPendingGuestHandoffs(): void {
      toAttach.take();
      toRefresh.take();
    },
  };
}

export const {
  setPendingGuestForPos,
  consumePendingGuestForPos,
  setPendingGuestUpdateForPos,
  consumePendingGuestUpdateForPos,
  clearPendingGuestHandoffs,
} = createGuestHandoffs();
