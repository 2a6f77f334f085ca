export { readTaxIncludedPricing } from '@brivel/sale-rules';
export { fetchSavedOrder } from './fetch-saved-order';
export { canCompleteSavedFreeCashOrder, completeSavedFreeCashOrder } from './free-order';
export { createItemRemoveAccess, useSavedOrderItemRemoveAccess, type ItemRemoveAccess } from './item-remove-access';
export { buildSavedOrderLabelLines, type SavedOrderLabelLine } from './label-lines';
export {
  buildOrderItemPayload,
  buildOrderItemPayloadFromCartLine,
  orderItemPayloadOf,
  type OrderItemPayload,
} from './order-item-payload';
export {
  orderManagementRepository,
  type OrderProductQuery,
  type TipOwnerAuditEntry,
  type TipOwnerChange,
} from './order-management-repository';
export { createSavedOrderGuest, useSavedOrderGuest, type SavedOrderGuest } from './saved-order-guest';
export {
  canManageTaxIncludedPricing,
  saveTaxIncludedPricing,
  shouldShowTaxIncludedPricing,
} from './tax-included-pricing';
