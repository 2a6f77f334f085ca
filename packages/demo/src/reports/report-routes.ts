/*
 * Answers the demo's report addresses. `answerReport` builds the dashboard first, selects the
 * orders for the dashboard's own range and hands both to the matching route along with the
 * request. Handlers mostly reshape those figures, and the larger reports are left to their own
 * modules. What the demo doesn't simulate, such as reassignments, is answered with zeros or empty
 * lists.
 */
import type { DemoOrder } from '../commerce/state';
import { answerByRoutes, route, type Route, type RouteRequest } from '../routes';
import { closeoutReport } from './closeout-report';
import { buildLocalDemoDashboard, type LocalDemoDashboard } from './dashboard-report';
import { ownerDashboard, retentionBlock } from './owner-dashboard';
import { inventoryHealth, productsReport } from './product-reports';
import { isReported, ordersIn } from './report-range';

interface ReportRequest extends RouteRequest {
  readonly dashboard: LocalDemoDashboard;
  /** Those that the dashboard counts. */
  readonly orders: readonly DemoOrder[];
}

function executiveSummary({ state, dashboard: { totals, dataNotes } }: ReportRequest) {
  return {
    businessType: state.businessType.toUpperCase(),
    money: [
      { id: 'netSales', label: 'Net Sales', value: totals.netSales, unit: 'money' },
      { id: 'grossSales', label: 'Gross Sales', value: totals.grossSales, unit: 'money' },
    ],
    counts: [{ id: 'orders', label: 'Orders', value: totals.orderCount }],
    rates: [],
    actionItems: [],
    highlights: [],
    dataNotes,
  };
}

/**
 * All sales in the range appear as one accepted entry, whatever the business type.
 */
function cannabisCompliance({ dashboard: { totals, dataNotes } }: ReportRequest) {
  const accepted = {
    id: 'demo',
    label: 'Simulated accepted sales',
    amount: totals.totalSales,
    count: totals.orderCount,
  };
  return { saleActionStatus: [accepted], inventoryAdjustments: [], taxObligations: [], dataNotes };
}

/**
 * Repeats several totals under second names, so a renamed total must be changed here too.
 * `totalTax` joins both taxes, while `tax` leaves excise tax out: 8 and 2 give a `totalTax` of 10
 * and a `tax` of 8. Orders without a customer are dropped before customers are counted.
 */
function summary({ dashboard: { totals }, orders }: ReportRequest) {
  return {
    ...totals,
    tax: totals.taxCollected,
    totalOrders: totals.orderCount,
    totalRevenue: totals.totalSales,
    totalTax: totals.taxCollected + totals.exciseTax,
    totalTips: totals.tips,
    totalDiscounts: totals.discounts,
    uniqueCustomers: new Set(orders.map((order) => order.customerId).filter(Boolean)).size,
  };
}

/**
 * Every tip counts as attributed, so the attributed figures equal the totals and the unassigned
 * and disputed ones stay zero. The order counts include orders without a tip.
 */
function tipAudit({ dashboard: { totals } }: ReportRequest) {
  return {
    summary: {
      totalTips: totals.tips,
      totalAttributedTips: totals.tips,
      totalUnassignedTips: 0,
      totalDisputedTips: 0,
      affectedOrders: totals.orderCount,
      attributedOrders: totals.orderCount,
      unassignedOrders: 0,
      disputedOrders: 0,
    },
    orders: [],
  };
}

/**
 * Handlers share one prepared dashboard, so the same total agrees between reports for the same
 * query and orders. Some answer with a bare number instead of an object. The tips list goes
 * through all reported orders in the state and isn't narrowed by store or dates.
 */
const routes: readonly Route<ReportRequest>[] = [
  route('GET', 'reports/owner-dashboard/retention', ({ dashboard }) => retentionBlock(dashboard)),
  route('GET', 'reports/owner-dashboard', ({ dashboard, orders }) => ownerDashboard(dashboard, orders)),
  route('GET', 'reports/dashboard', ({ dashboard }) => dashboard),
  route('GET', 'reports/closeout', ({ state, dashboard }) => closeoutReport(state, dashboard)),
  route('GET', 'dashboard/analytics/summary/executive', executiveSummary),
  route('GET', 'dashboard/analytics/products/performance', ({ state, orders }) => productsReport(state, orders)),
  route('GET', 'dashboard/analytics/inventory/health', ({ state, orders }) => inventoryHealth(state, orders)),
  route('GET', 'dashboard/analytics/cannabis/compliance', cannabisCompliance),
  route('GET', 'reports/(summary|gross-sales)', summary),
  route('GET', 'reports/cash/*', ({ dashboard }) => dashboard.totals.cashSales),
  route('GET', 'reports/cash-sales', ({ dashboard }) => [dashboard.paymentTypes[0]]),
  route('GET', 'reports/tips/*', ({ state }) =>
    state.orders.filter(isReported).map(({ id, tips, orderDate }) => ({ orderId: id, tips, createdDate: orderDate })),
  ),
  route('GET', 'reports/total-users', ({ state }) => state.guests.length),
  route('GET', 'reports/total-orders*', ({ dashboard }) => dashboard.totals.orderCount),
  route('GET', 'reports/total-sales*', ({ dashboard }) => dashboard.totals.totalSales),
  route('GET', 'reports/total-stores', () => 1),
  route('GET', 'reports/tip-audit', tipAudit),
  route('GET', 'reports/reassignments', () => ({
    summary: { totalReassignments: 0, distinctOrders: 0, distinctActors: 0 },
    events: [],
  })),
];

/** Nothing is kept: every report is worked out from the orders as they are now. */
export function answerReport(request: RouteRequest): unknown {
  // Built before a route is chosen, because the handlers expect it ready.
  const dashboard = buildLocalDemoDashboard(request.state, request.query);
  // Takes the range from the dashboard instead of reading the query again: a missing end depends
  // on the clock, and a second reading could select other orders than the totals cover.
  return answerByRoutes(routes, { ...request, dashboard, orders: ordersIn(request.state, dashboard.range) });
}
