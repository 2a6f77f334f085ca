export {
  canConfirmTender,
  type CashTenderMode,
  cashTenderMode,
  cashTenderOf,
  exactCents,
  QUICK_CASH_DOLLARS,
  startingCents,
  withDigit,
  withoutLastDigit,
} from './cash-keypad';
export { type CashTender, tenderFor } from './cash-tender';
export {
  CHARGE_TIP_PRESET_PERCENTS,
  estimatePaymentOption,
  type PaymentFeeContext,
  type PaymentOption,
  type PaymentOptionEstimate,
} from './payment-options';
