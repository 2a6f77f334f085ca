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
