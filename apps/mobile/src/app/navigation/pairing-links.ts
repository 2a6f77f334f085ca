import { buildSettings } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { menuBoardNavigationRef } from '../common';

function isPairingLink(link: string): boolean {
  const host = buildSettings.MENU_BOARD_PAIRING_HOST;
  const beginnings = ['brivel://menuboard/pair', ...(host ? [`https://${host}/pair/menuboard`] : [])];
  const lowerCase = link.toLowerCase();
  return beginnings.some((start) => lowerCase.startsWith(start) && /^($|[/?#])/.test(lowerCase.slice(start.length)));
}

/** The six characters that a menu board shows, or null for any other link. */
export function parseMenuBoardPairingCode(link: string | null | undefined): string | null {
  const written = link && isPairingLink(link) ? /[?&]code=([^&#]*)/i.exec(link)?.[1] : null;
  try {
    const code = decodeURIComponent(written ?? '').replace(/[^A-Za-z0-9]/g, '');
    return code.length === 6 ? code.toUpperCase() : null;
  } catch {
    // A malformed escape.
    return null;
  }
}

type Navigation = Pick<typeof menuBoardNavigationRef, 'isReady' | 'getRootState' | 'navigate'>;

/** Brings a pairing link's code to the page that completes the pairing. It waits while that page can't be reached. */
export function createPairingLinks(navigation: Navigation) {
  let pendingCode: string | null = null;
  let isInitialLinkHandled = false;

  function navigateToPendingMenuBoardPairing(): boolean {
    const code = pendingCode;
    if (!code || !navigation.isReady() || !navigation.getRootState()?.routeNames.includes('Main')) return false;
    pendingCode = null;
    // Over the hub, so that there is a way back. Without `pop`, open help would get a second register laid over it.
    navigation.navigate(
      'Main',
      { screen: 'Settings', params: { screen: 'MenuBoard', params: { code }, initial: false } },
      { pop: true },
    );
    return true;
  }

  /** `handler` answers true when it has taken the code. */
  function subscribeToMenuBoardPairingLinks(handler?: (code: string) => boolean): Stop {
    let isActive = true;

    function deliver(code: string | null): void {
      if (!code || handler?.(code)) return;
      pendingCode = code;
      navigateToPendingMenuBoardPairing();
    }

    async function deliverInitialLink(): Promise<void> {
      // An app that can't tell what started it was started plainly.
      const code = parseMenuBoardPairingCode(await device.links.initial().catch(() => null));
      if (!code || !isActive || isInitialLinkHandled) return;
      isInitialLinkHandled = true;
      deliver(code);
    }

    void deliverInitialLink();
    const stopListening = device.links.subscribe((link) => deliver(parseMenuBoardPairingCode(link)));
    return () => {
      isActive = false;
      stopListening();
    };
  }

  return { navigateToPendingMenuBoardPairing, subscribeToMenuBoardPairingLinks };
}

export const { navigateToPendingMenuBoardPairing, subscribeToMenuBoardPairingLinks } =
  createPairingLinks(menuBoardNavigationRef);
