import type { TimeClockSession } from '@brivel/api';
import { runningBreak } from './sessions';

const REMINDERS = new Map([
  ['SCHEDULED', 'An email reminder is scheduled for 10 minutes before your planned return.'],
  ['SENT', 'Your return reminder email has been sent.'],
  ['EMAIL_DISABLED', 'Email reminders are disabled by your store or notification preferences.'],
  ['MISSING_EMAIL', 'No employee email is configured, so an email reminder cannot be sent.'],
  ['UNCERTAIN', 'Email delivery could not be confirmed. Follow your planned return time.'],
]);

const MOMENT: Intl.DateTimeFormatOptions = {
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  hour12: true,
  minute: '2-digit',
  timeZoneName: 'short',
};

/** "Jul 4, 2:30 PM MDT" on a device in US English. */
export function formatMoment(moment: number, timeZone: string): string {
  try {
    return new Date(moment).toLocaleString(undefined, { ...MOMENT, timeZone });
  } catch {
    // A zone that this device doesn't know must not take the lock card down. The text names its zone, so it stays true.
    return new Date(moment).toLocaleString(undefined, MOMENT);
  }
}

export function breakConfirmation(session: TimeClockSession, timeZone: string): string {
  const started = runningBreak(session) ?? session.breaks.at(-1);
  return [
    started?.plannedEndAt
      ? `Planned return: ${formatMoment(started.plannedEndAt, timeZone)}.`
      : 'Your break has started.',
    REMINDERS.get(started?.reminderStatus ?? '') ?? 'No email reminder is scheduled for this break.',
    'End your break when you return; the timer does not clock you back in automatically.',
  ].join(' ');
}

export function onBreakText(startAt: number | null | undefined, now: number): string {
  if (typeof startAt !== 'number' || !Number.isFinite(startAt)) return 'On break';
  const minutes = Math.max(0, Math.floor((now - startAt) / 60_000));
  return `On break · ${minutes} ${minutes === 1 ? 'minute' : 'minutes'}`;
}
