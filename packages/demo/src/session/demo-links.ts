import { errorMessage } from '@brivel/core/values';
import { device, type Fetch, type Stop } from '@brivel/device';
import type { MobileDemoSession } from './mobile-demo-session';
import { exchangeDemoToken } from './remote-demo';

const tokenOf = (url: string) =>
  url.startsWith('brivel://demo') ? /[?&](?:exchange|token)=([^&#]*)/.exec(url)?.[1] : null;

/** Null for anything but a demo link with a token. */
export async function exchangeDemoUrl(url: string, request?: Fetch): Promise<MobileDemoSession | null> {
  const token = tokenOf(url);
  return token ? exchangeDemoToken(decodeURIComponent(token), request) : null;
}

// The root subscribes anew after every switch. Looking again would lead whoever leaves a demo straight back into it.
let launchLinkTaken = false;

/** `mayFollow` is asked before anything is sent or stored: any web page can lead here. */
export function subscribeToDemoLinks(
  onSession: (session: MobileDemoSession) => void,
  onError: (message: string) => void,
  mayFollow: () => Promise<boolean> = async () => true,
): Stop {
  async function follow(link: string | Promise<string | null>): Promise<void> {
    try {
      const url = await link;
      if (!url || !tokenOf(url) || !(await mayFollow())) return;
      const session = await exchangeDemoUrl(url);
      if (session) onSession(session);
    } catch (error) {
      onError(errorMessage(error, 'Unable to start demo.'));
    }
  }

  if (!launchLinkTaken) {
    launchLinkTaken = true;
    void follow(device.links.initial());
  }
  return device.links.subscribe((url) => void follow(url));
}
