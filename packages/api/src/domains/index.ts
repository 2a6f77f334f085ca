// The business areas of the service.
export { askAtMost, type LookupOptions, type OrderRangeResult, type RequestBody } from './support';
export { type BootstrapBundle, createBootstrapDomain } from './bootstrap';
export * from './cannabis';
export * from './catalog';
export * from './guests';
export * from './loyalty';
export * from './marketing';
export { createAccessDomain, type TenantAccessStatus } from './access';
export * from './auth';
export * from './delivery';
export * from './guidance';
export {
  createLegalDomain,
  type LegalAcceptanceRequest,
  type LegalAcceptanceStatus,
  type LegalPolicyBundle,
  type LegalText,
} from './legal';
export * from './onboarding';
export * from './orders';
export * from './payments';
export * from './workforce';
export * from './workspace';
export { createBugsDomain } from './bugs';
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
  type SalePinAuthorization,
  type SalePinRequest,
} from './pos-policy';
export * from './print-setups';
export * from './print-preferences';
export { createPrintingDomain, type PrintingDomain } from './printing';
export { createReportsDomain, parseCashSalesAmount } from './reports';
export * from './settings';
export { createSquareDomain } from './square';
export * from './square-payments';
export { createStoreLaunchDomain } from './store-launch';
export { createAgentConnectorsDomain } from './agent-connectors';
export * from './assistant';
export { createCommunicationsDomain } from './communications';
export { createOrderingHoursDomain } from './ordering-hours';
export { createReferralsDomain } from './referrals';
export { createReviewsDomain, normalizeReviewModerationRow, type ReviewModerationRow } from './reviews';
export { createSalesmanPortalDomain } from './salesman-portal';
export * from './storefront-seo';
