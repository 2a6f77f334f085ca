import { brivelApi, type TimeClockSession, wasRefused } from '@brivel/api';
import { currentRegisterScope } from '@brivel/core';
import { isClockedOut } from './sessions';

/** An employee, at the store whose time clock they use. */
export interface Worker {
  readonly storeId: number;
  readonly userId: number;
}

interface EndedSession {
  readonly sessionId: number;
  /** The employee has yet to hear of it. A slow service ends a shift late. */
  readonly isNews: boolean;
}

function createSessionEnds() {
  /** Each employee's last shift whose end was asked for here, until their next one runs. */
  const ended = new Map<string, EndedSession>();
  const keyOf = ({ userId }: Worker) => `${currentRegisterScope()}:${userId}`;

  return {
    /**
     * Clocks out of the session that was just read. If the answer is lost, the status tells whether the shift has ended: a
     * second try could only say "already clocked out", and there would be no closeout report.
     */
    async endSession(worker: Worker, session: TimeClockSession, unclear: string): Promise<void> {
      const { workforce } = brivelApi;
      const { storeId, userId } = worker;
      const key = keyOf(worker);
      ended.set(key, { sessionId: session.id, isNews: true });
      let failure: unknown = new Error(unclear);
      try {
        const closed = await workforce.clockOut({ storeId, userId });
        if (isClockedOut(closed)) return;
      } catch (error) {
        failure = error;
      }
      const status = await workforce.status(storeId, userId).catch(() => null);
      if (status?.activeSession === null) return;
      if (status && wasRefused(failure)) ended.delete(key);
      throw failure;
    },

    /** For whoever tells an employee that they are off the clock, and offers the report. Nothing while `active` runs. */
    takeEndedSession(worker: Worker, active: TimeClockSession | null): EndedSession | undefined {
      const key = keyOf(worker);
      const last = ended.get(key);
      if (!last || active?.id === last.sessionId) return undefined;
      if (active) ended.delete(key);
      else ended.set(key, { ...last, isNews: false });
      return active ? undefined : last;
    },
  };
}

export const { endSession, takeEndedSession } = createSessionEnds();
