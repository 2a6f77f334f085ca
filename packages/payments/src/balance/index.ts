export { canChargeUnpaidOrder, computeSplitPaymentBaseAmount as paymentBaseAmount } from '@brivel/sale-rules';
export { assertMobileCheckoutBalance, type BalanceOptions, validateSavedMobileCheckout } from './balance-guard';
export {
  countCardPayments,
  isCoveredBy,
  isCoveredByCashAlone,
  isPaidInPart,
  owesMoreThan,
  wasSoldForCash,
} from './earlier-payment';
export { reportMobilePaymentMismatch } from './mismatch-report';
export {
  orderTotalWithUpdatedTip,
  reconcileCannabisSalesTaxDraft,
  resolveOrderTaxAmount,
  resolveOrderTotalAmount,
  shouldForceCannabisSalesTax,
} from './order-tax';
export {
  buildRemainingBalanceCheckoutDraft,
  canCompleteFreeCashOrder,
  getOrderPaymentSummary,
  type OrderAmounts,
  type OrderPaymentSummary,
  type RemainingBalanceDraft,
  sumRecordedPayments,
  sumRecordedPaymentsGross,
} from './payment-summary';
