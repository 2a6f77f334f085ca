import type { Links } from '../device.types';
import { createListeners } from '../listeners';

const APP_SCHEME = 'brivel:';
const WEB_SCHEMES = ['http:', 'https:'];
const CONTACT_SCHEMES = ['mailto:', 'tel:', 'sms:'];

/** Takes `?link=…` out of the address: it may carry a one-time token, and a reload is no second launch. */
function takeLaunchLink(): string | null {
  const address = new URL(location.href);
  const link = address.searchParams.get('link');
  if (link === null) return null;
  address.searchParams.delete('link');
  history.replaceState(history.state, '', address);
  return link || null;
}

function openTab(url: string): void {
  // Not "noopener", under which a blocked tab can't be told from an opened one.
  const tab = window.open(url, '_blank');
  if (!tab) throw new Error('The browser blocked the new tab. Allow pop-ups for this page and try again.');
  tab.opener = null;
}

export function createLinks(): Links {
  const launchLink = takeLaunchLink();
  const incoming = createListeners<string>();
  return {
    async open(url) {
      const { protocol } = new URL(url);
      if (protocol === APP_SCHEME) incoming.emit(url);
      else if (WEB_SCHEMES.includes(protocol)) openTab(url);
      else if (CONTACT_SCHEMES.includes(protocol)) location.assign(url);
      else throw new Error('Nothing on this device can open that link.');
    },
    initial: async () => launchLink,
    subscribe: incoming.subscribe,
  };
}
