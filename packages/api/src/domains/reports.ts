/*
 * Turns report queries into requests to the reports domain and manages the schedules of promotion
 * reports. Two callers share the long-work options: `kept` may answer from a stored reply, `fresh`
 * has `NO_CACHE`. A query object often goes whole to two helpers, one picking the range for the
 * URL and the other the acting cashier, signal and cache choice for the options. Replies return as
 * received, except the employee closeout, which must be a record; session cash has a parser that
 * the caller applies.
 */
import { isRecord, numberOr } from '@brivel/core/values';
import type { CloseoutReport } from '@brivel/receipts';
import type { ApiClient, ApiRequestOptions } from '../client';
import {
  type CloseoutReportQuery,
  type DashboardReportQuery,
  encoded,
  Endpoint,
  type Id,
  type Moment,
  type OwnerDashboardQuery,
  path,
  type PathValue,
  type PromotionPerformanceQuery,
  type ReportRange,
  type TipAuditQuery,
  withQuery,
  type ZonedReportRange,
} from '../paths';
import { LONG_WORK, NO_CACHE, operations, type RequestBody, serviceCalls } from './support';

/** The report is read with this cashier's rights in place of the session's. */
interface OnBehalf {
  readonly actingCashierId?: Id | null;
}

interface Cancellable {
  readonly signal?: AbortSignal;
}

type ReportRequest = OnBehalf & Cancellable;
/**
 * For reports read through `kept`, where a stored reply is possible; leaving `skipCache` out
 * counts as false.
 */
type Keepable = ReportRequest & { readonly skipCache?: boolean };
/**
 * Has no acting cashier, so these reports are read with the session's rights.
 */
type AnalyticsQuery = ZonedReportRange & Cancellable & { readonly limit?: number | null };

interface ProductHistoryQuery extends ReportRequest {
  readonly storeId: Id;
  readonly barcode: string;
  readonly page?: number | null;
}

interface DayQuery extends ReportRequest {
  readonly storeId: Id;
  readonly date: string;
  readonly timezone: string;
}

/** Anything else would print as a shift without sales. */
function readCloseoutReport(reply: unknown): CloseoutReport {
  // Tests only that the reply is a record. Its fields are passed on as they came.
  if (!isRecord(reply)) throw new Error('The closeout report could not be read.');
  return reply;
}

export function createReportsDomain(client: ApiClient) {
  // Also carries the schedule writes. Reports whose callers need a way past a stored reply take a
  // `Keepable` query.
  const kept = serviceCalls(client, { domain: 'reports', ...LONG_WORK });
  const fresh = serviceCalls(client, { domain: 'reports', ...LONG_WORK, ...NO_CACHE });

  // Parameters are spread after the range, so one with the same name would win. The query's own
  // `limit` is not read here: each caller passes the limit it wants in `parameters`.
  const analytics = (report: string, query: AnalyticsQuery, parameters: Record<string, PathValue>) =>
    fresh.get(withQuery(`dashboard/analytics/${report}`, { ...zonedRange(query), ...parameters }), {
      signal: query.signal,
    });

  return operations({
    // `request` is what remains once the URL's fields are taken out: the acting cashier and the
    // signal. A missing or null page becomes 0, the first one.
    fetchProductHistory: ({ storeId, barcode, page, ...request }: ProductHistoryQuery) =>
      fresh.get(withQuery('reports/product-history', { storeId, barcode, page: page ?? 0 }), requested(request)),
    fetchTeamTips: (query: ZonedReportRange & ReportRequest) =>
      fresh.get(withQuery('reports/team-tips', zonedRange(query)), requested(query)),
    fetchMyTips: (query: ZonedReportRange & ReportRequest) =>
      fresh.get(withQuery('reports/my-tips', zonedRange(query)), requested(query)),
    fetchCustomItemTransactions: ({ storeId, date, timezone, ...request }: DayQuery) =>
      fresh.get(withQuery('reports/custom-item-transactions', { storeId, date, timezone }), requested(request)),
    fetchSettlementReport(query: ReportRange & ReportRequest & { readonly provider: string }) {
      const { storeId, provider, from, to } = query;
      return fresh.get(
        withQuery('payment-providers/settlement-report', { storeId, provider, from, to }),
        requested(query),
      );
    },
    // Takes its arguments by position and gathers the last two into the object that `requested`
    // expects.
    fetchBusinessGoalProgress: (storeId: Id, actingCashierId?: Id | null, signal?: AbortSignal) =>
      fresh.get(path`reports/business-goal?storeId=${encoded(storeId)}`, requested({ actingCashierId, signal })),
    // Uses `onBehalf` alone, so this report takes no signal and cannot be cancelled by the caller.
    fetchRefundReport(query: ReportRange & OnBehalf & { readonly page?: number | null }) {
      const { storeId, from, to, page } = query;
      return fresh.get(withQuery('reports/refunds', { storeId, from, to, page: page ?? 0 }), onBehalf(query));
    },

    /** Read the reply with `parseCashSalesAmount`. */
    fetchCashierSessionCashSales: (storeId: Id, profileId: Id) => kept.get(Endpoint.REPORTS_CASH(storeId, profileId)),
    fetchSummary: (from: Moment, to: Moment, storeId: Id) => kept.get(Endpoint.REPORTS_SUMMARY(from, to, storeId)),
    fetchCashSales: (from: Moment, to: Moment, storeId: Id) => kept.get(Endpoint.REPORTS_CASH_SALES(from, to, storeId)),
    fetchGrossSales: (from: Moment, to: Moment, storeId: Id) =>
      kept.get(Endpoint.REPORTS_GROSS_SALES(from, to, storeId)),
    fetchTips: (first: PathValue, second: PathValue, third: PathValue) =>
      kept.get(Endpoint.REPORTS_TIPS(first, second, third)),

    fetchDashboardReport: (query: DashboardReportQuery & OnBehalf) =>
      fresh.get(Endpoint.REPORTS_DASHBOARD(query), onBehalf(query)),
    // A repeat of the same query can be answered without a request. Another acting cashier has a
    // reply of its own, so one person's figures are not shown under another's rights.
    fetchOwnerDashboardReport: (query: OwnerDashboardQuery & Keepable) =>
      kept.get(Endpoint.REPORTS_OWNER_DASHBOARD(query), keepable(query)),
    fetchOwnerDashboardRetention: (query: ZonedReportRange & Keepable) =>
      kept.get(Endpoint.REPORTS_OWNER_DASHBOARD_RETENTION(query), keepable(query)),
    // The limit is fixed at 8 and the query type offers none, unlike the three analytics reports
    // below.
    fetchDashboardExecutiveSummary: (query: ZonedReportRange & Cancellable) =>
      analytics('summary/executive', query, { comparePrevious: true, limit: 8 }),
    // `??` replaces only null and undefined: no limit becomes 6, but a limit of 0 is sent as 0.
    fetchDashboardProductAnalytics: (query: AnalyticsQuery) =>
      analytics('products/performance', query, { limit: query.limit ?? 6 }),
    fetchDashboardInventoryHealth: (query: AnalyticsQuery) =>
      analytics('inventory/health', query, { limit: query.limit ?? 6 }),
    fetchDashboardCannabisCompliance: (query: AnalyticsQuery) =>
      analytics('cannabis/compliance', query, { limit: query.limit ?? 8 }),

    // The promise rejects when the reply is not a record, so the caller needs a path for failure
    // before printing.
    fetchEmployeeCloseout: async ({ storeId, sessionId }: { readonly storeId: Id; readonly sessionId: Id }) =>
      readCloseoutReport(await fresh.get(withQuery('reports/employee-closeout', { storeId, sessionId }))),
    fetchCloseoutReport: (query: CloseoutReportQuery & OnBehalf) =>
      fresh.get(Endpoint.REPORTS_CLOSEOUT(query), onBehalf(query)),
    fetchTipAudit: (query: TipAuditQuery & OnBehalf) => fresh.get(Endpoint.REPORTS_TIP_AUDIT(query), onBehalf(query)),
    fetchReassignments: (query: TipAuditQuery & OnBehalf) =>
      fresh.get(Endpoint.REPORTS_REASSIGNMENTS(query), onBehalf(query)),

    fetchPromotionPerformance: (query: PromotionPerformanceQuery) =>
      fresh.get(Endpoint.REPORTS_PROMOTION_PERFORMANCE(query)),
    // Read through `fresh`, so a schedule just created, changed or deleted through `kept` shows in
    // the next list.
    listPromotionReportSchedules: () => fresh.get(Endpoint.REPORTS_PROMOTION_SCHEDULES),
    createPromotionReportSchedule: (schedule: RequestBody) => kept.post(Endpoint.REPORTS_PROMOTION_SCHEDULES, schedule),
    updatePromotionReportSchedule: (scheduleId: Id, schedule: RequestBody) =>
      kept.put(Endpoint.REPORTS_PROMOTION_SCHEDULE(scheduleId), schedule),
    deletePromotionReportSchedule: (scheduleId: Id) => kept.delete(Endpoint.REPORTS_PROMOTION_SCHEDULE(scheduleId)),

    fetchTotalUsers: () => kept.get(Endpoint.REPORTS_TOTAL_USERS),
    fetchTotalOrders: (from: Moment, to: Moment) => kept.get(Endpoint.REPORTS_TOTAL_ORDERS(from, to)),
    fetchTotalSales: (from: Moment, to: Moment) => kept.get(Endpoint.REPORTS_TOTAL_SALES(from, to)),
    fetchTotalStores: () => kept.get(Endpoint.REPORTS_TOTAL_STORES),
  });
}

/**
 * Matches a whole decimal text: an optional sign, digits with or without a fraction, or a bare
 * fraction, then an optional exponent. "5.", ".5" and "-1.25e1" pass; "12 dollars" and "0x10" do
 * not.
 */
const DECIMAL_NUMBER = /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i;

/** The service gives a session's cash as a number, as its text, or wrapped in `value`. Anything else counts as 0. */
export function parseCashSalesAmount(value: unknown): number {
  // Calls itself until the wrapping is gone, so `{ value: { value: '4' } }` gives 4. A record
  // without `value` leads to undefined and so to 0.
  if (isRecord(value)) return parseCashSalesAmount(value.value);
  // Booleans, arrays and null stop here, before any conversion could make a number of them. The
  // trim serves the pattern only; `numberOr` gets the text as it was, and " -1.25e1 " gives -12.5.
  // "1e999" passes the pattern but is too large for a number, and ends as 0.
  const isAmount = typeof value === 'number' || (typeof value === 'string' && DECIMAL_NUMBER.test(value.trim()));
  return isAmount ? numberOr(value, 0) : 0;
}

/**
 * Picks four fields by name, which keeps a signal, limit or acting cashier in the same query out
 * of the URL.
 */
function zonedRange({ storeId, from, to, timezone }: ZonedReportRange) {
  return { storeId, from, to, timezone };
}

/**
 * The loose comparison catches null and undefined but lets 0 through, which is sent as "0". With
 * no header here, the session's cashier stands.
 */
function onBehalf({ actingCashierId }: OnBehalf): ApiRequestOptions {
  return actingCashierId == null ? {} : { extraHeaders: { 'X-Acting-Cashier-Id': String(actingCashierId) } };
}

/**
 * The signal is undefined when the caller gave none.
 */
function requested(request: ReportRequest): ApiRequestOptions {
  return { ...onBehalf(request), signal: request.signal };
}

/**
 * Adds the cache choice to the cashier and signal, so all three reach the client in one options
 * object.
 */
function keepable(request: Keepable): ApiRequestOptions {
  return { ...requested(request), skipCache: request.skipCache ?? false };
}
