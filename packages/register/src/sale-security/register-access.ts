/*
 * Tells whether the current register scope is unlocked for a cashier.
 */
import { currentRegisterScope, nativeRegisterAuthorized } from '@brivel/core';

export function isRegisterUnlockedFor(cashierId: number | null): boolean {
  return nativeRegisterAuthorized(currentRegisterScope(), cashierId);
}
