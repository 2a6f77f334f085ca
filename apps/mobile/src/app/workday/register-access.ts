import {
  actingCashierId,
  authStore,
  currentRegisterScope,
  getNativeRegisterAccess,
  nativeRegisterAuthorized,
  subscribeActiveCashierSession,
  subscribeNativeRegisterAccess,
} from '@brivel/core';
import type { Stop } from '@brivel/device';
import { useSyncExternalStore } from 'react';

/** Unlocked for this sign-in, store and cashier, however long it has been idle. */
export function isUnlocked(): boolean {
  const { locked, scope, cashierId } = getNativeRegisterAccess();
  return !locked && scope === currentRegisterScope() && cashierId === actingCashierId();
}

/** Unlocked, and within the idle limit. */
export const isAuthorized = (): boolean => nativeRegisterAuthorized(currentRegisterScope(), actingCashierId());

/** This very employee still works this very register. */
export const isWorkedBy = (scope: string, userId: number): boolean =>
  currentRegisterScope() === scope && actingCashierId() === userId && isAuthorized();

export function subscribeRegisterAccess(listener: () => void): Stop {
  const stops = [authStore.subscribe, subscribeActiveCashierSession, subscribeNativeRegisterAccess].map((subscribe) =>
    subscribe(listener),
  );
  return () => stops.forEach((stop) => stop());
}

/** Draws again only when the answer changes, not at every touch that the access store records. */
export function useRegisterAccess<Value>(read: () => Value): Value {
  return useSyncExternalStore(subscribeRegisterAccess, read);
}

/** Whether the screens must be out of reach, while the gate is enabled. */
export const useRegisterCovered = (gateEnabled: boolean): boolean => !useRegisterAccess(isAuthorized) && gateEnabled;
