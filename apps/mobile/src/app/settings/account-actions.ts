import { currentTexts, holdSignIn, mobileBuildConfig } from '@brivel/core';
import { device } from '@brivel/device';
import { clearMobileSession } from '../session/clear-mobile-session';
import { accountTexts } from './settings-texts';

export async function confirmSignOut(): Promise<void> {
  const texts = currentTexts(accountTexts);
  const isSameSignIn = holdSignIn();
  const answer = await device.dialogs.show({
    title: texts.confirmTitle,
    message: texts.confirmMessage,
    buttons: [
      { text: texts.stay, answer: 'stay', style: 'cancel' },
      { text: texts.signOut, answer: 'sign-out', style: 'destructive' },
    ],
    dismissAnswer: 'stay',
  });
  // The question outlasts its screen. A demo that ran out meanwhile has put the real account in its place.
  if (answer === 'sign-out' && isSameSignIn()) await clearMobileSession();
}

async function sayWhomToAsk(): Promise<void> {
  const texts = currentTexts(accountTexts);
  await device.dialogs.show({
    title: texts.deletionTitle,
    message: texts.deletionAdvice,
    buttons: [{ text: texts.ok, answer: 'ok' }],
    dismissAnswer: 'ok',
  });
}

export function openAccountDeletionInformation(): Promise<void> {
  const address = mobileBuildConfig.accountDeletionUrl;
  return address ? device.links.open(address).catch(sayWhomToAsk) : sayWhomToAsk();
}
