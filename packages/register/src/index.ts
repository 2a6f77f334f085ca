// The open ticket, the store's load, authorisation, and every handler from the first tap to the payment.
export type { Cell } from './cell';
export { getDisplayError } from './display-error';
export * from './draft';
export * from './hosted-draft';
export * from './products';
export * from './session-cash';
export * from './ticket';
export type * from './actions/action-context.types';
export type * from './actions/actions.types';
export type * from './cashier-session/session.types';
export type { RegisterState, RegisterStatus, RestaurantPosOptions } from './state/register-state';
export type * from './state/sheets';
export type * from './view-model/compliance.types';
export type * from './view-model/view-model.types';
export type { RestaurantPos } from './assemble-register';
export { personalDeviceRepository, type PersonalDeviceState } from './cashier-session/personal-device';
export { createDebitReaderSetting, type DebitReaderSettingState } from './device-flags/debit-reader-setting';
export { buildInitialShell, MobileStripeTerminalAdapter, restaurantMobileProfile } from './device-flags/shell';
export { loadPosTestMode, NO_CARD_IN_TEST_MODE, savePosTestMode } from './device-flags/test-mode';
export type { RegisterParts } from './register-core';
export { createRegisterKeeper, registerOwnerKey } from './register-keeper';
export type { SalePinMode, SalePinPrompt } from './sale-security/pin-prompt';
export { completePosPolicy, DEFAULT_POS_POLICY } from './sale-security/pos-policy';
export {
  loadWorkspaceStage,
  MobileWorkspaceBootstrapError,
  reportMobileWorkspaceBootstrapFailure,
} from './store-load/bootstrap-error';
export { bootstrapRepository, subscribeToStoreLoss, type RestaurantBootstrap } from './store-load/bootstrap-repository';
export { createReactor, type Reactor, type Run } from './state/reactor';
export { createRestaurantPos } from './restaurant-pos';
export { TEST_MODE_PAYMENT_OPTION } from './sale-terms/payment-options';
export { hasKitchenTicketSetup } from './kitchen/kitchen-ticket-setup';
export * from './reorder';
export { routeCartScan, type CartScanRoute } from './scans/route-cart-scan';
export { automaticBundleCannabisSetupNeeds, automaticBundleProductNeedsSetup } from './actions/bundles/automatic-setup';
export { couponCustomerRequirement } from './actions/order/coupon-customer';
export { kitchenRequestError } from './actions/order/kitchen-request';
