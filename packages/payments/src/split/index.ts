export {
  squareCheckoutAllowsRetry,
  squareCheckoutNeedsFailureRecovery,
  squareCheckoutOutcome,
  SquareTerminalPaymentError,
  type SquareCheckoutOutcome,
} from './checkout-outcome';
export {
  chargesSplitCards,
  collectSplitSquareTerminalPayment,
  createSplitTerminalCharge,
  type SplitChargeRequest,
  type SplitChargeResult,
} from './terminal-charge';
