export { CannabisGramLimitModal, type CannabisGramLimitModalProps } from './gram-limit/cannabis-gram-limit-modal';
export { CannabisReceiptLicensePrompt } from './receipt-license/cannabis-receipt-license-prompt';
export { MobileRldImportNotice } from './product-import/mobile-rld-import-notice';
export { RldProductionConnectionCard } from './connection/rld-production-connection-card';
export { RldTransitionGateScreen } from './connection/rld-transition-gate-screen';
