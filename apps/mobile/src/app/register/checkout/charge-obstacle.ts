import { deliveryContactFromRows, POS_COD_REGISTER_MESSAGE, validatePosDeliveryContact } from '@brivel/payments';
import type { RestaurantPosViewModel } from '@brivel/register';
import {
  isPhonePickupOrderType,
  isPreorderOrderType,
  orderTypeReference,
  validateCheckoutFields,
} from '@brivel/sale-rules';
import { isDeliveryForm } from '../ticket-context/delivery-section';

export function mayCharge(ticket: Pick<RestaurantPosViewModel, 'checkoutReady' | 'paymentOptions'>): boolean {
  return ticket.checkoutReady && ticket.paymentOptions.length > 0;
}

/** What is wrong with the form that the ticket's order type asks for. */
export function formIssue({ checkoutFields: fields, ...view }: RestaurantPosViewModel): string | null {
  if (isDeliveryForm(fields)) {
    const rows = fields.map(({ fieldName, value }) => ({ fieldName, fieldValue: value }));
    const issue = validatePosDeliveryContact(deliveryContactFromRows(rows));
    if (issue) return issue;
  }
  const orderType = orderTypeReference(view.orderTypes.find(({ id }) => id === view.selectedOrderTypeId));
  return validateCheckoutFields(fields, Object.fromEntries(fields.map(({ fieldName, value }) => [fieldName, value])), {
    isPhonePickupOrder: isPhonePickupOrderType(orderType),
    isPreorderOrder: isPreorderOrderType(orderType),
  });
}

/**
 * What the order setup still lacks before the ticket can be charged. Null also for what stands elsewhere: a
 * restaurant's summary asks for the table, and a dispensary's limits are shown beside the lines.
 */
export function chargeObstacle(view: RestaurantPosViewModel): string | null {
  if (view.ticketCart.length === 0 || mayCharge(view)) return null;
  if (view.unread === 'terms') return 'The taxes and settings of this store are still being read.';
  if (view.cashOnDelivery) return POS_COD_REGISTER_MESSAGE;
  if (view.paymentOptions.length === 0) return 'This station offers no payment method.';
  if (!view.selectedOrderTypeId) return 'Choose an order type.';
  const lacksTable = view.serviceMode === 'dine_in' && view.tables.length > 0 && !view.selectedTableId;
  if (lacksTable && view.session.businessType.toLowerCase() !== 'restaurant') return 'Choose a table.';
  return formIssue(view);
}
