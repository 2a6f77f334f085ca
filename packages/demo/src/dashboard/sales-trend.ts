/*
 * Builds the points of a sales chart in two steps: it lays out empty buckets, then adds the
 * report's rows to them in place. Hours take their own path, which ignores the range. The other
 * granularities are each described by a `Period`, and one key function serves both the layout and
 * the rows, so a row finds its bucket by equal text.
 */
import { numberOr } from '@brivel/core/values';
import {
  addDays,
  type CalendarDate,
  calendarDateInTimezone,
  dateText,
  daysBetween,
  readIsoDate,
  utcMidnight,
  weekStart,
} from './calendar';
import type { DashboardRange } from './ranges';

export interface SalesTrendBucket {
  readonly key: string;
  readonly label: string;
  collectedSales: number;
  orderCount: number;
}

interface Sales {
  readonly netSales?: unknown;
  readonly orderCount?: unknown;
}

interface TrendRow extends Sales {
  /** Begins with "YYYY-MM-DD". */
  readonly bucket?: string | null;
  readonly bucketStart?: number | null;
}

interface SalesReport {
  readonly salesByHour?: readonly (Sales & { readonly hour: number })[] | null;
  readonly trend?: readonly TrendRow[] | null;
}

interface Period {
  /**
   * How much of "YYYY-MM-DD" makes the key: 10 characters keep the day, 7 give "2026-05" and 4
   * give "2026".
   */
  readonly keyLength: number;
  readonly startOf: (date: CalendarDate) => CalendarDate;
  readonly after: (start: CalendarDate) => CalendarDate;
  readonly label: (start: CalendarDate) => string;
}

/** In UTC, so that the device's zone never shifts the date. */
const named = (date: CalendarDate, day?: 'numeric') =>
  new Date(utcMidnight(date)).toLocaleDateString(undefined, { month: 'short', day, year: 'numeric', timeZone: 'UTC' });

const DAY: Period = {
  keyLength: 10,
  startOf: (date) => date,
  after: (start) => addDays(start, 1),
  label: (start) => named(start, 'numeric'),
};
const WEEK: Period = {
  keyLength: 10,
  startOf: weekStart,
  after: (start) => addDays(start, 7),
  label: (start) => `Week of ${named(start, 'numeric')}`,
};
const MONTH: Period = {
  keyLength: 7,
  startOf: (date) => ({ ...date, day: 1 }),
  // No month is longer than 31 days, so this lands in the next one: 1 February gives 4 March in a
  // common year, which `day: 1` takes back to 1 March.
  after: (start) => ({ ...addDays(start, 31), day: 1 }),
  label: named,
};
const YEAR: Period = {
  keyLength: 4,
  startOf: ({ year }) => ({ year, month: 1, day: 1 }),
  after: (start) => ({ ...start, year: start.year + 1 }),
  label: ({ year }) => String(year),
};
const PERIODS = new Map(Object.entries({ week: WEEK, month: MONTH, year: YEAR }));

const emptyBucket = (key: string, label: string): SalesTrendBucket => ({
  key,
  label,
  collectedSales: 0,
  orderCount: 0,
});

function addTo(bucket: SalesTrendBucket | undefined, { netSales, orderCount }: Sales): void {
  // Drops a row without a bucket, such as one whose hour is outside 0 to 23.
  if (!bucket) return;
  bucket.collectedSales += numberOr(netSales, 0);
  bucket.orderCount += numberOr(orderCount, 0);
}

function hourBuckets({ salesByHour }: SalesReport): SalesTrendBucket[] {
  // `hour % 12` is 0 at midnight and at noon, which `|| 12` turns into "12 AM" and "12 PM"; hour
  // 15 becomes "3 PM".
  const buckets = Array.from({ length: 24 }, (_, hour) =>
    emptyBucket(String(hour), `${hour % 12 || 12} ${hour < 12 ? 'AM' : 'PM'}`),
  );
  for (const row of salesByHour ?? []) addTo(buckets[row.hour], row);
  return buckets;
}

function dateOfRow({ bucket, bucketStart }: TrendRow, timeZone: string): CalendarDate | null {
  // A finite `bucketStart` goes before the text, even when it is 0.
  const hasStart = typeof bucketStart === 'number' && Number.isFinite(bucketStart);
  return hasStart ? calendarDateInTimezone(bucketStart, timeZone) : readIsoDate((bucket ?? '').slice(0, 10));
}

/**
 * One bucket for every hour, day, week, month or year of the range, also where nothing was sold.
 * No caller in the app.
 */
export function buildSalesTrend(
  report: SalesReport,
  granularity: string,
  range: Pick<DashboardRange, 'fromDate' | 'toDate'>,
  timeZone: string,
): SalesTrendBucket[] {
  if (granularity === 'hour') return hourBuckets(report);
  const first = readIsoDate(range.fromDate);
  const last = readIsoDate(range.toDate);
  if (!first || !last) return [];

  const period = PERIODS.get(granularity) ?? DAY;
  const keyOf = (date: CalendarDate) => dateText(period.startOf(date)).slice(0, period.keyLength);
  const buckets = new Map<string, SalesTrendBucket>();
  // Starts at the beginning of the period that holds `first`, which may lie before the range.
  for (let start = period.startOf(first); daysBetween(start, last) >= 0; start = period.after(start)) {
    buckets.set(keyOf(start), emptyBucket(keyOf(start), period.label(start)));
  }
  for (const row of report.trend ?? []) {
    const date = dateOfRow(row, timeZone);
    // The row's own date is tested, because the outer buckets can be wider than the range: from 10
    // May by month, a row of 3 May has the key of the May bucket but must not count.
    if (date && daysBetween(first, date) >= 0 && daysBetween(date, last) >= 0) addTo(buckets.get(keyOf(date)), row);
  }
  return [...buckets.values()];
}
