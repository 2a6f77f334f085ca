import { holdSignIn, mobileBuildConfig } from '@brivel/core';
import { device } from '@brivel/device';
import { nativeOfflineReturnBlocker } from '@brivel/offline';
import { clearMobileSession } from '../session';

async function tell(title: string, message: string): Promise<void> {
  await device.dialogs.show({ title, message, buttons: [{ text: 'OK', answer: 'ok' }], dismissAnswer: 'ok' });
}

/** Answers why the device may not sign out, or null when it has or the person chose to stay. */
async function signOutUnlessBlocked(): Promise<string | null> {
  const isSameSignIn = holdSignIn();
  const blockedBefore = await nativeOfflineReturnBlocker();
  if (blockedBefore) return blockedBefore;

  const answer = await device.dialogs.show({
    title: 'Sign out of this device?',
    message:
      'Save the current ticket first. Pending uploads remain on this device and require the same workspace to reconnect. Do not uninstall or clear app data.',
    buttons: [
      { text: 'Stay signed in', answer: 'stay', style: 'cancel' },
      { text: 'Sign out', answer: 'sign-out', style: 'destructive' },
    ],
    dismissAnswer: 'stay',
  });
  // The question outlasts its screen. A demo that ran out meanwhile has put the real account in its place.
  if (answer !== 'sign-out' || !isSameSignIn()) return null;

  // A sale may have begun while the question stood open.
  const blockedNow = await nativeOfflineReturnBlocker();
  if (!blockedNow) await clearMobileSession();
  return blockedNow;
}

export async function confirmSignOut(): Promise<void> {
  const refusal = await signOutUnlessBlocked().catch(
    () => 'Session safety could not be confirmed. Try again after reviewing the register.',
  );
  if (refusal) await tell('Review device work', refusal);
}

const sayWhomToAsk = () => tell('Account deletion', 'Contact Brivel support to request account deletion.');

export function openAccountDeletionInformation(): Promise<void> {
  const address = mobileBuildConfig.accountDeletionUrl;
  return address ? device.links.open(address).catch(sayWhomToAsk) : sayWhomToAsk();
}
