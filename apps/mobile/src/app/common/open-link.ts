import { device } from '@brivel/device';
import { toastMessage } from '@brivel/ui';

/** A register may have no browser or mail app: the address is then shown, to be used elsewhere. */
export function openLink(url: string, shownAs = url): void {
  device.links.open(url).catch(() => toastMessage.errorToastWithClose(`Nothing on this device can open ${shownAs}.`));
}
