/** What calendar and clock on the wall show; the month counts from 1, the hour from 0 to 23. */
export interface WallTime {
  readonly year: number;
  readonly month: number;
  readonly day: number;
  readonly hour: number;
  readonly minute: number;
  readonly second: number;
}

export const WEEKDAYS_FROM_MONDAY: readonly string[] = [
  'Monday',
  'Tuesday',
  'Wednesday',
  'Thursday',
  'Friday',
  'Saturday',
  'Sunday',
];

// Making a formatter costs more than a whole receipt, above all on Android.
const formatters = new Map<string, Intl.DateTimeFormat>();

function formatterFor(timeZone: string): Intl.DateTimeFormat {
  const formatter =
    formatters.get(timeZone) ??
    new Intl.DateTimeFormat('en-US', {
      timeZone,
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
      hour12: false,
      timeZoneName: 'short',
    });
  formatters.set(timeZone, formatter);
  return formatter;
}

/** The wall time in an IANA zone with the zone's short name; nothing when the zone is unknown or the time is none. */
export function wallTimeIn(
  time: number | Date,
  timeZone: string,
): (WallTime & { readonly zoneName: string }) | undefined {
  let parts: Intl.DateTimeFormatPart[];
  try {
    parts = formatterFor(timeZone).formatToParts(new Date(time));
  } catch {
    // Throwing is the platform's only way to say that it doesn't know a zone.
    return undefined;
  }

  const part = (type: Intl.DateTimeFormatPartTypes) => parts.find((entry) => entry.type === type)?.value;
  const wall = {
    year: Number(part('year')),
    month: Number(part('month')),
    day: Number(part('day')),
    // Some engines write midnight as 24.
    hour: Number(part('hour')) % 24,
    minute: Number(part('minute')),
    second: Number(part('second')),
  };
  return Object.values(wall).every(Number.isFinite) ? { ...wall, zoneName: part('timeZoneName') ?? '' } : undefined;
}

/** The wall time in the zone that the app runs in. */
export function deviceWallTime(time: number | Date): WallTime {
  const date = new Date(time);
  return {
    year: date.getFullYear(),
    month: date.getMonth() + 1,
    day: date.getDate(),
    hour: date.getHours(),
    minute: date.getMinutes(),
    second: date.getSeconds(),
  };
}

export function weekdayName({ year, month, day }: Pick<WallTime, 'year' | 'month' | 'day'>): string {
  return WEEKDAYS_FROM_MONDAY[(new Date(Date.UTC(year, month - 1, day)).getUTCDay() + 6) % 7] ?? '';
}
