import { givenUp, requestDeadline, WAIT_MS, type RequestDeadline } from '@brivel/api';
import {
  authStore,
  connectivityStore,
  createChangeSignal,
  createLatest,
  createStore,
  signInKey,
  workspaceStore,
  type AuthState,
  type BootGateStep,
} from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { subscribeToStoreLoss } from '@brivel/register';
import { bootStep, NO_BOOT_FACTS, NO_OWNER_READING, ownerStatusFor, type BootState } from './boot-state';
import { readBootFacts } from './read-boot-facts';
import { recoverMissingProfile } from './recover-profile';
import { stepsPassed } from './steps-passed';

// One for the process: a step that chooses a store has the whole navigator built anew, and reports back afterwards.
const refreshes = createChangeSignal();

/** A step has written what it changed: read everything again and decide the next one. */
export const refreshBoot = (): void => refreshes.notify();

function currentInputs(): string {
  const { isAuthenticated, storeId } = authStore.getState();
  return JSON.stringify([isAuthenticated, signInKey(), storeId, connectivityStore.isConnected()]);
}

/**
 * The loading screen would empty them. They come before the choice of a store, so the first store changes nothing about
 * them, and neither does a connection that was lost for a moment.
 */
const FORM_STEPS: readonly BootGateStep[] = ['ownerSetup', 'onboarding', 'setupWizard', 'policy'];

/** Keeps the facts that decide the next step in line with the account, its store and the connection. */
export function createBootSequence() {
  const store = createStore<BootState>({
    ...NO_BOOT_FACTS,
    loading: authStore.getState().isAuthenticated,
    dismissedPromptStoreId: null,
  });
  let inputs = '';
  const runs = createLatest();
  let isRunning = () => false;
  /**
   * The loading screen has no control, so all runs behind it share its time. It is a moment more than the first reads
   * have: given up with the screen, a service that is silent from the start would not count as lost.
   */
  const startScreen = () => requestDeadline(WAIT_MS.staff + 1000, undefined, givenUp);
  let screen: RequestDeadline | null = startScreen();

  function giveScreenMoreTime(): void {
    screen?.dispose();
    screen &&= startScreen();
  }

  async function run(): Promise<void> {
    const isCurrent = runs.begin();
    isRunning = isCurrent;
    try {
      const facts = await readBootFacts(isCurrent, () => screen?.signal, giveScreenMoreTime);
      if (!facts || !isCurrent()) return;
      isRunning = () => false;
      // Cut short, it has read nothing that would count. The next connection starts another.
      if (!connectivityStore.isConnected()) return;
      store.setState({ ...facts, loading: false });
    } catch (error) {
      device.log.warn('The start-up checks failed.', error);
      if (!isCurrent()) return;
      isRunning = () => false;
      // Without an owner status the owner's screen shows, which offers to check again. A form in front stays.
      store.setState({ ...(store.getState().loading && NO_OWNER_READING), loading: false });
    }
    await recoverMissingProfile(isCurrent);
  }

  function restart(): void {
    inputs = currentInputs();
    runs.cancel();
    if (!authStore.getState().isAuthenticated) store.setState({ loading: false, dismissedPromptStoreId: null });
    else followConnection();
  }

  /** A run under way outlasts a moment without connection: on a bad line it would never come to its end. */
  function followConnection(): void {
    inputs = currentInputs();
    if (connectivityStore.isConnected()) {
      store.setState({ loading: true });
      if (!isRunning()) void run();
    }
    // What the connection cuts short must not cost the cashier the register.
    else if (!store.getState().loading) return;
    else if (ownerStatusFor(store.getState(), signInKey())) store.setState({ loading: false });
    else void goOnUnanswered();
  }

  /** Nobody has answered since the start. A running shop must not be led back to its set-up for that. */
  async function goOnUnanswered(): Promise<void> {
    const isCurrent = runs.hold();
    const { ownerSetup, policy } = await stepsPassed.read(authStore.getState().tenantSlug);
    if (!isCurrent() || connectivityStore.isConnected()) return;
    const passed = { ownerSetupStatus: { required: false }, ownerSetupIdentity: signInKey(), policyAccepted: true };
    store.setState({ ...(ownerSetup && policy && { ...NO_BOOT_FACTS, ...passed }), loading: false });
  }

  function askForProfileAgain(): void {
    const canAsk = authStore.getState().isAuthenticated && connectivityStore.isConnected();
    if (canAsk) void recoverMissingProfile(runs.hold());
  }

  /** Whoever has signed in since must not wait at a step of the person before. */
  function isAtForm(): boolean {
    const signIn = signInKey();
    const step = bootStep(store.getState(), { signIn, storeId: null, isWorkspaceReady: false });
    return store.getState().ownerSetupIdentity === signIn && FORM_STEPS.includes(step);
  }

  /** Reads everything again behind the step that is shown. A run under way looks for a new store itself. */
  function runBehindStep(): void {
    inputs = currentInputs();
    if (!isRunning()) void run();
  }

  function continueOnConnection(): void {
    if (currentInputs() === inputs || !authStore.getState().isAuthenticated) return;
    if (connectivityStore.isConnected() && isAtForm()) runBehindStep();
    else followConnection();
  }

  function followAccount(account: AuthState, previous: AuthState): void {
    if (currentInputs() === inputs) return;
    const isSameSignIn = signInKey(previous) === signInKey(account);
    const isFirstStore = previous.storeId === null && account.storeId !== null && isSameSignIn;
    // A slow profile may bring it. From the start again, a slow line would take longer than staff wait.
    if (isFirstStore && connectivityStore.isConnected() && (isRunning() || isAtForm())) runBehindStep();
    else restart();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    dismissRegulatorPrompt: (): void => store.setState({ dismissedPromptStoreId: authStore.getState().storeId }),

    start(): Stop {
      const subscriptions = [
        store.subscribe(({ loading }, previous) => {
          if (loading === previous.loading) return;
          screen?.dispose();
          // A run behind a form has the time that its reads take.
          screen = loading ? startScreen() : null;
        }),
        authStore.subscribe(followAccount),
        connectivityStore.subscribe(continueOnConnection),
        refreshes.subscribe(restart),
        subscribeToStoreLoss(restart),
        workspaceStore.subscribe((workspace, previous) => {
          if (workspace.isWorkspaceReady && !previous.isWorkspaceReady) askForProfileAgain();
        }),
      ];
      restart();
      return () => {
        runs.cancel();
        screen?.dispose();
        for (const stop of subscriptions) stop();
      };
    },
  };
}
