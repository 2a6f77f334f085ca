import type { CartLineItem } from './cart';
import type { EmailOfferResolution } from './marketing-offer';
import type { ServiceMode, TicketCheckoutStatus } from './ticket';
import type { TableId } from './store';

/** Linked specials that are configured one by one and reach the ticket together. */
export type EmailOfferGroup = {
  members: EmailOfferResolution[];
  /** The member being configured; the number of members once all are staged. */
  index: number;
  /** The ticket's cart and the lines staged so far. */
  stagedCart: CartLineItem[];

  // The ticket as it was when the group opened. The cart is compared by identity.
  baseCart: CartLineItem[];
  expectedCustomerId: number | null;
  storeId: number;
  orderTypeId: number | null;
  tableId: TableId | null;
  serviceMode: ServiceMode | null;
  latestOrderId: number | null;
  checkoutStatus: TicketCheckoutStatus | null;

  /** Every member is staged, and the cashier must choose an order type that all of them allow. */
  awaitingFulfillment?: boolean;
  committing?: boolean;
};
