export { canAccessDashboard, isDashboardAdminRole, normalizeDashboardRole } from './access';
export {
  type CalendarDate,
  calendarDateInTimezone,
  resolveDashboardTimezone,
  timezoneOffsetMs,
  toDateInputValue,
} from './calendar';
export { buildOwnerComparisonRanges, type OwnerComparisonRanges } from './comparison';
export {
  deletedOrderDeliveryPlatform,
  type DeletedOrderSplit,
  deletedOrderTypeLabel,
  splitDeletedOrdersByTenderKind,
} from './deleted-orders';
export {
  LABOR_CONTRIBUTION_NOTE,
  laborEstimateNote,
  laborReportRows,
  laborSalesTarget,
  type LaborSalesTarget,
  type LaborSummary,
} from './labor-figures';
export { buildCloseoutRange, buildDashboardRange, buildDashboardRangeInTimezone, type DashboardRange } from './ranges';
export { buildSalesTrend, type SalesTrendBucket } from './sales-trend';
