/*
 * Decides who may see the team's tips and which dates a custom tips period accepts. A custom
 * period is checked first and then, like the named ones, turned into a range by the dashboard's
 * builder.
 */
import { isAdminRole } from '@brivel/core/rules';
import { textOf } from '@brivel/core/values';
import type { Instant } from '@brivel/sale-rules';
import { daysBetween, readIsoDate } from '../dashboard/calendar';
import { buildDashboardRangeInTimezone, type DashboardRange, type DateText } from '../dashboard/ranges';

const MOST_DAYS = 366;

const RANGE_KINDS = new Map([
  ['custom', 'custom'],
  ['week', 'thisWeek'],
  ['month', 'thisMonth'],
  ['year', 'thisYear'],
]);

/** Whoever stands at the register decides, also when an owner is signed in on it. */
export function canViewTeamTips(profileRole: unknown, actingCashierId: unknown, actingCashierRole: unknown): boolean {
  const id = textOf(actingCashierId).trim();
  if (id === '' || id.toLowerCase() === 'admin') return isAdminRole(profileRole);
  // A numbered cashier is judged by their own role: an owner's profile does not help, and ids such
  // as `0` or `01` fail outright.
  return /^[1-9]\d*$/.test(id) && isAdminRole(actingCashierRole);
}

/** What is wrong with the range, or null. */
export function validatePersonalTipsDates(startDate: string, endDate: string): string | null {
  const start = readIsoDate(startDate);
  const end = readIsoDate(endDate);
  if (!start || !end) return 'Enter valid start and end dates (YYYY-MM-DD).';
  if (daysBetween(start, end) < 0) return 'The end date must be on or after the start date.';
  // The difference leaves out one of the two end days: 1 January to 31 December 2024 is 365 and
  // passes, 1 January 2025 gives 366 and is refused.
  return daysBetween(start, end) >= MOST_DAYS ? 'Choose a date range of 366 days or fewer.' : null;
}

/** No caller in the app. */
export function buildPersonalTipsRange(
  period: string,
  timeZone: string,
  startDate?: DateText,
  endDate?: DateText,
  now?: Instant,
): DashboardRange {
  const fault = period === 'custom' && validatePersonalTipsDates(startDate ?? '', endDate ?? '');
  if (fault) throw new Error(fault);
  // A period that is not in the map counts as today.
  return buildDashboardRangeInTimezone(RANGE_KINDS.get(period) ?? 'today', timeZone, startDate, endDate, now);
}
