import {
  actingCashierId,
  authStore,
  createLatest,
  createStore,
  currentRegisterScope,
  getNativeRegisterAccess,
  workspaceStore,
} from '@brivel/core';
import { device } from '@brivel/device';
import { isUnlocked } from '../register-access';
import { Abandoned } from './abandoning';
import {
  EMPTY_CARD,
  ENTER_PIN_AGAIN,
  type GateState,
  idleDeadline,
  INITIAL_GATE,
  type VerifiedEmployee,
} from './gate-state';

export interface GateRun {
  readonly storeId: number;
  /** Nothing has locked or restarted the gate since the run began, and the register is the same. */
  readonly holds: () => boolean;
  /** After a restart that was the run's own doing: only what comes from now on counts. */
  readonly carryOn: () => void;
}

/** Account, store, station and drawer. */
export function registerPlace(): string {
  const { selectedStationId, selectedDrawerId } = workspaceStore.getState();
  return JSON.stringify([currentRegisterScope(), selectedStationId, selectedDrawerId]);
}

/** What every part of the gate shares: the state, the one run at a time, and the ways to start over. */
export function createGateCore() {
  const store = createStore<GateState>(INITIAL_GATE);
  const { getState, setState } = store;
  const versions = createLatest();
  let current: GateRun | null = null;

  /** A run that was abandoned may wait long for its answer, and must not hold up the next employee. */
  const isRunning = () => current?.holds() === true;

  /**
   * Back to the PIN. A run under way goes on, and the notice stays unless another is given. So does the closeout that it
   * tells of: a mistyped PIN must not cost anyone their report.
   */
  const reset = (said: Partial<Pick<GateState, 'notice' | 'error' | 'closeout'>> = {}) =>
    setState({ ...EMPTY_CARD, closeout: getState().closeout, ...said });

  function fullReset(notice = ''): void {
    versions.cancel();
    reset({ notice, closeout: null });
  }

  function hold(): () => boolean {
    const isLatest = versions.hold();
    const place = registerPlace();
    return () => isLatest() && getState().enabled && registerPlace() === place;
  }

  /** An employee who no longer counts as verified is sent back to the PIN. */
  function keepsVerified(employee: VerifiedEmployee): boolean {
    const state = getState();
    const isVerified =
      state.employee === employee &&
      employee.revision === getNativeRegisterAccess().revision &&
      employee.operatorId === actingCashierId() &&
      device.clock.now() < idleDeadline(state.touchedAt, state.inactivitySeconds);
    if (!isVerified) reset({ notice: ENTER_PIN_AGAIN });
    return isVerified;
  }

  /** Does nothing during another run, or before store and settings are known. A failure of an overtaken run is dropped. */
  async function runAlone(work: (run: GateRun) => Promise<void>, onFailure: (error: unknown) => void): Promise<void> {
    const { storeId } = authStore.getState();
    if (!storeId || !getState().feature || !getState().enabled || isRunning()) return;

    let isWanted = hold();
    const run: GateRun = {
      storeId,
      holds: () => isWanted(),
      carryOn() {
        isWanted = hold();
        setState({ busy: true });
      },
    };
    current = run;
    setState({ busy: true, error: '' });
    try {
      await work(run);
    } catch (error) {
      if (!(error instanceof Abandoned) && run.holds()) onFailure(error);
    } finally {
      if (current === run) {
        current = null;
        setState({ busy: false });
      }
    }
  }

  return {
    ...store,
    reset,
    fullReset,
    abandonRuns: versions.cancel,
    hold,
    keepsVerified,
    runAlone,
    isRunning,
    /** The lock card is shown. */
    isActive: () => getState().enabled && !isUnlocked(),
  };
}

export type GateCore = ReturnType<typeof createGateCore>;
