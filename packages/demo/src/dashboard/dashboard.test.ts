import { expect, test } from 'vitest';
import {
  buildCloseoutRange,
  buildDashboardRange,
  buildDashboardRangeInTimezone,
  buildOwnerComparisonRanges,
  buildSalesTrend,
  canAccessDashboard,
  laborEstimateNote,
  laborReportRows,
  laborSalesTarget,
  splitDeletedOrdersByTenderKind,
} from '.';

const DENVER = 'America/Denver';
/** A Friday, 14:05:30.250 in Denver. */
const NOW = Date.parse('2024-05-10T20:05:30.250Z');
const iso = (time: number) => new Date(time).toISOString();

test.each([
  ['yesterday', '', '', '2024-05-09', '2024-05-09'],
  ['thisWeek', '', '', '2024-05-05', '2024-05-10'],
  ['thisMonth', '', '', '2024-05-01', '2024-05-10'],
  ['thisYear', '', '', '2024-01-01', '2024-05-10'],
  ['whenever', '', '', '2024-05-10', '2024-05-10'],
  ['custom', '2024-03-05', '2024-03-01', '2024-03-05', '2024-03-05'],
  ['custom', '2024-03-05', '', '2024-03-05', '2024-03-05'],
])('%s %s %s runs from %s to %s, in a zone and on the device', (kind, from, to, fromDate, toDate) => {
  expect(buildDashboardRangeInTimezone(kind, DENVER, from, to, NOW)).toMatchObject({ fromDate, toDate });
  expect(buildDashboardRange(kind, from, to, new Date(2024, 4, 10, 14))).toEqual({
    fromDate,
    toDate,
    from: Date.parse(`${fromDate}T00:00`),
    to: Date.parse(`${toDate}T23:59:59.999`),
  });
});

test('the 30th of February is today in a zone, and the first of March on the device', () => {
  expect(buildDashboardRangeInTimezone('custom', DENVER, '2024-02-30', '', NOW).fromDate).toBe('2024-05-10');
  expect(buildCloseoutRange('CUSTOM', '2024-02-30', '', NOW)).toMatchObject({
    fromDate: '2024-03-01',
    reportType: 'CUSTOM',
  });
});

test.each([
  [DENVER, '2024-03-10', '2024-03-10T07:00:00.000Z', '2024-03-11T05:59:59.999Z'],
  [DENVER, '2024-11-03', '2024-11-03T06:00:00.000Z', '2024-11-04T06:59:59.999Z'],
  // Here the clocks have changed by midnight UTC, so one look-up would be an hour off.
  ['Australia/Sydney', '2024-10-06', '2024-10-05T14:00:00.000Z', '2024-10-06T12:59:59.999Z'],
])('in %s the clocks change on %s', (zone, day, from, to) => {
  const range = buildDashboardRangeInTimezone('custom', zone, day, day, NOW);
  expect([iso(range.from), iso(range.to)]).toEqual([from, to]);
});

test.each([
  ['today', '2024-05-03', '2024-05-03T20:05:30.250Z', 'Same weekdays last week · through the same local time'],
  ['yesterday', '2024-05-02', '2024-05-03T05:59:59.999Z', 'Same weekdays last week'],
  [
    'thisMonth',
    '2024-04-21',
    '2024-04-30T20:05:30.250Z',
    'Previous period with the same number of calendar days · through the same local time',
  ],
])('%s is compared with %s up to %s', (kind, fromDate, to, label) => {
  const ranges = buildOwnerComparisonRanges(kind, DENVER, null, null, NOW);
  expect([ranges.previous.fromDate, iso(ranges.previous.to), ranges.label]).toEqual([fromDate, to, label]);
  expect(ranges.current.to === NOW).toBe(ranges.partial);
});

test.each([
  ['ROLE-Store Owner', 'cashier', true],
  ['Role_Cashier', 'manager', true],
  ['store_manager', undefined, false],
])('the dashboard for %s with %s acting: %s', (profileRole, actingCashierRole, allowed) => {
  expect(canAccessDashboard({ profileRole, actingCashierRole })).toBe(allowed);
});

test('a labor target is in whole cents, is not met on unknown wages, and is hidden with them', () => {
  const labor = { laborCostVisible: true, laborCost: 100, netSales: 350 };
  expect(laborSalesTarget(labor, 25)).toMatchObject({
    requiredNetSales: 400,
    additionalNetSales: 50,
    progressPercent: 87.5,
    onTarget: false,
  });
  expect(laborSalesTarget({ ...labor, laborCost: 1.1 }, 100)).toMatchObject({ requiredNetSales: 1.1, onTarget: true });
  const partial = { ...labor, laborMissingRateSessions: 2 };
  expect(laborSalesTarget(partial, 50)).toMatchObject({ additionalNetSales: 0, onTarget: false });
  expect(laborEstimateNote(partial)).toBe('Partial estimate. 2 session(s) have no wage; costs are excluded.');
  const hidden = { ...labor, laborCostVisible: false };
  expect([laborSalesTarget(labor, 0), laborSalesTarget(labor, 101), laborSalesTarget(hidden, 25)]).toEqual([
    null,
    null,
    null,
  ]);
  expect(laborReportRows(hidden)).toEqual([]);
});

test('deleted orders of the delivery platforms are kept apart from the cash', () => {
  const split = splitDeletedOrdersByTenderKind([
    { orderTypeName: 'Door-Dash Delivery', deletedAmount: '12.5' },
    { orderType: '', orderTypeModel: { type: 'UberEats' }, deletedAmount: 4 },
    { orderType: 'Dine In', deletedAmount: 7 },
  ]);
  expect(split).toMatchObject({
    cashDeletedTotal: 7,
    deliveryDeletedTotal: 16.5,
    deliveryTotals: { doordash: { amount: 12.5 }, uber: { count: 1 } },
  });
});

test('a trend has every bucket of its range, and nothing from outside it', () => {
  const range = { fromDate: '2024-01-01', toDate: '2024-03-01' };
  const report = {
    salesByHour: [
      { hour: 12, netSales: 5 },
      { hour: 24, netSales: 9 },
    ],
    trend: [
      { bucket: '2023-12-31', netSales: 100 },
      { bucket: '2024-01-01T10:00', netSales: 1 },
      { bucket: '2024-02-01', bucketStart: Date.parse('2024-02-01T03:00Z'), netSales: 2 },
    ],
  };
  const trend = (granularity: string) => buildSalesTrend(report, granularity, range, DENVER);
  const sales = (granularity: string) =>
    trend(granularity).map(({ key, collectedSales }) => `${key}: ${collectedSales}`);
  expect(sales('month')).toEqual(['2024-01: 3', '2024-02: 0', '2024-03: 0']);
  expect(sales('year')).toEqual(['2024: 3']);
  expect(sales('week').slice(0, 2)).toEqual(['2023-12-31: 1', '2024-01-07: 0']);
  expect(trend('day')).toHaveLength(61);
  expect(trend('hour').filter(({ collectedSales }) => collectedSales)).toMatchObject([{ label: '12 PM' }]);
  expect(buildSalesTrend(report, 'day', { ...range, toDate: 'soon' }, DENVER)).toEqual([]);
});
