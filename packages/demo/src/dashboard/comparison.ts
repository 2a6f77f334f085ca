// No caller in the app.
import { device } from '@brivel/device';
import type { Instant } from '@brivel/sale-rules';
import {
  addDays,
  calendarDateInTimezone,
  dateText,
  daysBetween,
  readExistingDate,
  timeOfDayMs,
  zonedInstant,
} from './calendar';
import { buildDashboardRangeInTimezone, type DashboardRange, type DateText } from './ranges';

export interface OwnerComparisonRanges {
  readonly current: DashboardRange;
  readonly previous: DashboardRange;
  readonly label: string;
  /** The current range is still running, so both end at the present time of day. */
  readonly partial: boolean;
}

/** "thisMonth" on the 10th is compared with the ten days before the 1st, not with the start of last month. */
export function buildOwnerComparisonRanges(
  kind: string,
  timeZone: string,
  fromDate?: DateText,
  toDate?: DateText,
  at: Instant = device.clock.now(),
): OwnerComparisonRanges {
  const now = Number(at);
  const today = calendarDateInTimezone(now, timeZone);
  const whole = buildDashboardRangeInTimezone(kind, timeZone, fromDate, toDate, now);
  const partial = now >= whole.from && now < whole.to;
  const current = partial ? { ...whole, to: now, toDate: dateText(today) } : whole;

  const first = readExistingDate(current.fromDate) ?? today;
  const last = readExistingDate(current.toDate) ?? first;
  const byLength = ['custom', 'thisMonth', 'thisYear'].includes(kind);
  const shift = byLength ? -(daysBetween(first, last) + 1) : -7;
  const lastBefore = addDays(last, shift);
  const previous = buildDashboardRangeInTimezone(
    'custom',
    timeZone,
    dateText(addDays(first, shift)),
    dateText(lastBefore),
    now,
  );
  const label = byLength ? 'Previous period with the same number of calendar days' : 'Same weekdays last week';
  if (!partial) return { current, previous, label, partial };

  const to = Math.min(previous.to, zonedInstant(lastBefore, timeZone, timeOfDayMs(now, timeZone)));
  return { current, previous: { ...previous, to }, label: `${label} · through the same local time`, partial };
}
