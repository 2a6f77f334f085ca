export {
  deliveryFieldHint,
  deliveryContactFromRows,
  deliveryContactPayload,
  deliveryContactRows,
  POS_DELIVERY_CONTACT_FIELDS,
  validatePosDeliveryContact,
  type DeliveryContactField,
  type DeliveryContactPayload,
} from './delivery-contact';
export {
  isNativeDeliveryTicket,
  isPosDeliveryOrderType,
  nativeCashOnDelivery,
  nativeCheckoutFieldsIssue,
  nativeDeliveryContactIssue,
  nativeDeliveryFields,
  showsCashOnDelivery,
} from './delivery-ticket';
export {
  POS_COD_REGISTER_MESSAGE,
  POS_DELIVERY_PAYMENT_FIELD,
  posDeliveryPaymentIssue,
  posDeliveryPaymentMode,
  posDeliveryPaymentRows,
} from './payment-mode';
