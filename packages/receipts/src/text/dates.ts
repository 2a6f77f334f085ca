// Dates are put together here from their numbers: engines differ in their English forms, and newer ones put a narrow
// no-break space before AM and PM, which a printer shows as "?".
import { twoDigits } from '@brivel/core/values';

/** When and where a paper is printed. */
export interface PrintMoment {
  /** Milliseconds since the epoch. */
  readonly now: number;
  /** An IANA name; absent or unknown means the zone the app runs in. */
  readonly timeZone?: string;
}

/** What calendar and clock on the wall show; the month counts from 1, the hour from 0 to 23. */
export interface WallTime {
  readonly year: number;
  readonly month: number;
  readonly day: number;
  readonly hour: number;
  readonly minute: number;
  readonly second: number;
}

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

export function isValidTime(time: unknown): time is number {
  return typeof time === 'number' && !Number.isNaN(new Date(time).getTime());
}

// Making a formatter costs more than a whole receipt.
const formatters = new Map<string, Intl.DateTimeFormat>();

function formatterFor(timeZone: string): Intl.DateTimeFormat | undefined {
  try {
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
  } catch {
    // An unknown zone: each paper has its own way to go on without one.
    return undefined;
  }
}

/** The wall time in a zone with the zone's short name; nothing when the platform doesn't know the zone. */
export function wallTimeIn(time: number, timeZone: string): (WallTime & { readonly zoneName: string }) | undefined {
  const parts = formatterFor(timeZone)?.formatToParts(time);
  if (!parts) return undefined;
  const part = (type: Intl.DateTimeFormatPartTypes) => parts.find((entry) => entry.type === type)?.value ?? '';
  return {
    year: Number(part('year')),
    month: Number(part('month')),
    day: Number(part('day')),
    // Some engines write midnight as 24.
    hour: Number(part('hour')) % 24,
    minute: Number(part('minute')),
    second: Number(part('second')),
    zoneName: part('timeZoneName'),
  };
}

export function localWallTime(time: number, { timeZone }: PrintMoment): WallTime {
  const zoned = timeZone ? wallTimeIn(time, timeZone) : undefined;
  if (zoned) return zoned;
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

export function monthName({ month }: WallTime): string {
  return MONTHS[month - 1] ?? '';
}

export function weekdayName({ year, month, day }: Pick<WallTime, 'year' | 'month' | 'day'>): string {
  return WEEKDAYS[new Date(Date.UTC(year, month - 1, day)).getUTCDay()] ?? '';
}

/** "3:05", on a 12-hour clock. */
export function hourAndMinute({ hour, minute }: WallTime): string {
  return `${hour % 12 || 12}:${twoDigits(minute)}`;
}

export function meridiem({ hour }: WallTime): 'AM' | 'PM' {
  return hour < 12 ? 'AM' : 'PM';
}

function timeWithSeconds(wall: WallTime): string {
  return `${hourAndMinute(wall)}:${twoDigits(wall.second)} ${meridiem(wall)}`;
}

/** "03-07-2025 1:05:09 PM" */
export function receiptDateText(time: number, moment: PrintMoment): string {
  const wall = localWallTime(time, moment);
  return `${twoDigits(wall.month)}-${twoDigits(wall.day)}-${wall.year} ${timeWithSeconds(wall)}`;
}

/** "3/7/2025, 1:05:09 PM" */
export function localDateTimeText(time: number, moment: PrintMoment): string {
  const wall = localWallTime(time, moment);
  return `${wall.month}/${wall.day}/${wall.year}, ${timeWithSeconds(wall)}`;
}
