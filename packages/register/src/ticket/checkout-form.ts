import { isNativeDeliveryTicket, nativeDeliveryFields, POS_DELIVERY_PAYMENT_FIELD } from '@brivel/payments';
import type { BootstrapSnapshot, CheckoutField, RestaurantPosTicket } from '@brivel/records';

type CheckoutForm = Pick<RestaurantPosTicket, 'checkoutFields' | 'checkoutFieldValues'>;

/** The form of the ticket's order type. What was typed under a field's name stays; the rest starts at its default. */
export function checkoutFormFor(
  snapshot: BootstrapSnapshot | null,
  ticket: RestaurantPosTicket,
  orderTypeFields: CheckoutField[],
): CheckoutForm {
  const checkoutFields = nativeDeliveryFields(snapshot, { ...ticket, checkoutFields: orderTypeFields });
  const values = checkoutFields.map(({ fieldName, defaultValue }) => [
    fieldName,
    ticket.checkoutFieldValues[fieldName] ?? defaultValue ?? '',
  ]);
  // Chosen beside the form. Without it a cash-on-delivery order would turn prepaid, and the driver collect nothing.
  const paymentMode = ticket.checkoutFieldValues[POS_DELIVERY_PAYMENT_FIELD];
  if (paymentMode && isNativeDeliveryTicket(snapshot, ticket)) values.push([POS_DELIVERY_PAYMENT_FIELD, paymentMode]);
  return { checkoutFields, checkoutFieldValues: Object.fromEntries(values) };
}
