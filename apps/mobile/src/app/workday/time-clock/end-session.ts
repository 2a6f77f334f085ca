import { brivelApi, type TimeClockSession, wasRefused } from '@brivel/api';
import { currentRegisterScope } from '@brivel/core';
import { isClockedOut } from './sessions';

/** An employee, at the store whose time clock they use. */
export interface Worker {
  readonly storeId: number;
  readonly userId: number;
}

function createSessionEnds() {
  /** The shifts whose end was asked for here, until their employee hears of it. A slow service ends them late. */
  const ended = new Map<string, number>();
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
      ended.set(key, session.id);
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
    takeEndedSession(worker: Worker, active: TimeClockSession | null): number | undefined {
      const key = keyOf(worker);
      const sessionId = ended.get(key);
      if (active?.id === sessionId) return undefined;
      ended.delete(key);
      return active ? undefined : sessionId;
    },
  };
}

export const { endSession, takeEndedSession } = createSessionEnds();
