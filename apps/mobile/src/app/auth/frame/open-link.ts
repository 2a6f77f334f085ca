import { currentTexts } from '@brivel/core';
import { device } from '@brivel/device';
import { toastMessage } from '@brivel/ui';
import { authTexts } from '../auth-texts';

/** A register may have no browser or mail app: the address is then shown, to be used elsewhere. */
export function openLink(url: string, shownAs = url): void {
  device.links.open(url).catch(() => toastMessage.errorToastWithClose(currentTexts(authTexts).linkFailed(shownAs)));
}
