export {
  canChargeUnpaidOrder,
  computeSplitAmountState,
  computeSplitFeePortions,
  computeSplitPaymentBaseAmount,
  PAYMENT_REMAINING_EPSILON,
  prorateForSplitPayment,
  splitProcessingFeeProportionally,
  type SplitAmountState,
  type SplitPayment,
  type SplitPaymentShares,
  type UnpaidOrderState,
  unpaidTip,
} from './split-by-amount';
export {
  allSubOrdersPaid,
  computeAllSuborders,
  computeGrandTotal,
  computeSplitItemSuborder,
  validateSplitItemQuantities,
  type SplitContext,
  type SplitQuantityCheck,
  type SplitSuborder,
} from './split-by-item';
export {
  allocateBySubtotal,
  buildSplitCheckPayloadFromSubOrder,
  splitDraftFingerprint,
  type SplitCheck,
  type SplitCheckItemPayload,
  type SplitCheckPayload,
} from './check-payload';
export { buildOrderReceiptForSubOrder } from './check-receipt';
export {
  buildSplitItemSubOrdersFromSummary,
  readSplitPaymentSummary,
  type SavedSplitCheck,
  type SplitPaymentSummary,
} from './saved-checks';
export {
  buildSplitCalculationContext,
  cartLineToOrderDetailLine,
  orderLineToCartLine,
  resolveOrderDetailId,
  type SplitCalculationContext,
  type SplitOrder,
} from './split-lines';
export {
  buildAmountCheckPayload,
  buildPartialPayment,
  toSplitPaymentHistory,
  type PartialPayment,
  type SplitTender,
} from './partial-payment';
export { addCheck, moveLine, moveQuantity, removeCheck, removeLine, type LinePlace } from './check-edits';
export { computeOrderChecks, orderedQuantities } from './order-checks';
