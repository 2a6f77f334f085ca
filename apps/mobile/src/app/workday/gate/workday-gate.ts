import { androidUpdateNoticeStore } from '@brivel/api';
import { connectivityStore, lockNativeRegister, subscribePinClockInEvents, workspaceStore } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { createReactor, type Reactor } from '@brivel/register';
import { subscribeRegisterAccess } from '../register-access';
import { sanitizePin } from '../roster/roster-form';
import { SHIFT_ENDED } from '../shift-end/pending-closeout';
import { refreshFeatureWhileLocked } from './feature-refresh';
import { createGateCore } from './gate-core';
import { idleDeadline, type VerifiedEmployee } from './gate-state';
import { createIdentification, ownPinSignIn } from './identify';
import { createPinRecovery } from './pin-recovery';
import { lockOnChanges, resetAtEveryLock } from './relocks';
import { takeOverForRequiredUpdate } from './required-update';
import { keepTimeLimits } from './time-limits';
import { createWorkdayActions } from './workday-actions';

export interface WorkdayGateParts {
  /** Told of every confirmed clock-in, clock-out and change of break. */
  readonly invalidate: () => void;
}

/** The only place that unlocks the register, and the one that decides when it locks again. */
export function createWorkdayGate({ invalidate }: WorkdayGateParts) {
  const gate = createGateCore();
  const { getState, setState } = gate;
  let running: Reactor | null = null;
  const batch = (change: () => void) => (running ? running.batch(change) : change());

  const recovery = createPinRecovery(gate);
  const { verify, acceptPinSignIn } = createIdentification(gate, recovery, batch);
  const { action, saveBreak } = createWorkdayActions(gate, invalidate);

  function skipNeedlessSteps(reactor: Reactor): void {
    const isFree = () => gate.isActive() && !gate.isRunning();
    reactor.react(
      () => [
        isFree() && getState().feature && !getState().employee ? ownPinSignIn(getState().inactivitySeconds) : null,
      ],
      (_, [signIn]) => void (signIn && acceptPinSignIn(signIn)),
    );

    // Without a time clock there is nothing to choose. Once only: after a failure the employee decides.
    let lastOpened: VerifiedEmployee | null = null;
    reactor.react(
      () => [isFree() && getState().feature === 'off' ? getState().employee : null],
      (_, [employee]) => {
        if (!employee || employee === lastOpened) return;
        lastOpened = employee;
        void action('open');
      },
    );
  }

  function start(): Stop {
    const reactor = createReactor();
    running = reactor;
    for (const subscribe of [
      gate.subscribe,
      subscribeRegisterAccess,
      workspaceStore.subscribe,
      connectivityStore.subscribe,
      subscribePinClockInEvents,
      androidUpdateNoticeStore.subscribe,
    ]) {
      reactor.follow(subscribe);
    }
    reactor.whileOpen((run) => {
      run.onEnd(resetAtEveryLock(gate));
      run.onEnd(gate.fullReset);
    });
    // The locks first: they abandon whatever was begun before them.
    lockOnChanges(gate, reactor);
    refreshFeatureWhileLocked(gate, reactor);
    keepTimeLimits(gate, reactor);
    takeOverForRequiredUpdate(gate, reactor);
    skipNeedlessSteps(reactor);
    return reactor.start();
  }

  return {
    getState,
    subscribe: gate.subscribe,
    start,
    setEnabled: (enabled: boolean) => batch(() => setState({ enabled })),

    typePin: (text: string) => setState({ pin: sanitizePin(text), error: '' }),
    verify,
    /** The lock reads the settings again. */
    tryAgain: () => lockNativeRegister(),
    backToPin: () => gate.fullReset(),

    action,
    saveBreak,
    leaveBreakView: () => setState({ view: 'choices', error: '' }),
    cancelWorkday: () => gate.fullReset(getState().notice),
    /** A touch of the card gives the verified employee their whole idle limit again. */
    renew(): void {
      const { employee, touchedAt, inactivitySeconds } = getState();
      const now = device.clock.now();
      if (employee && now < idleDeadline(touchedAt, inactivitySeconds)) setState({ touchedAt: now });
    },

    /** The notice of a shift's end may also tell how an earlier print went. */
    beginCloseoutPrint(): void {
      if (getState().notice.startsWith(SHIFT_ENDED)) setState({ notice: SHIFT_ENDED });
    },

    startRecovery: recovery.startRecovery,
    chooseRecovery: recovery.chooseRecovery,
    chooseName: recovery.chooseName,
    chooseApprover: recovery.chooseApprover,
    typeApproval: recovery.typeApproval,
    saveUniquePin: recovery.saveUniquePin,

    openQuickCreate(): void {
      gate.fullReset();
      setState({ quickCreate: true });
    },
    finishQuickCreate: () => gate.fullReset('Employee created. They can now sign in with their new PIN.'),
  };
}

export type WorkdayGate = ReturnType<typeof createWorkdayGate>;
