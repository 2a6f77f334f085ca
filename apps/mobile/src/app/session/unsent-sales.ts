import { waitAtMost } from '@brivel/api';
import { authStore, getActiveOfflineRuntimeScope } from '@brivel/core';
import { hasUnsentNativeSale } from '@brivel/offline';

const READ_WAIT_MS = 500;

/** Whose sign-in this device's offline sales wait for; empty if none do. It neither fails nor holds up the leaving. */
export async function unsentSalesNotice(account = authStore.getState()): Promise<string> {
  const unsent = hasUnsentNativeSale(getActiveOfflineRuntimeScope(account));
  const isLeft = await waitAtMost(READ_WAIT_MS, unsent).catch(() => false);
  const person = account.profileName || 'the same person';
  return isLeft
    ? `Offline sales wait on this device. They are sent once ${person} signs in here again, at the same store.`
    : '';
}
