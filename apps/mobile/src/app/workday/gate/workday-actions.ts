import {
  type BreakPolicy,
  brivelApi,
  sessionRepository,
  staffName,
  staffRole,
  type TimeClockSession,
  type TimeClockStatus,
  waitAtMost,
} from '@brivel/api';
import {
  actingCashierId,
  askToConfirm,
  currentRegisterScope,
  isLocalDemoActive,
  normalizeRole,
  type Question,
  setActiveCashierSession,
  unlockNativeRegister,
  workspaceStore,
} from '@brivel/core';
import { failureMessage, isPositiveId } from '@brivel/core/values';
import { prepareOfflineOperator } from '@brivel/offline';
import { toastMessage } from '@brivel/ui/messages';
import { endSession, takeEndedSession, type Worker } from '../time-clock/end-session';
import { isOnBreak, isUnchanged } from '../time-clock/sessions';
import { breakConfirmation } from '../time-clock/time-texts';
import { insist, type Wait, waitWhile } from './abandoning';
import { readWorkday } from './accept-employee';
import type { GateCore, GateRun } from './gate-core';
import { CLOCKED_OUT, type VerifiedEmployee } from './gate-state';

export type WorkdayAction = 'open' | 'break' | 'clockout';

const CLOCK_IN: Question = {
  title: 'Clock in and open POS?',
  message:
    'Your working time will start now and the register will open under your name. You confirm you are starting work now.',
  confirm: 'Clock in & open POS',
  cancel: 'Not now',
};
const END_BREAK: Question = {
  title: 'End your break and open POS?',
  message: 'Your break ends now. Your working time resumes and the register opens under your name.',
  confirm: 'End break & open POS',
  cancel: 'Stay on break',
};
const CLOCK_OUT: Question = {
  title: 'Clock out and finish your shift?',
  message: 'Your working time and any active break will end now. The register stays locked.',
  confirm: 'Clock out & finish shift',
  cancel: 'Keep my shift open',
};

/** A guest may be waiting, and the register sells online without it. */
const PREPARATION_MS = 8000;

const ROLES_THAT_CLOCK_IN = new Set(['cashier', 'employee']);

interface EmployeeRun extends GateRun {
  readonly employee: VerifiedEmployee;
  readonly who: Worker;
  readonly isWanted: () => boolean;
  readonly wait: Wait;
  readonly readStatus: () => Promise<TimeClockStatus>;
}

/** Asked right before every change: another device, or the register's own buttons, may have come first. */
async function rereadStatus(
  run: EmployeeRun,
  before: TimeClockSession | null,
  advice: string,
): Promise<TimeClockStatus> {
  const status = await run.readStatus();
  if (!isUnchanged(before, status.activeSession)) throw new Error(`Your workday status changed. ${advice}`);
  return status;
}

async function confirmOrAbandon(run: EmployeeRun, question: Question, session: TimeClockSession | null): Promise<void> {
  insist((await askToConfirm(question)) && run.isWanted());
  await rereadStatus(run, session, 'Please try again.');
}

function breakTypeOf(policy: BreakPolicy | null): 'PAID' | 'UNPAID' {
  const minutes = policy?.defaultDurationMinutes ?? 0;
  const isAllowed = policy?.paidBreaksAllowed || policy?.unpaidBreaksAllowed;
  if (!isAllowed || !Number.isInteger(minutes) || minutes < 10 || minutes > 240) {
    throw new Error('Your manager needs to configure a valid break policy.');
  }
  return policy.unpaidBreaksAllowed ? 'UNPAID' : 'PAID';
}

/** What a verified employee can do at the gate. Only "open" unlocks the register. */
export function createWorkdayActions(gate: GateCore, invalidate: () => void) {
  const { workforce } = brivelApi;

  async function runForEmployee(work: (run: EmployeeRun) => Promise<void>, failureText: string): Promise<void> {
    const { employee } = gate.getState();
    if (!employee) return;
    await gate.runAlone(
      (run) => {
        const isWanted = () => run.holds() && gate.keepsVerified(employee);
        insist(isWanted());
        const who = { storeId: run.storeId, userId: employee.user.id };
        const wait = waitWhile(isWanted);
        const readStatus = () => readWorkday(gate, wait, who);
        return work({ ...run, employee, who, isWanted, wait, readStatus });
      },
      (error) => gate.setState({ error: failureMessage(error, failureText) }),
    );
  }

  async function clockIn(run: EmployeeRun): Promise<void> {
    const { selectedStationId, selectedDrawerId } = workspaceStore.getState();
    const { requireStation } = await run.wait(workforce.getSettings(run.storeId));
    if (requireStation && !isPositiveId(selectedStationId)) {
      throw new Error('Select a register before clocking in. Ask your manager to set up this register.');
    }
    await confirmOrAbandon(run, CLOCK_IN, null);
    const session = await run.wait(
      workforce.clockIn({
        ...run.who,
        source: 'POS_MOBILE',
        jobCode: 'DEFAULT',
        stationId: selectedStationId ?? undefined,
        drawerId: selectedDrawerId ?? undefined,
        attestation: 'I confirm I am starting work now.',
      }),
    );
    if (session?.status !== 'ACTIVE') throw new Error('Your clock-in was not confirmed. Please try again.');
    // Another device may end the new shift, and the last one's closeout must not pass for its own.
    takeEndedSession(run.who, session);
    invalidate();
  }

  async function endBreakToOpen(run: EmployeeRun, session: TimeClockSession | null): Promise<void> {
    await confirmOrAbandon(run, END_BREAK, session);
    const resumed = await run.wait(workforce.endBreak(run.who));
    if (resumed?.status !== 'ACTIVE') throw new Error('Your break has not ended. Please check your workday.');
    invalidate();
  }

  async function openRegister({ employee, holds }: EmployeeRun): Promise<void> {
    const { id, firstName, lastName, role } = employee.user;
    insist(holds() && gate.keepsVerified(employee));
    // From here the employee is the acting cashier, which ends their verification: it is the run that must hold.
    const wait = waitWhile(() => holds() && actingCashierId() === id);
    const cashier = { id, firstName, lastName, userRole: { userRole: role } };
    // A full disk stores nobody, and the register still sells.
    const takeOnInMemory = () => {
      insist(holds());
      setActiveCashierSession({ cashierId: id, cashierName: staffName(cashier), cashierRole: staffRole(cashier) });
      workspaceStore.setState({ selectedCashierId: id });
    };
    await wait(sessionRepository.setActingCashier(cashier).catch(takeOnInMemory));
    await wait(workspaceStore.activateVerifiedCashier(id).catch(takeOnInMemory));

    const preparation =
      employee.pin && !isLocalDemoActive() ? prepareOfflineOperator(employee.pin, employee.user) : Promise.resolve();
    await wait(waitAtMost(PREPARATION_MS, preparation).catch(() => undefined));
    unlockNativeRegister(currentRegisterScope(), id);
    gate.reset();
    // A slow one fails only later. Whoever else works here by then is not told.
    preparation.catch((error: unknown) => {
      if (actingCashierId() !== id) return;
      const reason = failureMessage(error, 'preparation failed');
      toastMessage.warningToastWith10Seconds(`Register opened, but offline access is not prepared: ${reason}`);
    });
  }

  async function open(run: EmployeeRun, session: TimeClockSession | null): Promise<void> {
    if (isOnBreak(session)) await endBreakToOpen(run, session);
    if (!session && ROLES_THAT_CLOCK_IN.has(normalizeRole(run.employee.user.role))) await clockIn(run);
    await openRegister(run);
  }

  async function showBreak(run: EmployeeRun, session: TimeClockSession | null): Promise<void> {
    if (!session) throw new Error('You’re not clocked in. Open POS to start your shift before taking a break.');
    gate.setState({ view: 'break', breakPolicy: null });
    if (!isOnBreak(session)) gate.setState({ breakPolicy: await run.wait(workforce.breakPolicy(run.storeId)) });
  }

  async function clockOut(run: EmployeeRun, session: TimeClockSession | null): Promise<void> {
    if (!session) throw new Error('You are already clocked out. The register stays locked.');
    await confirmOrAbandon(run, CLOCK_OUT, session);
    const unclear = 'Your clock-out was not confirmed. Check your status and retry.';
    await endSession(run.who, session, unclear);
    insist(run.isWanted());
    invalidate();
    const sessionId = takeEndedSession(run.who, null)?.sessionId ?? session.id;
    gate.reset({ closeout: { ...run.who, sessionId }, notice: CLOCKED_OUT });
  }

  const steps = { open, break: showBreak, clockout: clockOut };

  const action = (kind: WorkdayAction): Promise<void> =>
    runForEmployee(async (run) => {
      if (gate.getState().feature === 'off') return kind === 'open' ? openRegister(run) : undefined;
      const { activeSession } = await run.readStatus();
      await steps[kind](run, activeSession);
    }, 'Could not complete your workday action. The register stays locked.');

  /** Starts a break, or ends the running one. The register stays locked either way. */
  async function saveBreak(): Promise<void> {
    const { status, breakPolicy, feature } = gate.getState();
    const session = status?.activeSession;
    if (!session || feature !== 'on') return;

    await runForEmployee(async (run) => {
      const { timezone } = await rereadStatus(run, session, 'Go back and check your status.');
      const isEnding = isOnBreak(session);
      const saved = await run.wait(
        isEnding
          ? workforce.endBreak(run.who)
          : workforce.startBreak({ ...run.who, breakType: breakTypeOf(breakPolicy) }),
      );
      if (saved?.status !== (isEnding ? 'ACTIVE' : 'ON_BREAK')) {
        throw new Error('Your break action was not confirmed. Check your status and retry.');
      }
      invalidate();
      gate.reset({
        notice: isEnding
          ? 'Your break has ended. Sign in when you’re ready to use the register.'
          : `${breakConfirmation(saved, timezone)} The register stays locked.`,
      });
    }, 'Could not save your break.');
  }

  return { action, saveBreak };
}
