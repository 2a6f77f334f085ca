export { CASHIER_FEATURE_NAME, CLIENT_PLATFORM_NAME, MOBILE_AGENT_ROLE } from './client-names';
export { type FailureReportQueueEntry, mobileFailureReportQueue } from './failure-report-queue';
export {
  fileFailureReport,
  flushMobileFailureReportQueue,
  flushMobileKovraRuntimeQueue,
  logMobileKovraBug,
} from './filing';
export { type KovraQueueEntry, mobileKovraRuntimeQueue } from './kovra-queue';
export { dropOwnerlessReports } from './ownerless-reports';
export {
  mobilePrinterFailurePayload,
  type PrinterFailureInput,
  reportMobilePrinterFailure,
  reportMobilePrinterFailurePersisted,
} from './printer-failure';
export type { FailureReport, KovraBugRecord, QueueFlushResult, ReportDelivery, ReportSender } from './reports.types';
export { installMobileKovraRuntimeLogger, logMobileRuntimeError, type RuntimeErrorInput } from './runtime-errors';
