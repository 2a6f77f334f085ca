import type { TimeClockBreak, TimeClockSession } from '@brivel/api';

type Session = TimeClockSession | null | undefined;

export const isOnBreak = (session: Session): boolean => session?.status === 'ON_BREAK';

export const runningBreak = (session: Session): TimeClockBreak | undefined =>
  session?.breaks.find(({ status }) => status === 'ACTIVE');

/** Nobody has clocked in or out, or begun or ended a break, between the two readings. */
export const isUnchanged = (before: Session, now: Session): boolean =>
  before?.id === now?.id && before?.status === now?.status;

/** A shift that a manager has yet to review has ended all the same. */
export const isClockedOut = (session: Session): session is TimeClockSession =>
  Boolean(session?.clockOutAt) && (session?.status === 'CLOSED' || session?.status === 'NEEDS_REVIEW');
