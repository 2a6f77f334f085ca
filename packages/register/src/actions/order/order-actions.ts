import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosOrderActions } from '../actions.types';
import { applyCouponCode } from './apply-coupon';
import { clearCart } from './clear-cart';
import { createKitchenRequests } from './kitchen-request';
import { saveTicket } from './save-ticket';

/** What is done with the ticket as a whole, short of paying it. */
export function createRestaurantPosOrderActions(context: RestaurantPosActionContext): RestaurantPosOrderActions {
  const { confirmKitchenRequest, onSendToKitchen } = createKitchenRequests(context);
  return {
    onClearCart: () => clearCart(context),
    onSaveTicket: () => saveTicket(context, confirmKitchenRequest),
    onPaymentOptionSelect(selectedPaymentCapabilityId) {
      context.changeTicket({ selectedPaymentCapabilityId });
      context.showReady();
    },
    onSendToKitchen,
    onApplyCouponCode: (text) => applyCouponCode(context, text),
  };
}
