import { twoDigits } from '@brivel/core/values';

export const DEFAULT_STORE_TIME_ZONE = 'America/Denver';

/** Milliseconds since the epoch, or a date. */
export type Instant = number | Date;

/** What the calendar and the clock on the wall show. */
export interface WallClock {
  /** YYYY-MM-DD */
  date: string;
  /** "Monday" to "Sunday" */
  weekday: string;
  /** 0 to 23 */
  hour: number;
  minute: number;
}

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

function wallClockOf(year: number, month: number, day: number, hour: number, minute: number): WallClock {
  const date = `${String(year).padStart(4, '0')}-${twoDigits(month)}-${twoDigits(day)}`;
  const weekday = WEEKDAYS[new Date(Date.UTC(year, month - 1, day)).getUTCDay()] ?? '';
  return { date, weekday, hour, minute };
}

export function deviceWallClock(instant: Instant): WallClock {
  const local = new Date(instant);
  return wallClockOf(local.getFullYear(), local.getMonth() + 1, local.getDate(), local.getHours(), local.getMinutes());
}

// Making a formatter costs far more than using one, above all on Android.
const formatters = new Map<string, Intl.DateTimeFormat>();

function formatterFor(timeZone: string): Intl.DateTimeFormat {
  let formatter = formatters.get(timeZone);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat('en-US', {
      timeZone,
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
      hour12: false,
    });
    formatters.set(timeZone, formatter);
  }
  return formatter;
}

/** The wall clock of an IANA time zone, or null when the platform doesn't know the zone or the instant is none. */
export function zoneWallClock(instant: Instant, timeZone: string): WallClock | null {
  let parts: Intl.DateTimeFormatPart[];
  try {
    parts = formatterFor(timeZone).formatToParts(new Date(instant));
  } catch {
    // Throwing is the platform's only way to say that it doesn't know a zone.
    return null;
  }

  const part = (type: Intl.DateTimeFormatPartTypes) => Number(parts.find((entry) => entry.type === type)?.value);
  // Some engines call the first hour of the day 24.
  const numbers = [part('year'), part('month'), part('day'), part('hour') % 24, part('minute')] as const;
  return numbers.every(Number.isFinite) ? wallClockOf(...numbers) : null;
}

/** The zone's wall clock; the device's own for an empty or unknown zone. */
export function wallClock(instant: Instant, timeZone?: string | null): WallClock {
  const zone = timeZone?.trim();
  return (zone ? zoneWallClock(instant, zone) : null) ?? deviceWallClock(instant);
}

export function weekdayLongEnUS(instant: Instant, timeZone?: string | null): string {
  return wallClock(instant, timeZone).weekday;
}

export function minutesSinceMidnight({ hour, minute }: WallClock): number {
  return hour * 60 + minute;
}

export function minuteOfDay(instant: Instant, timeZone?: string | null): number {
  return minutesSinceMidnight(wallClock(instant, timeZone));
}
