import { isRecord, trimmedText } from '@brivel/core/values';
import type { BootstrapSnapshot, CheckoutField, PosOrderType, RestaurantPosTicket } from '@brivel/records';
import {
  isPhonePickupOrderType,
  isPreorderOrderType,
  orderTypeReference,
  validateCheckoutFields,
} from '@brivel/sale-rules';
import { enteredRows } from '../ticket/checkout-rows';
import {
  deliveryContactFromRows,
  isFieldNamed,
  POS_DELIVERY_CONTACT_FIELDS,
  validatePosDeliveryContact,
} from './delivery-contact';
import { posDeliveryPaymentMode, statedPaymentMode } from './payment-mode';

type Snapshot = BootstrapSnapshot | null;
type OrderChoice = Pick<RestaurantPosTicket, 'selectedOrderTypeId' | 'serviceMode'>;
type Fields = Pick<RestaurantPosTicket, 'checkoutFields'>;
type Values = Pick<RestaurantPosTicket, 'checkoutFieldValues'>;

const DELIVERY_CHECKOUT_FIELDS = POS_DELIVERY_CONTACT_FIELDS.map(
  ({ label, key, required }, position): CheckoutField => ({
    id: -1000 - position,
    fieldName: label,
    fieldType: key === 'instructions' ? 'Textarea' : 'Text',
    required,
    numOnly: false,
    defaultValue: '',
    options: [],
  }),
);

/** Takes an order type or its name. A kind, where there is one, outranks the name. */
export function isPosDeliveryOrderType(orderType: unknown): boolean {
  if (!isRecord(orderType)) return /\bdelivery\b/i.test(trimmedText(orderType));
  const kind = trimmedText(orderType.kind ?? orderType.orderTypeKind);
  if (kind) return kind.toUpperCase() === 'DELIVERY';
  return isPosDeliveryOrderType(
    trimmedText(orderType.type ?? orderType.rawType ?? orderType.orderTypeName ?? orderType.label),
  );
}

function selectedOrderType(snapshot: Snapshot, ticket: OrderChoice): PosOrderType | undefined {
  return snapshot?.storeContext?.orderTypes.find(({ id }) => id === ticket.selectedOrderTypeId);
}

export function isNativeDeliveryTicket(snapshot: Snapshot, ticket: OrderChoice): boolean {
  const orderType = selectedOrderType(snapshot, ticket);
  return orderType ? isPosDeliveryOrderType(orderType) : ticket.serviceMode === 'delivery';
}

/** The fields that the ticket asks for. A delivery's contact fields replace the store's own of the same names. */
export function nativeDeliveryFields(snapshot: Snapshot, ticket: OrderChoice & Fields): CheckoutField[] {
  const fields = ticket.checkoutFields ?? [];
  if (!isNativeDeliveryTicket(snapshot, ticket)) return fields;
  const others = fields.filter((field) => !POS_DELIVERY_CONTACT_FIELDS.some(({ label }) => isFieldNamed(field, label)));
  return [...others, ...DELIVERY_CHECKOUT_FIELDS];
}

export function nativeCheckoutFieldsIssue(snapshot: Snapshot, ticket: OrderChoice & Fields & Values): string | null {
  const orderType = orderTypeReference(selectedOrderType(snapshot, ticket));
  return validateCheckoutFields(nativeDeliveryFields(snapshot, ticket), ticket.checkoutFieldValues ?? {}, {
    isPhonePickupOrder: isPhonePickupOrderType(orderType),
    isPreorderOrder: isPreorderOrderType(orderType),
  });
}

export function nativeDeliveryContactIssue(snapshot: Snapshot, ticket: OrderChoice & Values): string | null {
  if (!isNativeDeliveryTicket(snapshot, ticket)) return null;
  return validatePosDeliveryContact(deliveryContactFromRows(enteredRows(ticket)));
}

/** For saving and charging: throws when the payment mode is invalid. */
export function nativeCashOnDelivery(snapshot: Snapshot, ticket: OrderChoice & Values): boolean {
  return isNativeDeliveryTicket(snapshot, ticket) && posDeliveryPaymentMode(enteredRows(ticket)) === 'CASH_ON_DELIVERY';
}

/** For drawing the ticket, which must not fail: an invalid payment mode is no cash on delivery. */
export function showsCashOnDelivery(snapshot: Snapshot, ticket: OrderChoice & Values): boolean {
  return isNativeDeliveryTicket(snapshot, ticket) && statedPaymentMode(enteredRows(ticket)) === 'CASH_ON_DELIVERY';
}
