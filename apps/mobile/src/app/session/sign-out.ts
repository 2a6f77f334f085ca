import { dropOwnerlessReports, sessionRepository, waitAtMost } from '@brivel/api';
import {
  apiRuntimeConfig,
  authStore,
  createChangeSignal,
  createExclusive,
  forgetLeftRegister,
  isProductionOfflineRuntime,
} from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { clearPendingGuestHandoffs } from '@brivel/guests';
import { scrubRestaurantCheckpointGuestIdentity } from '@brivel/offline';
import { toastMessage } from '@brivel/ui/messages';
import { unsentSalesNotice } from './unsent-sales';

/** Long enough for the logout to leave with its cookies, and over before the next person has typed an address. */
const LOGOUT_WAIT_MS = 2000;

/** The session is over whatever fails here, and the next start without a token clears what was left. */
async function finishQuietly(work: readonly Promise<unknown>[]): Promise<void> {
  for (const outcome of await Promise.allSettled(work)) {
    if (outcome.status === 'rejected') device.log.warn('A part of the session could not be cleared.', outcome.reason);
  }
}

/** Never fails. The device has one jar, so the end of a demo's session leaves it to the real account. */
export async function forgetServiceCookies(): Promise<void> {
  if (isProductionOfflineRuntime()) await finishQuietly([device.http.clearCookies()]);
}

async function logOut(): Promise<void> {
  // The device signs out whether or not the service hears of it.
  await waitAtMost(LOGOUT_WAIT_MS, sessionRepository.revokeSession()).catch(() => undefined);
  await forgetServiceCookies();
}

/** Every way in which a sign-in ends. None of them fails, and every screen sees the end at once. */
function createSignOut() {
  const clearing = createExclusive();
  const demoExits = createChangeSignal();
  const keepers = new Set<symbol>();

  /** All that belongs to whoever was signed in goes here: the next sign-in may be another business's. */
  function forgetPerson(): Promise<void> {
    const release = clearing.take();
    try {
      clearPendingGuestHandoffs();
      return finishQuietly([authStore.clearAuth(), dropOwnerlessReports(), scrubRestaurantCheckpointGuestIdentity()]);
    } finally {
      release?.();
    }
  }

  async function clearEndedSession(): Promise<void> {
    await Promise.all([forgetPerson(), forgetServiceCookies()]);
  }

  return {
    /** The person signs out. A demo has no login to return to, so it is left instead. */
    async clearMobileSession(): Promise<void> {
      if (!isProductionOfflineRuntime()) return demoExits.notify();
      // The logout first, so that it still carries the credentials that it revokes.
      await Promise.all([logOut(), forgetPerson(), finishQuietly([forgetLeftRegister()])]);
    },

    /** Without a logout, for when the next person has signed in already and the cookies are theirs. */
    forgetPerson,

    subscribeToDemoSignOuts: demoExits.subscribe,

    /**
     * After the stored account was loaded: without its token, the rest of it must not pass to the next person. One that
     * couldn't be read stays for the next start, unless somebody signs in before.
     */
    async clearUnlessSignedIn(): Promise<void> {
      const { isAuthenticated, isUnread } = authStore.getState();
      if (isAuthenticated || isUnread) return;
      // The web view shares the cookies, and the web register may still be signed in by them.
      await (apiRuntimeConfig.webAppBaseUrl ? forgetPerson() : clearEndedSession());
    },

    /** A refusal of the service ends only the account; this ends the rest. A change of owner is no such end. */
    followExpiry: (isOwnerSettled: () => boolean): Stop =>
      authStore.subscribe((account, previous) => {
        const hasEnded = previous.isAuthenticated && !account.isAuthenticated;
        if (!hasEnded || clearing.isTaken() || keepers.size > 0 || !isOwnerSettled()) return;
        // The screen that could have said so has just given way to the login. The web register has its own.
        if (!apiRuntimeConfig.webAppBaseUrl)
          void unsentSalesNotice(previous).then((unsent) =>
            toastMessage.warningToastWith10Seconds(`Session expired. Please sign in again. ${unsent}`.trim()),
          );
        void clearEndedSession();
      }),

    /** While the web register owns the session, it is the one to say whether an expiry is the end. */
    keepRegisterPastExpiry(): Stop {
      const keeper = Symbol();
      keepers.add(keeper);
      return () => void keepers.delete(keeper);
    },
  };
}

export const {
  clearMobileSession,
  forgetPerson,
  subscribeToDemoSignOuts,
  clearUnlessSignedIn,
  followExpiry,
  keepRegisterPastExpiry,
} = createSignOut();
