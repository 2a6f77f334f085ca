import type { RestaurantPosViewModel } from '@brivel/register';
import type { CustomerLoyaltyPanelProps } from '../loyalty/customer-loyalty-panel';
import type { CheckoutSumsProps } from './checkout-sums';
import type { TipChoicesProps } from './tip-choices';

/** How much height the ticket's pane has. The less, the more of the checkout scrolls with the lines. */
export type CheckoutRoom = 'ample' | 'short' | 'least';

type FromRegister = Pick<
  RestaurantPosViewModel,
  | 'paymentOptions'
  | 'selectedPaymentOptionId'
  | 'checkoutReady'
  | 'saveTicketReady'
  | 'canSendToKitchen'
  | 'latestOrderId'
  | 'tokenConfigured'
  | 'cannabisCompliance'
>;

/** Given alike to `CheckoutPanel`, which stays in sight, and to `CheckoutOptions`, which scrolls. */
export interface CheckoutPanelProps
  extends FromRegister, CheckoutSumsProps, TipChoicesProps, CustomerLoyaltyPanelProps {
  readonly room: CheckoutRoom;
  /** The pane is a column beside the products, whose foot has room for the discount button. */
  readonly isColumn: boolean;
  readonly cashOnDelivery?: boolean;
  readonly onTaxExemptChange?: (exempt: boolean) => void;
  readonly onOpenDiscount?: () => void;
  readonly onSaveTicket: () => unknown;
  readonly onClearCart: () => unknown;
  readonly onSendToKitchen: () => unknown;
  readonly onOpenChargeSheet: () => unknown;
}
