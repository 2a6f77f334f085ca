import { brivelApi, cashierApi, waitAtMost, WAIT_MS } from '@brivel/api';
import {
  actingCashierId,
  authStore,
  beginNativeRegisterOperation,
  createStore,
  currentRegisterScope,
  getActiveCashierSession,
  getNativeRegisterAccess,
  lockNativeRegister,
} from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import { isWorkedBy } from '../register-access';
import { endSession, takeEndedSession, type Worker } from '../time-clock/end-session';
import { isUnchanged } from '../time-clock/sessions';
import { setPendingShiftCloseout, SHIFT_ENDED } from './pending-closeout';
import { printEmployeeCloseout } from './print-closeout';

interface ShiftEndState {
  /** The `shiftEndKey` for which the dialog was opened. It shows for no other. */
  readonly openFor: string | null;
  readonly busy: boolean;
  readonly error: string;
}

interface Shift extends Worker {
  readonly scope: string;
}

const SALE_UNFINISHED = 'The last sale or its receipt is still being finished. Wait a moment, then try again.';
const FAILED = 'Could not end shift. Please try again.';

export const shiftEndKey = (): string => `${currentRegisterScope()}:${actingCashierId()}`;

export function actingName(): string | null {
  const { cashierName, profileName } = getActiveCashierSession();
  return cashierName ?? profileName;
}

function assertStillWorking({ scope, userId }: Shift): void {
  if (!isWorkedBy(scope, userId)) throw new Error('The active cashier or workspace changed. Please sign in again.');
}

async function during<Reply>(shift: Shift, call: Promise<Reply>): Promise<Reply> {
  const reply = await call;
  assertStillWorking(shift);
  return reply;
}

/** Gives the id of the session that was closed. */
async function clockOut(shift: Shift): Promise<number> {
  const { storeId, userId } = shift;
  const readSession = async () => (await during(shift, brivelApi.workforce.status(storeId, userId))).activeSession;

  assertStillWorking(shift);
  const session = await readSession();
  if (session) {
    if (!isUnchanged(session, await readSession())) throw new Error('Your shift status changed. Please try again.');
    await endSession(shift, session, 'Clock-out was not confirmed. Check your shift status and try again.');
    assertStillWorking(shift);
  }
  const ended = takeEndedSession(shift, null);
  if (!ended?.isNews) throw new Error('You are already clocked out. There is no active shift to end.');
  return ended.sessionId;
}

/** Gives the sentence that tells how it went. The shift has ended either way. */
async function printCloseout(shift: Shift, sessionId: number): Promise<string> {
  try {
    const session = { storeId: shift.storeId, sessionId };
    // A report may take long, and the lock card prints it too.
    const readReport = () => during(shift, waitAtMost(WAIT_MS.staff, cashierApi.reports.getEmployeeCloseout(session)));
    const { success, message } = await printEmployeeCloseout(shift.userId, readReport, actingName());
    if (!success) throw new Error(message);
    return message;
  } catch (error) {
    return `Printing failed: ${failureMessage(error, 'Could not print closeout.')} Use Print my closeout report to retry.`;
  }
}

/** Ends the shift of whoever works the open register, and locks it. */
export function createShiftEndFlow() {
  const store = createStore<ShiftEndState>({ openFor: null, busy: false, error: '' });

  async function endShift(shift: Shift, print: boolean): Promise<void> {
    const sessionId = await clockOut(shift);
    const sentences = [SHIFT_ENDED];
    if (print) sentences.push(await printCloseout(shift, sessionId));

    store.setState({ openFor: null });
    if (!isWorkedBy(shift.scope, shift.userId)) return;
    // The lock waits for the operation to end, so the card finds the notice when it appears.
    setPendingShiftCloseout({ ...shift, sessionId, notice: sentences.join(' ') });
    lockNativeRegister();
  }

  async function finish(print: boolean): Promise<void> {
    const { openFor, busy } = store.getState();
    const { storeId } = authStore.getState();
    const userId = actingCashierId();
    if (busy || openFor !== shiftEndKey() || !storeId || !userId) return;
    if (getNativeRegisterAccess().operationPending) return store.setState({ error: SALE_UNFINISHED });

    store.setState({ busy: true, error: '' });
    const endOperation = beginNativeRegisterOperation();
    try {
      await endShift({ scope: currentRegisterScope(), storeId, userId }, print);
    } catch (error) {
      store.setState({ error: failureMessage(error, FAILED) });
    } finally {
      store.setState({ busy: false });
      endOperation();
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    finish,
    open: () => store.setState({ openFor: shiftEndKey(), error: '' }),
    close(): void {
      if (!store.getState().busy) store.setState({ openFor: null });
    },
  };
}
