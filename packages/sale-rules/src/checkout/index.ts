export {
  DEBIT_READER_CAPABILITY_ID,
  DEBIT_READER_ENABLED_PARAMETER,
  DEBIT_READER_PAYMENT_TYPE,
  debitReaderEnabled,
} from './debit-reader';
export {
  canSaveTicket,
  hasRequiredCheckoutFields,
  isCheckoutReady,
  sanitizeCheckoutFieldValue,
  type TicketFieldEntries,
  type TicketToCharge,
  type TicketToSave,
} from './readiness';
export { parseExciseRateFromSetting, parseTaxRateFromSetting } from './tax-settings';
export {
  findPaymentCapability,
  getSelectedTableLabel,
  orderTypeIdOrFirst,
  type ServiceModeLabels,
} from './ticket-choices';
export {
  calculateCheckoutDraft,
  calculateCheckoutTotals,
  computeCheckoutDraft,
  type CartDraftOptions,
  type CheckoutDraft,
  type CheckoutTotalsInput,
  type OrderLinesDraftOptions,
  type TaxInclusiveContext,
  type TipOption,
} from './totals';
export {
  buildCardPaymentModel,
  buildCashPaymentModel,
  buildExistingOrderCardPaymentModel,
  type CardChargeQuote,
  type CardFees,
  type CashTender,
  type PaymentCashier,
  type PaymentModel,
  type PaymentTotals,
} from './payment-models';
export { readTaxIncludedPricing } from './tax-included';
