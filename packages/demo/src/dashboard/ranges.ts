/*
 * Turns a named kind of period, or a custom pair of dates, into a span of epoch milliseconds
 * together with its first and last calendar dates. The builders find today's date, let `daysOf`
 * choose the first and last day, and have `rangeOf` turn these into instants. They differ in whose
 * midnight counts, the device's or that of a named time zone, and in the reader used for the
 * custom dates.
 */
import { deviceWallTime } from '@brivel/core/rules';
import { device } from '@brivel/device';
import type { Instant } from '@brivel/sale-rules';
import {
  addDays,
  type CalendarDate,
  calendarDateInTimezone,
  dateText,
  daysBetween,
  readExistingDate,
  readRollingDate,
  weekStart,
  zonedInstant,
} from './calendar';

/** Both ends are included. */
export interface DashboardRange {
  readonly from: number;
  readonly to: number;
  /** "YYYY-MM-DD", as is the next. */
  readonly fromDate: string;
  readonly toDate: string;
}

export type DateText = string | null;

type Days = readonly [first: CalendarDate, last: CalendarDate];

/** A kind that isn't known is today. */
function daysOf(kind: string, today: CalendarDate, from: CalendarDate | null, to: CalendarDate | null): Days {
  switch (kind) {
    case 'yesterday':
      return [addDays(today, -1), addDays(today, -1)];
    case 'thisWeek':
      return [weekStart(today), today];
    case 'thisMonth':
      // A current period stops at today, not at its own end: on 14 May this gives 1 to 14 May.
      return [{ ...today, day: 1 }, today];
    case 'thisYear':
      return [{ ...today, month: 1, day: 1 }, today];
    case 'custom': {
      const first = from ?? today;
      // An end that is missing, or not after the start, gives a single day: 10 May to 8 May
      // becomes 10 May alone.
      return [first, to && daysBetween(first, to) > 0 ? to : first];
    }
    default:
      return [today, today];
  }
}

/** A day ends where the next begins, which may be after 23 or 25 hours. */
function rangeOf([first, last]: Days, startOf: (date: CalendarDate) => number): DashboardRange {
  // One millisecond before the midnight after `last`, so that neighbouring ranges neither overlap
  // nor leave a gap.
  return { from: startOf(first), to: startOf(addDays(last, 1)) - 1, fromDate: dateText(first), toDate: dateText(last) };
}

/** By the device's own clock. No caller in the app. */
export function buildDashboardRange(
  kind: string,
  fromDate?: DateText,
  toDate?: DateText,
  now: Instant = device.clock.now(),
): DashboardRange {
  const days = daysOf(kind, deviceWallTime(now), readRollingDate(fromDate), readRollingDate(toDate));
  return rangeOf(days, ({ year, month, day }) => new Date(year, month - 1, day).getTime());
}

export function buildDashboardRangeInTimezone(
  kind: string,
  timeZone: string,
  fromDate?: DateText,
  toDate?: DateText,
  now: Instant = device.clock.now(),
): DashboardRange {
  const days = daysOf(
    kind,
    calendarDateInTimezone(now, timeZone),
    readExistingDate(fromDate),
    readExistingDate(toDate),
  );
  return rangeOf(days, (date) => zonedInstant(date, timeZone));
}

const CLOSEOUT_KINDS = new Map([
  ['WEEKLY', 'thisWeek'],
  ['MONTHLY', 'thisMonth'],
  ['CUSTOM', 'custom'],
]);

/** No caller in the app. */
export function buildCloseoutRange(reportType: string, fromDate?: DateText, toDate?: DateText, now?: Instant) {
  // A report type outside the map covers today, and the two dates then have no effect.
  return { ...buildDashboardRange(CLOSEOUT_KINDS.get(reportType) ?? 'today', fromDate, toDate, now), reportType };
}
