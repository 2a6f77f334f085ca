/*
 * Works out hours and labor cost from time clock sessions and pay records. `rowsFor` clips each
 * session to the requested range, and `laborRow` takes off unpaid breaks and applies the pay in
 * force. Salaries are counted apart by `salariesIn`, from calendar days instead of hours worked.
 * `getLocalDemoLaborSummary` adds the two and sets them against net sales. Times are in
 * milliseconds, and open sessions are measured up to the device's current time.
 */
import { numberOr, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import { sumOf } from '@brivel/sale-rules';
import { DAY_MS, demoMoney, type LocalDemoState, MINUTE_MS } from '../commerce/state';
import type { Break, LocalDemoLaborRow, LocalDemoLaborSummary, PayRecord, TimeClockSession } from './records';
import { displayName, getStore, type LocalDemoWorkforceStore } from './workforce-store';

/**
 * Spreads a yearly salary evenly over calendar days: 36,500 a year is 100 a day.
 */
const DAYS_A_YEAR = 365;

/**
 * The loose comparison covers both null and undefined.
 */
export const isOpen = (session: TimeClockSession): boolean => session.clockOutAt == null;

/** The one that took effect last; of equals, the one created first. */
export function latestCompensation(records: readonly PayRecord[]): PayRecord | undefined {
  let latest: PayRecord | undefined;
  for (const record of records) {
    if (!latest || Number(record.effectiveFrom) > Number(latest.effectiveFrom)) latest = record;
  }
  return latest;
}

function breakMinutes(breaks: readonly Break[], type: Break['breakType'], start: number, end: number): number {
  // A break without an end runs to the end of the row. In a row from minute 0 to 60, a break from
  // 50 to 70 counts 10 minutes. One from 70 to 80 would give -10, which the outer maximum turns
  // into 0.
  const overlap = ({ startAt, endAt = end }: Break) => Math.max(0, Math.min(end, endAt) - Math.max(start, startAt));
  const ofType = breaks.filter(({ breakType }) => breakType === type);
  return sumOf(ofType, (pause) => overlap(pause) / MINUTE_MS);
}

function laborRow(store: LocalDemoWorkforceStore, session: TimeClockSession, start: number, end: number) {
  const { userId, clockInAt, clockOutAt } = session;
  const unpaidBreakMinutes = breakMinutes(session.breaks, 'UNPAID', start, end);
  // Only unpaid breaks are taken off: 480 minutes with 30 unpaid leave 450, which at 20 an hour
  // costs 150. The maximum keeps overlapping breaks from making the time negative.
  const workedMinutes = Math.max(0, (end - start) / MINUTE_MS - unpaidBreakMinutes);

  // The pay at the row's start holds for the whole row.
  const pay = latestCompensation(
    store.compensation.filter((record) => record.userId === userId && Number(record.effectiveFrom) <= start),
  );
  // A missing rate stays undefined, so the summary can count it as missing, while a real rate of 0
  // is kept as 0.
  const hourlyRate = pay?.hourlyRate == null ? undefined : Number(pay.hourlyRate);
  // A lock counts only if it has not been reopened and covers the whole row. One without an
  // employee applies to everyone, since the user is then compared with itself.
  const lock = store.locks.find(
    ({ reopenedAt, from, to, employeeId }) =>
      !reopenedAt && Number(from) <= start && Number(to) >= end && Number(employeeId ?? userId) === userId,
  );

  // The cost is left undefined for salaried staff, whose pay the summary adds separately, so it is
  // not counted twice. Without any pay record the row reads as hourly with no rate and no cost.
  return withoutAbsent<LocalDemoLaborRow>({
    sessionId: session.id,
    userId,
    storeId: store.storeId,
    employeeName: displayName(store, userId),
    clockInAt,
    clockOutAt,
    workedMinutes,
    unpaidBreakMinutes,
    paidBreakMinutes: breakMinutes(session.breaks, 'PAID', start, end),
    status: session.status,
    openSession: isOpen(session),
    rangeClipped: start !== clockInAt || end !== clockOutAt,
    needsReview: session.needsReview,
    payType: pay?.payType === 'SALARY' ? 'SALARY' : 'HOURLY',
    hourlyRate,
    estimatedLaborCost: pay?.payType === 'HOURLY' ? (workedMinutes / 60) * (hourlyRate ?? 0) : undefined,
    lockedAt: lock?.lockedAt,
  });
}

/** One row for each session that overlaps the range; without a user, everyone's. */
export function rowsFor(store: LocalDemoWorkforceStore, from: number, to: number, userId?: number) {
  // Read once, so that every open session ends at the same moment.
  const now = device.clock.now();
  return store.sessions.flatMap((session): LocalDemoLaborRow[] => {
    const end = session.clockOutAt ?? now;
    // Sessions that merely touch the range are left out: one that ends exactly at `from` or starts
    // exactly at `to` gives no row.
    const wanted = (userId === undefined || session.userId === userId) && session.clockInAt < to && end > from;
    return wanted ? [laborRow(store, session, Math.max(from, session.clockInAt), Math.min(to, end))] : [];
  });
}

/** The salaries in force during the range. They are owed whether or not anyone worked. */
export function salariesIn(store: LocalDemoWorkforceStore, from: number, to: number) {
  return store.compensation.flatMap((record) => {
    const start = Number(record.effectiveFrom);
    // Pay without an end stays in force indefinitely, so the end of the range limits it.
    const end = Number(record.effectiveUntil ?? Infinity);
    if (!(record.payType === 'SALARY' && start < to && end > from)) return [];
    // Only the shared part counts. In a ten-day range, a salary that starts after day 7 is owed
    // for 3 days, which at 36,500 a year is 300.
    const days = Math.max(0, Math.min(to, end) - Math.max(from, start)) / DAY_MS;
    return [{ record, days, amount: (numberOr(record.annualSalary, 0) * days) / DAYS_A_YEAR }];
  });
}

export function getLocalDemoLaborSummary(
  state: LocalDemoState,
  storeId: number,
  from: number,
  to: number,
  netSales: number,
): LocalDemoLaborSummary {
  const store = getStore(state, storeId);
  // With the feature off, no figures are worked out and the caller gets only the flag.
  if (!store.feature.enabled) return { laborCostVisible: false };

  const rows = rowsFor(store, from, to);
  const laborHours = sumOf(rows, (row) => row.workedMinutes) / 60;
  const wages = sumOf(rows, (row) => row.estimatedLaborCost ?? 0);
  const laborCost = demoMoney(wages + sumOf(salariesIn(store, from, to), (salary) => salary.amount));
  // Salaried rows have no hourly rate by nature, so they are not counted as missing one.
  const withoutRate = rows.filter((row) => row.payType !== 'SALARY' && row.hourlyRate === undefined).length;
  const stillOpen = rows.filter((row) => row.openSession).length;

  // The ratios fall back to 0 when there are no sales or no hours, which avoids dividing by zero.
  // Sales of 1000 with a cost of 250 over 10 hours give 25 percent, 100 an hour and 750 left. A
  // missing rate or an open session marks the estimate as partial.
  return {
    laborHours,
    laborCost,
    laborCostPct: netSales > 0 ? (laborCost / netSales) * 100 : 0,
    salesPerLaborHour: laborHours > 0 ? netSales / laborHours : 0,
    salesAfterLabor: netSales - laborCost,
    laborCostVisible: true,
    laborMissingRateSessions: withoutRate,
    laborOpenSessions: stillOpen,
    laborLegacyBaseSessions: 0,
    laborEstimatePartial: withoutRate > 0 || stillOpen > 0,
  };
}
