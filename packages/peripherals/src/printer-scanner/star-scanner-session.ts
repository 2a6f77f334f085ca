/*
 * Decides when the page may use the scanner, by joining the page's session, its configuration and
 * the device's conditions. Page updates and changes of scope arrive separately and in varying
 * order, so the state kept here tells whether they still belong together. Whatever changes that
 * state ends in restartRun, which replaces the present run or leaves none. Work that waits holds a
 * generation, and a change of session cancels it, so late answers have no effect.
 */
import { createLatest, type PrinterSessionScope } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { subscribePrinterSettingsChanged } from '@brivel/printing';
import type { NativeScannerStatus, NativeStarScannerConfig, ScannerPush, WebSessionUpdate } from '@brivel/records';
import { applyNativeStarScannerConfig, NOT_APPLIED, type ScannerConfigAnswer } from './apply-config';
import {
  mergeNativeStarScannerSession,
  nativeScopeHasMirroredSession,
  nativeStarScannerConfigMatchesSession,
  nativeStarScannerSessionKey,
} from './page-session';
import { loadWaitingStatus, startScannerRun } from './scanner-run';

export interface StarScannerConditions {
  readonly foreground: boolean;
  readonly focused: boolean;
  readonly sessionScope: PrinterSessionScope | null;
}

const warn = (error: unknown): void => device.log.warn('The printer’s scanner could not be set up.', error);

/**
 * Lends the scanner behind the receipt printer to the web register. It connects only after the page has sent a session
 * and a configuration for that session, and only while the page is in front.
 */
export function createNativeStarScannerSession({ emitToWeb }: { readonly emitToWeb: (push: ScannerPush) => void }) {
  const generation = createLatest();
  // Nothing may run until the first setConditions, as both flags are false and there is no scope.
  let conditions: StarScannerConditions = { foreground: false, focused: false, sessionScope: null };
  let isMounted = false;
  let session: WebSessionUpdate | null = null;
  /** The key of the session that the device's present scope stands for. */
  let boundKey: string | null = null;
  /** Only a configuration that comes before any session is held for it. */
  let wasSessionKnown = false;
  let isCleared = false;
  let pending: NativeStarScannerConfig | null = null;
  // True for a configuration that switches scanning off as well. The run then starts, finds
  // scanning off and tells the page so.
  let isApplied = false;
  // Kept so that a page asking again gets the present status without a new connection.
  let lastStatus: NativeScannerStatus | null = null;
  let stopRun: Stop | null = null;

  const currentKey = () => session && nativeStarScannerSessionKey(session);

  function pushStatus(status: NativeScannerStatus): void {
    if (!isMounted) return;
    lastStatus = status;
    emitToWeb({ type: 'NATIVE_SCANNER_STATUS', payload: status });
  }

  // Stops the old run before it looks at the conditions, so two runs don't hold the printer at
  // once and a run ends as soon as one condition fails.
  function restartRun(): void {
    stopRun?.();
    const { foreground, focused, sessionScope } = conditions;
    const mayRun = isMounted && foreground && focused && sessionScope !== null && isApplied;
    stopRun = mayRun
      ? startScannerRun({
          onStatus: pushStatus,
          onScan: (payload) => emitToWeb({ type: 'NATIVE_HARDWARE_SCAN', payload }),
        })
      : null;
  }

  // The generation is cancelled first, so that a configuration still being stored can't mark
  // itself as applied afterwards. With isApplied false the restart only stops the run.
  function forgetConfiguration(): void {
    generation.cancel();
    isApplied = false;
    lastStatus = null;
    restartRun();
  }

  async function configure(config: NativeStarScannerConfig): Promise<ScannerConfigAnswer> {
    if (!wasSessionKnown && !config.session) {
      // A later configuration replaces the held one. One that names its own session is not held
      // but checked against the present session.
      pending = config;
      return NOT_APPLIED;
    }
    // Taken before the wait. A sign-out and a new sign-in in the meantime make it false even if
    // the new session has the same key.
    const isSameSession = generation.hold();
    const isCurrent = () =>
      isMounted && session !== null && isSameSession() && nativeStarScannerConfigMatchesSession(config, session);
    const answer = await applyNativeStarScannerConfig(config, isCurrent);
    // If one was applied before, the run is left alone here, because changed settings restart it
    // through the subscription. An unchanged configuration thus keeps its connection.
    if (answer.applied && isCurrent() && !isApplied) {
      isApplied = true;
      restartRun();
    }
    return answer;
  }

  async function refreshStatus(): Promise<void> {
    // A run has already told something, and that is more exact than the waiting status.
    if (lastStatus) return pushStatus(lastStatus);
    const isSameSession = generation.hold();
    const status = await loadWaitingStatus();
    // Asked again after the read, since a run may have pushed a real status by then, which this
    // older one must not replace.
    if (isSameSession() && !isCleared && !lastStatus) pushStatus(status);
  }

  function followScope(previous: PrinterSessionScope | null, scope: PrinterSessionScope | null): void {
    // The page announces a new session first, and the device's scope follows it in several steps.
    if (scope !== null && session && currentKey() !== boundKey) {
      // A scope that doesn't agree yet changes nothing, and the session and its configuration
      // stay. Once it agrees, the session is bound, and the next change of scope ends it.
      if (nativeScopeHasMirroredSession(scope, session)) boundKey = currentKey();
      return;
    }
    // Reached when the scope is gone, when no session is known, or when the scope moves away from
    // the session it was bound to.
    session = null;
    boundKey = null;
    // The very first scope after the start leaves a held configuration in place. A later one may
    // belong to somebody else, so the held one is dropped and none is held from then on.
    if (previous !== null || wasSessionKnown) {
      pending = null;
      wasSessionKnown = true;
    }
    forgetConfiguration();
  }

  return {
    configure,
    refreshStatus,

    start(): Stop {
      isMounted = true;
      restartRun();
      const stopListening = subscribePrinterSettingsChanged(restartRun);
      return () => {
        // Cleared before the restart, which therefore only stops the run, and late statuses are no
        // longer pushed.
        isMounted = false;
        stopListening();
        restartRun();
      };
    },

    setConditions(next: StarScannerConditions): void {
      const previous = conditions;
      conditions = next;
      const isOtherScope = next.sessionScope !== previous.sessionScope;
      // Runs before the restart below, so that a dropped session has already taken its
      // configuration with it. A call with equal conditions does nothing and leaves the connection
      // open.
      if (isOtherScope) followScope(previous.sessionScope, next.sessionScope);
      if (isOtherScope || next.foreground !== previous.foreground || next.focused !== previous.focused) restartRun();
    },

    updateSession(update: WebSessionUpdate): void {
      // Key and profile are read before the merge replaces the session they are compared with.
      const previousKey = currentKey();
      const previousProfileId = session?.profileId;
      session = mergeNativeStarScannerSession(session, update);
      // Of a page that names no sign-in, only the profile tells that somebody else has signed in.
      const isOtherPerson = previousProfileId && session.profileId && session.profileId !== previousProfileId;
      if (currentKey() !== previousKey || isOtherPerson) forgetConfiguration();
      // Must be set before the held configuration is applied below, or configure would put it back
      // on hold.
      wasSessionKnown = true;
      isCleared = false;

      refreshStatus().catch(warn);
      // Taken out before it is applied, so that it is used once and not again at the next update.
      const held = pending;
      pending = null;
      if (held) configure(held).catch(warn);
    },

    clearSession(): void {
      // Keeps a waiting status that is read after the sign-out from being pushed, until the next
      // session arrives.
      isCleared = true;
      wasSessionKnown = true;
      pending = null;
      session = null;
      forgetConfiguration();
    },
  };
}
