import { askToConfirm, getActiveOfflineRuntimeScope, holdSignIn, isProductionOfflineRuntime, tell } from '@brivel/core';
import { nativeOfflineReturnBlocker } from '@brivel/offline';
import { clearMobileSession } from './sign-out';

/** Without a store or a profile nothing can be sold, and there is no ledger to ask. */
async function deviceWork(): Promise<string | null> {
  const hasNoOwner = isProductionOfflineRuntime() && !getActiveOfflineRuntimeScope().ownerKey;
  return hasNoOwner ? null : nativeOfflineReturnBlocker();
}

/** Answers why the device may not sign out, or null when it has or the person chose to stay. */
async function signOutUnlessBlocked(): Promise<string | null> {
  const isSameSignIn = holdSignIn();
  const blockedBefore = await deviceWork();
  if (blockedBefore) return blockedBefore;

  const isConfirmed = await askToConfirm({
    title: 'Sign out of this device?',
    message:
      'Save the current ticket first. Pending uploads remain on this device and require the same workspace to reconnect. Do not uninstall or clear app data.',
    confirm: 'Sign out',
    cancel: 'Stay signed in',
    destructive: true,
  });
  // The question outlasts its screen. A demo that ran out meanwhile has put the real account in its place.
  if (!isConfirmed || !isSameSignIn()) return null;

  // A sale may have begun while the question stood open.
  const blockedNow = await deviceWork();
  if (!blockedNow) await clearMobileSession();
  return blockedNow;
}

/** For wherever a register may be open, or have been. */
export async function confirmSignOut(): Promise<void> {
  const refusal = await signOutUnlessBlocked().catch(
    () => 'Session safety could not be confirmed. Try again after reviewing the register.',
  );
  if (refusal) await tell('Review device work', refusal);
}
