import { primeDeviceId, sessionRepository, sharedRequestCoordinator } from '@brivel/api';
import {
  askToConfirm,
  connectivityStore,
  createLatest,
  createStore,
  getActiveCashierSession,
  getNativeRegisterAccess,
  isProductionOfflineRuntime,
  primeDeviceIdentity,
  subscribeNativeRegisterAccess,
} from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { toastMessage } from '@brivel/ui/messages';
import type { Reactor, Run } from '../state/reactor';
import { rememberLast } from '../state/remember';
import { createContextChoices } from './context-choices';
import { createDeviceEnrolment } from './device-enrolment';
import { createLoginFlow, initialWorkspaceLoginFlow, type SignInParts } from './login-flow';
import { personalDeviceRepository } from './personal-device';
import type { CashierSessionActions, WorkspaceSession } from './session.types';
import {
  INITIAL_SESSION,
  isLocked,
  NO_CONTEXT,
  SESSION_FAILED,
  sessionStoreId,
  type SessionState,
  type StoreHints,
} from './session-state';
import { drawerOption, sessionView } from './session-view';

const signInWanted = (): Partial<SessionState> => ({
  status: 'missing_token',
  workspaceLoginFlow: initialWorkspaceLoginFlow(),
  message: 'Sign in with your email to resolve your tenant, then use password, PIN, or OTP.',
});

/** Who is selling and where: restores the stored session, and loads the store's cashiers, stations and drawers. */
export function createCashierSessionBootstrap(reactor: Reactor, getHints: () => StoreHints, parts: SignInParts) {
  const session = createStore(INITIAL_SESSION);
  const { getState, setState } = session;
  const signIns = createLatest();
  const contextLoads = createLatest();
  let restoresAsked = 0;
  let listsAsked = 0;
  reactor.follow(session.subscribe);

  /** Whoever sells already goes on doing so when their lists can't be read anew. */
  function showFailure(error: unknown): void {
    const status = getState().cashiers.length > 0 ? 'ready' : 'error';
    setState({ status, error: errorMessage(error, SESSION_FAILED) });
  }
  const contextKey = () => `${sessionStoreId(getState(), getHints())}:${getHints().businessTypeHint}`;

  /** A late answer must not bring its cashier or drawer into the session that follows. */
  function holdSession(): () => boolean {
    const isSameSignIn = signIns.hold();
    return () => isSameSignIn() && reactor.isOpen();
  }

  /** After a restart the register is locked, and whoever opens it later would find the toast gone. */
  function tellOnceOpen(news: string): void {
    const isSameSession = holdSession();
    function tellIfOpen(): void {
      if (isSameSession() && getNativeRegisterAccess().locked) return;
      stop();
      if (isSameSession()) toastMessage.warningToastWith15Seconds(news);
    }
    const stop = subscribeNativeRegisterAccess(tellIfOpen);
    tellIfOpen();
  }

  async function loadContext({ keepMessage }: { readonly keepMessage: boolean }): Promise<void> {
    const isNewest = contextLoads.begin();
    const tell = (message: string) => (keepMessage ? {} : { message });
    const storeId = sessionStoreId(getState(), getHints());
    if (storeId === null) {
      const message = 'Profile loaded, but store context is still unavailable.';
      return setState({ ...NO_CONTEXT, status: 'ready', ...tell(message) });
    }

    const isSameSession = holdSession();
    const key = contextKey();
    // The load for the new store, or for a dispensary's employees, is on its way.
    const isWanted = () => isNewest() && isSameSession() && contextKey() === key;
    setState({ status: 'loading', error: null });
    const lists = await Promise.all([
      sessionRepository.fetchCashiers(storeId, getHints().businessTypeHint?.trim().toLowerCase() ?? 'restaurant'),
      sessionRepository.fetchStations(storeId),
      sessionRepository.fetchDrawers(storeId),
    ]);
    if (!isWanted()) return;

    const [cashiers, stations, drawers] = [lists[0] ?? [], lists[1] ?? [], lists[2] ?? []];
    // What the lists lack shows as not selected, but the session keeps its id.
    const active = getActiveCashierSession();
    const station = stations.find(({ id }) => id === active.stationId);
    const assigned = drawers.find((drawer) => drawer.id === station?.drawerId && !isLocked(drawer));
    const held = drawers.find(({ id }) => id === active.drawerId);
    // Later than at the start the held one was chosen by hand, or cash is just going into it.
    const isReload = getState().stations.length > 0;
    const drawer = isReload ? (held ?? assigned) : (assigned ?? held);
    setState({
      cashiers,
      stations,
      drawers,
      selectedCashierId: cashiers.find(({ id }) => id === active.cashierId)?.id ?? null,
      selectedStationId: station?.id ?? null,
      selectedDrawerId: drawer?.id ?? null,
    });
    if (drawer && drawer.id !== active.drawerId) {
      await sessionRepository.setActiveDrawer(drawer);
      // Whoever chose the other one would go on putting the cash there.
      if (held && isSameSession()) {
        tellOnceOpen(`Cash now counts for ${drawerOption(drawer).label}, this station's own drawer.`);
      }
    }
    if (isWanted()) setState({ status: 'ready', ...tell('Cashier, station, and drawer context loaded.') });
  }

  async function loadProfileAndContext(): Promise<void> {
    const isSameSession = holdSession();
    const profile = await sessionRepository.fetchProfile();
    if (!isSameSession()) return;
    setState({ profile });
    await loadContext({ keepMessage: false });
  }

  async function restoreDevice(run: Run): Promise<void> {
    primeDeviceId(await primeDeviceIdentity());
    const { registered } = await personalDeviceRepository.hydrate();
    if (run.isCurrent()) setState({ isPersonalDevice: registered });
  }

  async function restoreSession(run: Run): Promise<void> {
    const isSameSession = holdSession();
    try {
      // A demo's sign-in is in memory only, and reading its empty entries over it would sign the visitor out.
      if (isProductionOfflineRuntime()) await sessionRepository.hydrateStoredSession();
      if (!run.isCurrent() || !isSameSession()) return;
      const { bearerToken: token, tenantName, cashierId, stationId, drawerId } = getActiveCashierSession();
      // Somebody may be signing in already.
      if (!token && getState().workspaceLoginFlow) return;
      setState({
        tokenValue: '',
        tenantValue: tenantName ?? '',
        tokenConfigured: Boolean(token),
        selectedCashierId: cashierId,
        selectedStationId: stationId,
        selectedDrawerId: drawerId,
        ...(token ? { workspaceLoginFlow: null } : signInWanted()),
        // The store's load needs no profile, and must not wait for one that the service can't give.
        hydrated: true,
      });
      if (token) await loadProfileAndContext();
    } catch (error) {
      if (run.isCurrent() && isSameSession()) showFailure(error);
    } finally {
      if (run.isCurrent()) setState({ hydrated: true });
    }
  }

  reactor.react(
    () => [getHints().businessTypeHint, getHints().storeIdHint, restoresAsked],
    (run) => {
      // The register sells without either; the next restore tries again.
      restoreDevice(run).catch(() => undefined);
      void restoreSession(run);
    },
  );

  reactor.react(
    () => [getState().hydrated && getState().tokenConfigured, getState().profile?.id, contextKey(), listsAsked],
    (run, [isSignedIn]) => {
      if (!isSignedIn || !getState().profile) return;
      loadContext({ keepMessage: true }).catch((error: unknown) => run.isCurrent() && showFailure(error));
    },
  );

  function readListsAgain(): void {
    listsAsked++;
    reactor.wake();
  }
  // The staff screen stands beside the register, and whoever is new there may sell at once.
  reactor.whileOpen((run) => run.onEnd(sharedRequestCoordinator.onInvalidation('workspace', readListsAgain)));

  // An employee's PIN at the locked register changes the cashier too.
  reactor.react(
    () => [getActiveCashierSession().cashierId],
    (_, [cashierId]) =>
      setState({ selectedCashierId: getState().cashiers.find(({ id }) => id === cashierId)?.id ?? null }),
  );

  async function onSignedIn(): Promise<void> {
    // The next sign-in has a register of its own.
    if (!reactor.isOpen()) return;
    signIns.cancel();
    setState({ tokenConfigured: true, status: 'loading' });
    try {
      await loadProfileAndContext();
    } catch (error) {
      setState({ status: 'error' });
      throw error;
    }
  }

  function canSignInAgain(): boolean {
    if (connectivityStore.isConnected()) return true;
    setState({ error: 'Reconnect before clearing the session. Nobody could sign in again offline.' });
    return false;
  }

  /** Without a session nothing can be sold, and only the service can give another. */
  async function mayEndSession(): Promise<boolean> {
    if (!getState().tokenConfigured) return true;
    if (!canSignInAgain()) return false;
    const isSameSession = holdSession();
    const blocker = await parts.signOutBlocker();
    if (blocker) {
      setState({ error: blocker });
      return false;
    }
    const isConfirmed = await askToConfirm({
      title: 'Clear session?',
      message:
        'This register cannot sell until someone signs in again with the work email. The open ticket is kept for them.',
      confirm: 'Clear session',
      destructive: true,
    });
    return isConfirmed && isSameSession() && canSignInAgain();
  }

  async function onClearSession(): Promise<void> {
    if (!(await mayEndSession())) return;
    signIns.cancel();
    setState({ status: 'loading', error: null });
    try {
      await sessionRepository.clearSession();
    } catch (error) {
      return showFailure(error);
    }
    const signedOut = { tokenValue: '', tenantValue: '', tokenConfigured: false, profile: null };
    setState({ ...signedOut, ...NO_CONTEXT, ...signInWanted() });
  }

  const actions: CashierSessionActions = {
    ...createLoginFlow(session, parts, onSignedIn),
    onClearSession,
    ...createContextChoices(session),
    ...createDeviceEnrolment(session, reactor, getHints),
  };

  const sessionOf = rememberLast((...inputs: Parameters<typeof sessionView>): WorkspaceSession => {
    const [{ hydrated, tokenConfigured, isPersonalDevice }] = inputs;
    return { workspaceView: sessionView(...inputs), actions, hydrated, tokenConfigured, isPersonalDevice };
  });

  return {
    actions,
    isHydrated: () => getState().hydrated,
    isTokenConfigured: () => getState().tokenConfigured,
    /** The same record until something in it changes. */
    getWorkspaceSession(): WorkspaceSession {
      const { profileName, profileRole } = getActiveCashierSession();
      return sessionOf(getState(), sessionStoreId(getState(), getHints()), profileName, profileRole);
    },
    readListsAgain,
    /** For when another screen may have changed the stored cashier, station or drawer. */
    restoreAgain(): void {
      restoresAsked++;
      reactor.wake();
    },
  };
}
