// The business areas of the service.
export { askAtMost, type LookupOptions, type OrderRangeResult, type RequestBody } from './support';
export { type BootstrapBundle, type BootstrapDomain, createBootstrapDomain } from './bootstrap';
export * from './cannabis';
export * from './catalog';
export * from './guests';
export * from './loyalty';
export * from './marketing';
export { type AccessDomain, createAccessDomain, type TenantAccessStatus } from './access';
export * from './auth';
export * from './delivery';
export * from './guidance';
export {
  createLegalDomain,
  type LegalAcceptanceRequest,
  type LegalAcceptanceStatus,
  type LegalDomain,
  type LegalPolicyBundle,
  type LegalText,
} from './legal';
export * from './onboarding';
export * from './orders';
export * from './payments';
export * from './workforce';
export * from './workspace';
export { type BugsDomain, createBugsDomain } from './bugs';
export type {
  CustomerFlag,
  CustomerLastOrder,
  CustomerPosContext,
  LoungeMembership,
  ProductSentiment,
} from './customer-context';
export {
  createCustomerDisplayDomain,
  customerDisplayDeviceEventsPath,
  type CustomerDisplayDomain,
  customerDisplayPosEventsPath,
} from './customer-display';
export {
  type CustomerDisplayLine,
  type CustomerDisplayPublish,
  type CustomerDisplaySession,
  type CustomerDisplaySnapshot,
  type CustomerTipSelection,
  type PairedDisplay,
  readCustomerDisplaySession,
} from './customer-display-records';
export * from './native-offline';
export {
  createPosPolicyDomain,
  type ManagerOverride,
  type PosPolicyDomain,
  type SalePinAuthorization,
  type SalePinRequest,
} from './pos-policy';
export * from './print-setups';
export * from './print-preferences';
export { createPrintingDomain, type PrintingDomain } from './printing';
export { createReportsDomain, parseCashSalesAmount, type ReportsDomain } from './reports';
export * from './settings';
export { createSquareDomain, type SquareDomain } from './square';
export * from './square-payments';
export { createStoreLaunchDomain, type StoreLaunchDomain } from './store-launch';
export { type AgentConnectorsDomain, createAgentConnectorsDomain } from './agent-connectors';
export * from './assistant';
export { type CommunicationsDomain, createCommunicationsDomain } from './communications';
export { createOrderingHoursDomain, type OrderingHoursDomain } from './ordering-hours';
export { createReferralsDomain, type ReferralsDomain } from './referrals';
export {
  createReviewsDomain,
  normalizeReviewModerationRow,
  type ReviewModerationRow,
  type ReviewsDomain,
} from './reviews';
export { createSalesmanPortalDomain, type SalesmanPortalDomain } from './salesman-portal';
export * from './storefront-seo';
