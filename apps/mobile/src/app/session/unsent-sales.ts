import { waitAtMost } from '@brivel/api';
import { authStore, getActiveOfflineRuntimeScope, type AuthState } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { hasUnsentNativeSale } from '@brivel/offline';
import { toastMessage } from '@brivel/ui/messages';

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

/** The web register signs people in and out by itself, so whoever takes it over is told. */
export function tellNextPersonOfUnsentSales(): Stop {
  const personOf = ({ tenantSlug, profileId }: AuthState) => JSON.stringify([tenantSlug?.toLowerCase(), profileId]);
  let last = authStore.getState();
  return authStore.subscribe((account) => {
    // Between two sign-ins, and until the next person's profile has come, nobody is there to be told.
    if (!getActiveOfflineRuntimeScope(account).ownerKey) return;
    const previous = last;
    last = account;
    if (personOf(previous) === personOf(account)) return;
    void unsentSalesNotice(previous).then((notice) => notice && toastMessage.warningToastWith10Seconds(notice));
  });
}
