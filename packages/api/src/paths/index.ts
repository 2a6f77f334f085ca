export type { PosCatalogQuery } from './catalog';
export { Endpoint } from './endpoint';
export { andParameter, encoded, encodedId, formQuery, path, withQuery } from './escape';
export type { Id, Moment, PathValue, QueryParameters } from './escape';
export type { RecognitionContact } from './payments';
export type {
  CloseoutReportQuery,
  DashboardReportQuery,
  OwnerDashboardQuery,
  PromotionPerformanceQuery,
  ReportRange,
  TipAuditQuery,
  ZonedReportRange,
} from './reports';
