import { deviceWallTime, type WallTime, wallTimeIn } from '@brivel/core/rules';
import { twoDigits } from '@brivel/core/values';
import { DEFAULT_STORE_TIME_ZONE, type Instant } from '@brivel/sale-rules';
import { DAY_MS } from '../commerce/state';

export interface CalendarDate {
  readonly year: number;
  /** 1 to 12. */
  readonly month: number;
  readonly day: number;
}

/** The date's midnight in UTC, where all days are equally long. A month or a day that overflows rolls over. */
export const utcMidnight = ({ year, month, day }: CalendarDate): number => Date.UTC(year, month - 1, day);

export function utcDateOf(time: number): CalendarDate {
  const date = new Date(time);
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() };
}

export const addDays = (date: CalendarDate, days: number): CalendarDate => utcDateOf(utcMidnight(date) + days * DAY_MS);

export const daysBetween = (first: CalendarDate, last: CalendarDate): number =>
  (utcMidnight(last) - utcMidnight(first)) / DAY_MS;

/** Weeks begin on Sunday. */
export const weekStart = (date: CalendarDate): CalendarDate => addDays(date, -new Date(utcMidnight(date)).getUTCDay());

export const dateText = ({ year, month, day }: CalendarDate): string => `${year}-${twoDigits(month)}-${twoDigits(day)}`;

function dateNumbers(text: string | null | undefined): CalendarDate | null {
  const [year, month, day] = (text ?? '').split('-').map(Number);
  return year && month && day && Number.isFinite(utcMidnight({ year, month, day })) ? { year, month, day } : null;
}

/** "2024-02-30" is the first of March. */
export function readRollingDate(text: string | null | undefined): CalendarDate | null {
  const date = dateNumbers(text);
  return date && addDays(date, 0);
}

/** "2024-02-30" is no date; "2024-2-3" is one. */
export function readExistingDate(text: string | null | undefined): CalendarDate | null {
  const date = dateNumbers(text);
  return date && dateText(addDays(date, 0)) === dateText(date) ? date : null;
}

/** An existing date, written exactly as "YYYY-MM-DD". */
export const readIsoDate = (text: string): CalendarDate | null =>
  /^\d{4}-\d\d-\d\d$/.test(text) ? readExistingDate(text) : null;

function wallTime(instant: Instant, timeZone: string): WallTime {
  const wall = wallTimeIn(instant, timeZone);
  if (!wall) throw new RangeError(`Invalid time zone specified: ${timeZone}`);
  return wall;
}

export function calendarDateInTimezone(instant: Instant, timeZone: string): CalendarDate {
  const { year, month, day } = wallTime(instant, timeZone);
  return { year, month, day };
}

const sinceMidnight = ({ hour, minute, second }: WallTime) => ((hour * 60 + minute) * 60 + second) * 1000;

/** What the zone's clock shows, in milliseconds since it showed midnight. */
export const timeOfDayMs = (instant: number, timeZone: string): number =>
  sinceMidnight(wallTime(instant, timeZone)) + new Date(instant).getUTCMilliseconds();

/** Negative west of Greenwich. Exact for an instant on a whole second: a wall clock shows no milliseconds. */
export function timezoneOffsetMs(instant: number, timeZone: string): number {
  const wall = wallTime(instant, timeZone);
  return utcMidnight(wall) + sinceMidnight(wall) - instant;
}

/** When the zone's clock shows this time of this date. The second look-up finds an offset that changes on that day. */
export function zonedInstant(date: CalendarDate, timeZone: string, timeOfDay = 0): number {
  const milliseconds = timeOfDay % 1000;
  const asUtc = utcMidnight(date) + timeOfDay - milliseconds;
  const guess = asUtc - timezoneOffsetMs(asUtc, timeZone);
  return asUtc - timezoneOffsetMs(guess, timeZone) + milliseconds;
}

/** No caller in the app. */
export const toDateInputValue = (date: Instant): string => dateText(deviceWallTime(date));

/** No caller in the app. */
export function resolveDashboardTimezone(fallback = DEFAULT_STORE_TIME_ZONE): string {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone || fallback;
  } catch {
    // A device without time-zone data.
    return fallback;
  }
}
