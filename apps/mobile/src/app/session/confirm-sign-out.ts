import { askToConfirm, getActiveOfflineRuntimeScope, holdSignIn, isProductionOfflineRuntime, tell } from '@brivel/core';
import { nativeOfflineReturnBlocker } from '@brivel/offline';
import { reviewCardsBeforeSignOut, type SignOutReview } from '@brivel/payments';
import { clearMobileSession } from './sign-out';
import { unsentSalesNotice } from './unsent-sales';

const PENDING_UPLOADS_STAY =
  'Save the current ticket first. Pending uploads remain on this device and require the same workspace to reconnect. Do not uninstall or clear app data.';

/** Without a store or a profile nothing can be sold, and there is no ledger to ask. */
async function deviceWork(): Promise<SignOutReview> {
  const hasNoOwner = isProductionOfflineRuntime() && !getActiveOfflineRuntimeScope().ownerKey;
  const blocker = hasNoOwner ? null : await nativeOfflineReturnBlocker();
  return hasNoOwner || blocker ? { blocker, warning: null } : reviewCardsBeforeSignOut();
}

const UNCONFIRMED = 'Session safety could not be confirmed. Try again after reviewing the register.';

/** Why whoever is signed in may not leave the device to somebody else yet, or null. Never fails. */
export const signOutBlocker = (): Promise<string | null> =>
  deviceWork().then(
    ({ blocker }) => blocker,
    () => UNCONFIRMED,
  );

/** Answers why the device may not sign out, or null when it has or the person chose to stay. */
async function signOutUnlessBlocked(): Promise<string | null> {
  const isSameSignIn = holdSignIn();
  const { blocker: blockedBefore, warning } = await deviceWork();
  if (blockedBefore) return blockedBefore;

  const isConfirmed = await askToConfirm({
    title: 'Sign out of this device?',
    message: [warning, await unsentSalesNotice(), PENDING_UPLOADS_STAY].filter(Boolean).join('\n\n'),
    confirm: 'Sign out',
    cancel: 'Stay signed in',
    destructive: true,
  });
  // The question outlasts its screen. A demo that ran out meanwhile has put the real account in its place.
  if (!isConfirmed || !isSameSignIn()) return null;

  // A sale may have begun while the question stood open.
  const { blocker: blockedNow } = await deviceWork();
  if (!blockedNow) await clearMobileSession();
  return blockedNow;
}

/** For wherever a register may be open, or have been. */
export async function confirmSignOut(): Promise<void> {
  const refusal = await signOutUnlessBlocked().catch(() => UNCONFIRMED);
  if (refusal) await tell('Review device work', refusal);
}
