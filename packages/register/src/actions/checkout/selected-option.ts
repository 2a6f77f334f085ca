/*
 * Finds the payment option selected on the ticket, or undefined when its id isn't among the
 * options.
 */
import type { PaymentCapability } from '@brivel/records';
import type { RestaurantPosActionContext } from '../action-context.types';

export function selectedOption({
  paymentOptions,
  ticketRef,
}: RestaurantPosActionContext): PaymentCapability | undefined {
  return paymentOptions.find(({ id }) => id === ticketRef.current.selectedPaymentCapabilityId);
}
