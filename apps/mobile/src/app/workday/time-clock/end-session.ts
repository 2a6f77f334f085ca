import { brivelApi, type TimeClockSession } from '@brivel/api';
import { answerOf } from './answer-of';
import { isClockedOut } from './sessions';

/** An employee, at the store whose time clock they use. */
export interface Worker {
  readonly storeId: number;
  readonly userId: number;
}

/**
 * Clocks out of the session that was just read, and gives its id. If the answer is lost, the status tells whether the
 * shift has ended: a second try could only say "already clocked out", and there would be no closeout report.
 */
export async function endSession(
  { storeId, userId }: Worker,
  session: TimeClockSession,
  unclear: string,
): Promise<number> {
  const { workforce } = brivelApi;
  let failure: unknown = new Error(unclear);
  try {
    const closed = await answerOf(workforce.clockOut({ storeId, userId }));
    if (isClockedOut(closed)) return closed.id;
  } catch (error) {
    failure = error;
  }
  const status = await answerOf(workforce.status(storeId, userId)).catch(() => null);
  if (status?.activeSession === null) return session.id;
  throw failure;
}
