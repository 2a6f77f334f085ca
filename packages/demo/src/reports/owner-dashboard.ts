/*
 * Extends the dashboard into the owner's view, with headline figures, a day-by-day trend and the
 * best and worst day. Headlines come from the dashboard's totals, while the trend is added up
 * again from the orders, so a caller must pass the same orders that the dashboard counted.
 * Customer retention is a block of its own, which can also be served alone; it has real card
 * totals but zeros for everything that needs a card fingerprint.
 */
import { demoMoney, type DemoOrder } from '../commerce/state';
import { calendarDateInTimezone, dateText } from '../dashboard/calendar';
import type { LocalDemoDashboard } from './dashboard-report';

interface DaySales {
  readonly bucket: string;
  /** The time of one of the day's orders, not its midnight. */
  readonly bucketStart: number;
  readonly netSales: number;
  readonly orderCount: number;
  readonly averageOrderValue: number;
}

/**
 * Adds the orders up by calendar day. Days without orders get no entry, so the trend may have
 * gaps.
 */
function dailyTrend(orders: readonly DemoOrder[], timeZone: string): DaySales[] {
  const days = new Map<string, DaySales>();
  for (const { orderDate, totalAmount, tax, exciseTax, tips } of orders) {
    // The day is that of the report's time zone, so an order shortly before midnight there stays
    // on that day even if UTC has moved on.
    const bucket = dateText(calendarDateInTimezone(orderDate, timeZone));
    const day = days.get(bucket) ?? { bucket, bucketStart: orderDate, netSales: 0, orderCount: 0 };
    // The same deduction as in the dashboard's net sales, added to the day so far. Orders of 30
    // and 50 net bring the day to 80, two orders and an average of 40.
    const netSales = demoMoney(day.netSales + totalAmount - tax - exciseTax - tips);
    const orderCount = day.orderCount + 1;
    days.set(bucket, { ...day, netSales, orderCount, averageOrderValue: demoMoney(netSales / orderCount) });
  }
  // Each start lies within its own day, so this puts the days in calendar order whatever order the
  // sales came in.
  return [...days.values()].sort((a, b) => a.bucketStart - b.bucketStart);
}

/**
 * `day` is undefined when the range has no sales; the label then says so and the figures are zero.
 */
function windowOf(day: DaySales | undefined) {
  return { label: day?.bucket ?? 'No sales in range', netSales: day?.netSales ?? 0, orderCount: day?.orderCount ?? 0 };
}

export function retentionBlock({ paymentTypes: [, card] }: LocalDemoDashboard) {
  return {
    uniqueFingerprints: 0,
    returningFingerprints: 0,
    newFingerprints: 0,
    currentMonthRetentionRate: 0,
    last60DayRetentionRate: 0,
    repeatVisitCount: 0,
    averageSpendPerReturningFingerprint: 0,
    newCustomerSales: 0,
    returningCustomerSales: 0,
    bestRepeatCustomerWindow: { label: 'Demo data', netSales: 0, orderCount: 0 },
    trend: [],
    coverage: {
      fingerprintedCardSales: 0,
      totalCardSales: card.amount,
      coverageRate: 0,
      fingerprintedPayments: 0,
      totalCardPayments: card.orderCount,
      note: 'Simulated payments have no processor fingerprints.',
    },
  };
}

export function ownerDashboard(dashboard: LocalDemoDashboard, orders: readonly DemoOrder[]) {
  const { netSales, orderCount, averageOrderValue } = dashboard.totals;
  const trend = dailyTrend(orders, dashboard.range.timezone);
  // Sorts a copy, because the trend itself must stay in calendar order. On equal sales the earlier
  // day comes first, and a single day is both best and worst.
  const bestFirst = [...trend].sort((a, b) => b.netSales - a.netSales);
  return {
    ...dashboard,
    executiveSummary: {
      headlineMetrics: [
        { id: 'netSales', label: 'Net Sales', value: netSales, format: 'money', tone: 'good' },
        { id: 'orders', label: 'Orders', value: orderCount, format: 'number', tone: 'neutral' },
        { id: 'averageOrderValue', label: 'Average Order', value: averageOrderValue, format: 'money', tone: 'neutral' },
      ],
      insights: [
        {
          id: 'demo',
          title: 'Demo sales',
          detail: 'Reports include your completed demo transactions.',
          action: 'Complete a checkout to update these totals.',
          tone: 'neutral',
        },
      ],
    },
    salesStory: {
      trend,
      salesByHour: [],
      salesByDaypart: [{ daypart: 'Demo service', netSales, orderCount, averageOrderValue }],
      bestWindow: windowOf(bestFirst[0]),
      worstWindow: windowOf(bestFirst[bestFirst.length - 1]),
    },
    moneyBreakdown: { ...dashboard.totals },
    operationsRisk: {
      deletedSales: 0,
      deletedOrderCount: 0,
      paidDeletedOrderCount: 0,
      refundAmount: 0,
      refundCount: 0,
      voidCount: 0,
      cancellationCount: 0,
      voidsAndCancellations: [],
      deletedOrders: [],
      deletedOrdersByType: [],
    },
    customerRetention: retentionBlock(dashboard),
  };
}
