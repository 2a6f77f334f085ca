import { path, withQuery, type Id, type Moment, type PathValue } from './escape';

export interface ReportRange {
  readonly storeId: Id;
  readonly from: Moment;
  readonly to: Moment;
}

export interface ZonedReportRange extends ReportRange {
  readonly timezone: string;
}

export interface DashboardReportQuery extends ZonedReportRange {
  readonly cashierId?: Id | null;
  readonly drawerId?: Id | null;
}

export interface OwnerDashboardQuery extends ZonedReportRange {
  readonly includeRetention?: boolean | null;
}

export interface CloseoutReportQuery extends DashboardReportQuery {
  readonly reportType: string;
  readonly shiftSessionId?: Id | null;
}

export interface TipAuditQuery extends ReportRange {
  readonly timezone?: string | null;
  readonly cashierId?: Id | null;
}

export interface PromotionPerformanceQuery extends Omit<ZonedReportRange, 'storeId'> {
  readonly storeIds: readonly Id[];
  readonly baseline?: string | null;
  readonly status?: string | null;
  readonly promotionId?: Id | null;
  readonly campaignKey?: string | null;
}

export const REPORT_PATHS = {
  REPORTS_CASH: (storeId: Id, profileId: Id) => path`reports/cash/${storeId}/${profileId}`,
  REPORTS_SUMMARY: (from: Moment, to: Moment, storeId: Id) =>
    path`reports/summary?from=${from}&to=${to}&storeId=${storeId}`,
  REPORTS_CASH_SALES: (from: Moment, to: Moment, storeId: Id) =>
    path`reports/cash-sales?from=${from}&to=${to}&storeId=${storeId}`,
  REPORTS_GROSS_SALES: (from: Moment, to: Moment, storeId: Id) =>
    path`reports/gross-sales?from=${from}&to=${to}&storeId=${storeId}`,
  REPORTS_TIPS: (first: PathValue, second: PathValue, third: PathValue) =>
    path`reports/tips/${first}/${second}/${third}`,
  REPORTS_DASHBOARD: (report: DashboardReportQuery) =>
    withQuery('reports/dashboard', {
      storeId: report.storeId,
      from: report.from,
      to: report.to,
      timezone: report.timezone,
      cashierId: report.cashierId,
      drawerId: report.drawerId,
    }),
  REPORTS_OWNER_DASHBOARD: (report: OwnerDashboardQuery) =>
    withQuery('reports/owner-dashboard', {
      storeId: report.storeId,
      from: report.from,
      to: report.to,
      timezone: report.timezone,
      includeRetention: report.includeRetention,
    }),
  REPORTS_OWNER_DASHBOARD_RETENTION: (report: ZonedReportRange) =>
    withQuery('reports/owner-dashboard/retention', {
      storeId: report.storeId,
      from: report.from,
      to: report.to,
      timezone: report.timezone,
    }),
  REPORTS_CLOSEOUT: (report: CloseoutReportQuery) =>
    withQuery('reports/closeout', {
      storeId: report.storeId,
      reportType: report.reportType,
      from: report.from,
      to: report.to,
      timezone: report.timezone,
      shiftSessionId: report.shiftSessionId,
      cashierId: report.cashierId,
      drawerId: report.drawerId,
    }),
  REPORTS_TIP_AUDIT: (report: TipAuditQuery) =>
    withQuery('reports/tip-audit', {
      storeId: report.storeId,
      from: report.from,
      to: report.to,
      timezone: report.timezone || null,
      cashierId: report.cashierId,
    }),
  REPORTS_REASSIGNMENTS: (report: TipAuditQuery) =>
    withQuery('reports/reassignments', {
      storeId: report.storeId,
      from: report.from,
      to: report.to,
      timezone: report.timezone || null,
      cashierId: report.cashierId,
    }),
  REPORTS_TOTAL_USERS: 'reports/total-users',
  REPORTS_PROMOTION_PERFORMANCE: (report: PromotionPerformanceQuery) =>
    withQuery('reports/promotion-performance', {
      storeIds: report.storeIds.join(','),
      from: report.from,
      to: report.to,
      timezone: report.timezone,
      baseline: report.baseline ?? 'IMMEDIATE',
      status: report.status ?? 'ALL',
      promotionId: report.promotionId,
      campaignKey: report.campaignKey || null,
    }),
  REPORTS_PROMOTION_SCHEDULES: 'reports/promotion-performance/schedules',
  REPORTS_PROMOTION_SCHEDULE: (scheduleId: Id) => path`reports/promotion-performance/schedules/${scheduleId}`,
  REPORTS_TOTAL_ORDERS: (from: Moment, to: Moment) => path`reports/total-orders?from=${from}&to=${to}`,
  REPORTS_TOTAL_SALES: (from: Moment, to: Moment) => path`reports/total-sales?from=${from}&to=${to}`,
  REPORTS_TOTAL_STORES: 'reports/total-stores',
} as const;
