export {
  ensureStripeTerminalInitialized,
  getTerminalService,
  resolveAppsOnDevicesTokenProvider,
} from './card-terminal';
export {
  buildConnectParams,
  buildDiscoverParams,
  connectStatusMessage,
  discoveryStatusMessage,
  getCardPresentDiscoveryMethods,
  type ReaderConnectOptions,
} from './discovery';
export {
  findReusableStripeTerminalAttempt,
  removeStripeTerminalAttempt,
  saveStripeTerminalAttempt,
  stripePaymentIntentIdFromClientSecret,
  type StripeTerminalAttempt,
} from './reader-attempts';
export { readerOwnership } from './reader-owner';
export {
  getAppsOnDevicesHostSync,
  isAppsOnDevicesBuildFlag,
  openStripeDeviceSettings,
  resolveAppsOnDevicesHost,
} from './reader-host';
export { createTerminalBoot } from './terminal-boot';
export type {
  OfflineEligibility,
  StripeTerminalConfig,
  StripeTerminalService,
  TerminalEvent,
  TerminalOfflineLimits,
} from './terminal-service';
