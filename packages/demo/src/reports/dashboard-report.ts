/*
 * Turns the orders of one store and time range into the totals that the other reports build on.
 * The query becomes a range, the range selects the orders, and `salesTotals` adds them up; labor
 * figures are then merged in for the same store, range and net sales. Sums and derived amounts go
 * through `demoMoney`.
 */
import { numberOr } from '@brivel/core/values';
import { sumOf } from '@brivel/sale-rules';
import { demoMoney, type DemoOrder, type LocalDemoState } from '../commerce/state';
import { getLocalDemoLaborSummary } from '../workforce';
import { ordersIn, readReportRange } from './report-range';

export const DATA_NOTES = ['Local demo data. Payments, printing and notifications are simulated.'] as const;

// The demo knows no costs, so they are a fixed share of every sale.
export const COST_SHARE = 0.32;
/**
 * The rest of `COST_SHARE`, and `MARGIN_PERCENT` is the same share in percent. All three must
 * change together, or cost and profit no longer add up to net sales.
 */
export const MARGIN_SHARE = 0.68;
export const MARGIN_PERCENT = 68;

const POINTS_PER_ORDER = 10;

type Amount = 'totalAmount' | 'tax' | 'exciseTax' | 'tips' | 'discount';

const total = (orders: readonly DemoOrder[], amount: Amount) =>
  demoMoney(sumOf(orders, (order) => numberOr(order[amount], 0)));

function salesTotals(orders: readonly DemoOrder[], cardOrders: readonly DemoOrder[]) {
  const totalSales = total(orders, 'totalAmount');
  const taxCollected = total(orders, 'tax');
  const exciseTax = total(orders, 'exciseTax');
  const tips = total(orders, 'tips');
  const discounts = total(orders, 'discount');
  // An order's total includes taxes and tips. A total of 120 with 8 tax, 2 excise tax and 10 tips
  // leaves 100 net; 5 in discounts makes 105 gross, and the 100 splits into 32 cost and 68 profit.
  const netSales = demoMoney(totalSales - taxCollected - exciseTax - tips);
  const cardSales = total(cardOrders, 'totalAmount');
  const orderCount = orders.length;
  return {
    totalSales,
    taxCollected,
    exciseTax,
    tips,
    discounts,
    netSales,
    cardSales,
    grossSales: demoMoney(netSales + discounts),
    cashSales: demoMoney(totalSales - cardSales),
    orderCount,
    averageOrderValue: orderCount > 0 ? demoMoney(totalSales / orderCount) : 0,
    loyaltyPointsEarned: orderCount * POINTS_PER_ORDER,
    cogs: demoMoney(netSales * COST_SHARE),
    grossProfit: demoMoney(netSales * MARGIN_SHARE),
    grossMarginPct: netSales === 0 ? 0 : MARGIN_PERCENT,
    refunds: 0,
    otherSales: 0,
    loyaltyPointsUsed: 0,
    refundCount: 0,
    voidCount: 0,
    cancellationCount: 0,
    deletedSales: 0,
    laborHours: 0,
    laborCost: 0,
    laborCostPct: 0,
    salesPerLaborHour: 0,
  };
}

export type LocalDemoDashboard = ReturnType<typeof buildLocalDemoDashboard>;

/** A store's sales over a range: the base of every other report. */
export function buildLocalDemoDashboard(state: LocalDemoState, query: URLSearchParams) {
  const range = readReportRange(query);
  const orders = ordersIn(state, range);
  // Matches "card" anywhere in any case. Whatever doesn't match counts as cash, since cash sales
  // are the total less card sales.
  const cardOrders = orders.filter((order) => /card/i.test(order.paymentType));
  const sales = salesTotals(orders, cardOrders);
  const row = (label: string, amount = sales.totalSales, orderCount = sales.orderCount) => ({
    id: 1,
    label,
    amount,
    orderCount,
  });
  // Labor comes last in `totals`, so its fields replace the zeros of the same name. `paymentTypes`
  // is a fixed pair because other reports pick cash and card by position.
  return {
    range,
    totals: { ...sales, ...getLocalDemoLaborSummary(state, range.storeId, range.from, range.to, sales.netSales) },
    paymentTypes: [
      row('Cash', sales.cashSales, orders.length - cardOrders.length),
      row('Card', sales.cardSales, cardOrders.length),
    ] as const,
    salesBySource: [row('POS')],
    salesByCashier: [row('Demo Cashier')],
    salesByDrawer: [row('Demo Drawer')],
    salesByStation: [row('Demo Station')],
    voidsAndCancellations: [],
    deletedOrders: [],
    deletedOrdersByType: [],
    stripeReconciliation: null,
    dataNotes: DATA_NOTES,
  };
}
