export { StripeCardReaderModal, type StripeCardReaderModalProps } from './cards/card-reader-modal';
export { StripeDeclineDetails } from './cards/decline-details';
export { StripeManualCardModal, type StripeManualCardModalProps } from './cards/manual-card-modal';
export { CashPaymentModal, type CashPaymentModalProps } from './cash/cash-payment-modal';
export {
  CashPaymentConfirmationModal,
  type CashPaymentConfirmationModalProps,
} from './cash/payment-confirmation-modal';
export { ChargeActionSheet, type ChargeActionSheetProps } from './charge/charge-action-sheet';
export type { DeclinedPaymentNotice } from './declined-notice';
export { StripeTerminalBoot } from './stripe-terminal-boot';
export { SquareCardReaderModal, type SquareCardReaderModalProps } from './square/square-card-reader-modal';

export { createCardDeviceScreen } from './card-device-gate';
export { DeviceNetworkScreen } from './device-network/device-network-screen';
export { StripeConnectScreen } from './stripe-connect/stripe-connect-screen';
export { SetupTerminalScreen } from './terminal-setup/setup-terminal-screen';
export { SheetButtons } from './sheet-buttons';
