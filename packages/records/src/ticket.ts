import type { CannabisRoomType, CannabisSaleMode } from './cannabis-sale';
import type { CartDiscount, CartLineItem } from './cart';
import type { PosGuest } from './guest';
import type { MarketingOffer } from './marketing-offer';
import type { CheckoutField, TableId } from './store';

export type ServiceMode = 'dine_in' | 'pickup' | 'delivery';

export type TicketCheckoutStatus = 'idle' | 'submitting' | 'review' | 'completed' | 'error';

export type AppliedPromo = {
  code: string;
  amount: number;
  /** Present when the coupon must be checked again after the cart changes. */
  cartFingerprint?: string;
};

export type LoyaltyRedemption = {
  rewardId: number;
  rewardName: string;
  discountAmount: number;
  pointsRequired: number;
  assignmentId?: number | null;
};

/** Proofs that hold for one cart only: any change of the cart clears them. */
export type RestaurantPosTicketAuthorization = {
  saleAuthorizationId?: number | null;
  saleAuthorizationToken?: string | null;
  saleFingerprint?: string | null;
  saleAuthorizationExpiresAt?: number | null;
  saleAuthorizationCartKey?: string | null;
  discountAuthorizationId?: number | null;
  discountAuthorizationToken?: string | null;
  discountAuthorizationExpiresAt?: number | null;
  discountFingerprint?: string | null;
  discountSubtotalCents?: number | null;
  managerOverrideId?: number | null;
  managerOverrideToken?: string | null;
};

export interface CustomerTip {
  /** In dollars, whatever is added to the ticket. Null for a percentage. */
  readonly amount: number | null;
  /** What the register had before, and has again for the next customer. */
  readonly percentBefore: number;
}

/** The sale in progress at the register. */
export type RestaurantPosTicket = RestaurantPosTicketAuthorization & {
  /** Names this sale towards the service across kitchen sends, saves and payments. */
  clientOrderKey: string;
  serviceMode: ServiceMode;
  selectedTableId: TableId | null;
  selectedOrderTypeId: number | null;
  /** Null shows all products; negative ids are virtual categories. */
  activeCategoryId: number | null;
  searchQuery: string;
  guestSearchQuery: string;
  pageIndex: number;
  pageSize: number;
  cart: CartLineItem[];
  cartDiscount?: CartDiscount | null;
  discountType?: string | null;
  discountRateBps?: number | null;
  appliedPromo?: AppliedPromo | null;
  /** The promo counts only while this equals `latestOrderId`. Null once the cart has changed too much for it. */
  appliedPromoOrderId?: number | null;
  /** An offer that waits for its product to be configured. */
  pendingMarketingOffer?: MarketingOffer | null;
  selectedGuest: PosGuest | null;
  anonymousGuest?: boolean;
  loyaltyRedemption: LoyaltyRedemption | null;
  /** What the reward's amount was counted for. */
  rewardedCart?: readonly CartLineItem[] | null;
  checkoutFields: CheckoutField[];
  checkoutFieldValues: Record<string, string>;
  selectedTipPercent: number;
  /** Chosen by the customer, on their display. It ends with their sale. */
  customerTip?: CustomerTip | null;
  taxExempt: boolean;
  selectedPaymentCapabilityId: number | null;
  checkoutStatus: TicketCheckoutStatus;
  checkoutError: string | null;
  /** Negative for an order that is saved only on this device. */
  latestOrderId: number | null;
  latestPaymentIntentId: string | null;
  /** A payment was begun on this ticket, and may be the one that has paid its order. */
  paymentTried?: boolean;
  /** While this equals `latestOrderId` a dispense is unresolved and the cart cannot change. */
  rldCheckoutLockedOrderId?: number | null;
  testMode: boolean;
  cannabisSaleMode: CannabisSaleMode;
  cannabisRoomType: CannabisRoomType;
  /** Of the quote that the order is made under. The open ticket has neither: the register holds its quote. */
  cannabisQuoteId?: string | null;
  cannabisCartHash?: string | null;
  cannabisGapSale?: boolean;
};
