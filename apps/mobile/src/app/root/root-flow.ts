import { waitAtMost, WAIT_MS } from '@brivel/api';
import {
  authStore,
  createStore,
  createWriteChain,
  ensureMobileI18n,
  getActiveOfflineRuntimeScope,
  giveOlderEntriesToFirstSignIn,
  primeDeviceIdentity,
  type I18n,
} from '@brivel/core';
import {
  requestDemoSessionActivation,
  resetMobileDemoSession,
  subscribeToDemoSessionActivations,
  type MobileDemoSession,
} from '@brivel/demo';
import { device, type Stop } from '@brivel/device';
import { syncProcessor } from '@brivel/offline';
import { showToast } from '@brivel/ui';
import type { QueryClient } from '@tanstack/react-query';
import { followExpiry, subscribeToDemoSignOuts } from '../session';
import { fallBackTo, switchOwner, type Owner, type SwitchOutcome } from './owner-switch';
import { createQueryClient } from './query-client';
import { loadStoredOwner } from './stored-owner';

export type PendingSwitch =
  | { readonly kind: 'enter-demo'; readonly session: MobileDemoSession }
  | { readonly kind: 'exit-demo' };

export interface RootState {
  readonly i18n: I18n | null;
  /** Localisation could not start, and without it no screen can. */
  readonly fatal: Error | null;
  /** Start-up has ended and no switch is pending. Screens are mounted only then. */
  readonly bootReady: boolean;
  readonly demoSession: MobileDemoSession | null;
  readonly queryClient: QueryClient;
  readonly pendingSwitch: PendingSwitch | null;
}

function showSwitchFailure(error: unknown): void {
  const text2 = error instanceof Error ? error.message : 'Unable to switch demo sessions.';
  showToast({ type: 'error', text1: 'Demo session error', text2 });
}

/** Starts the app in its order, and moves it between the real business and a demo. */
export function createRootFlow() {
  const store = createStore<RootState>({
    i18n: null,
    fatal: null,
    bootReady: false,
    demoSession: null,
    queryClient: createQueryClient(),
    pendingSwitch: null,
  });
  const inTurn = createWriteChain();
  let running = false;
  /** Runs ahead of the shown `demoSession` when a switch was overtaken by a newer one. */
  let owner: Owner = null;

  function freshQueryClient(): QueryClient {
    store.getState().queryClient.clear();
    return createQueryClient();
  }

  /** A sign-out or another store needs no switch, but the next account must not find this one's replies. */
  function clearQueriesWithAccount(): Stop {
    // All accounts that have no store yet share one scope, so the sign-in counts too.
    const accountKey = () => JSON.stringify([getActiveOfflineRuntimeScope().key, authStore.getState().loginIdentity]);
    let key = accountKey();
    return authStore.subscribe(() => {
      const previousKey = key;
      key = accountKey();
      if (key !== previousKey) store.getState().queryClient.clear();
    });
  }

  /** `request` is null for start-up. */
  function settle(request: PendingSwitch | null, outcome: SwitchOutcome): void {
    owner = outcome.owner;
    if (!running || store.getState().pendingSwitch !== request) return;
    const queryClient = request || owner ? freshQueryClient() : store.getState().queryClient;
    store.setState({ demoSession: owner, queryClient, pendingSwitch: null, bootReady: true });
    if (outcome.failure) showSwitchFailure(outcome.failure.error);
  }

  async function startUp(): Promise<SwitchOutcome> {
    const session = await loadStoredOwner();
    try {
      await primeDeviceIdentity();
    } catch (error) {
      device.log.warn('The id of this device could not be loaded.', error);
      // Reading a stored demo has already turned the service's answers over to it.
      if (session) return fallBackTo(null, error);
    }
    return session && running ? switchOwner(null, session) : { owner: null };
  }

  function requestSwitch(pendingSwitch: PendingSwitch): void {
    store.setState({ bootReady: false, pendingSwitch });
  }

  const exitDemo = (): void => requestSwitch({ kind: 'exit-demo' });

  function start(): Stop {
    running = true;
    void inTurn(async () => settle(null, await startUp()));
    const subscriptions = [
      subscribeToDemoSessionActivations((session) => requestSwitch({ kind: 'enter-demo', session })),
      subscribeToDemoSignOuts(exitDemo),
      clearQueriesWithAccount(),
      giveOlderEntriesToFirstSignIn(),
      followExpiry(() => store.getState().bootReady),
    ];
    ensureMobileI18n().then(
      (i18n) => store.setState({ i18n }),
      (cause: unknown) => store.setState({ fatal: new Error('Localisation could not be started.', { cause }) }),
    );
    return () => {
      running = false;
      for (const stop of subscriptions) stop();
    };
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start,

    /** Call it once the screens are gone: they would go on working for the owner who is leaving. */
    performSwitch: (request: PendingSwitch): Promise<void> =>
      inTurn(async () => {
        // A pass under way may finish for the business that it began with. One that nothing answers ends with the owner,
        // and is taken up again when the business comes back.
        await waitAtMost(WAIT_MS.staff, syncProcessor.waitUntilIdle()).catch(() => undefined);
        if (!running || store.getState().pendingSwitch !== request) return;
        settle(request, await switchOwner(owner, request.kind === 'enter-demo' ? request.session : null));
      }),

    exitDemo,

    async resetDemo(session: MobileDemoSession): Promise<void> {
      requestDemoSessionActivation(await resetMobileDemoSession(session));
    },
  };
}

export type RootFlow = ReturnType<typeof createRootFlow>;
