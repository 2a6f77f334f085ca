import type { CashTender } from '@brivel/payments';
import type {
  CannabisLabelPrintSettings,
  CannabisRoomType,
  CartDiscount,
  CartLineItem,
  CustomerTip,
  DiscountQuote,
  EmailOfferResolution,
  LabelStockProfile,
  LineDiscount,
  LoyaltyRedemption,
  ManagerOverrideApproval,
  ServiceMode,
  TableId,
} from '@brivel/records';
import type { AvailabilityPreset } from '@brivel/sale-rules';
import type { CashierSessionActions } from '../cashier-session/session.types';
import type { AutomaticBundlePick, BundleSelection, ChargeStep } from '../state/sheets';

// A handler that may wait answers a promise, which ends when its work has. It shows its own failure and doesn't
// reject, unless its comment says so.

export interface RestaurantPosSessionActions {
  readonly onRefresh: () => Promise<void>;
  readonly onServiceModeChange: (mode: ServiceMode) => Promise<void>;
  readonly onTableSelect: (tableId: TableId | null) => Promise<void>;
  readonly onOrderTypeSelect: (orderTypeId: number | null) => Promise<void>;
  readonly onCheckoutFieldChange: (fieldName: string, value: string) => void;
  readonly onGuestSearchChange: (text: string) => void;
  readonly onGuestSearch: () => Promise<void>;
  readonly onGuestSelect: (guestId: number) => Promise<void>;
  readonly onGuestPhoneAttach: (phone: string) => Promise<void>;
  readonly onGuestAnonymous: () => void;
  readonly onGuestClear: () => void;
}

export interface LastOrderLine {
  readonly productId?: number | null;
  readonly quantity?: number | null;
}

export interface RestaurantPosCatalogActions {
  readonly onCategorySelect: (categoryId: number) => Promise<void>;
  readonly onSearchChange: (text: string) => Promise<void>;
  readonly onLoadMoreProducts: () => Promise<void>;
  readonly onSelectProduct: (productId: number) => Promise<void>;
  /** The product with this package label, if it is sold here and now, whichever category is open. */
  readonly findPackage: (label: string) => number | undefined;
  readonly onAddCustomerLastOrder: (lines: readonly LastOrderLine[]) => Promise<void>;
  readonly onApplyProductAvailability: (productId: number, preset: AvailabilityPreset) => Promise<void>;
  readonly onMakeProductAvailable: (productId: number) => Promise<void>;
  readonly onAddProductWithQuickPrice: (productId: number, price: number, saveToProduct: boolean) => Promise<void>;
  readonly onCloseProductDetail: () => void;
  readonly onConfirmEmailOfferFulfillment: (orderTypeId: number, tableId: TableId | null) => Promise<boolean>;
  /** Takes the whole cart. True when the ticket has it now. */
  readonly onProductDetailConfirmCart: (cart: CartLineItem[]) => Promise<boolean>;
  readonly onAddCustomProduct: (amount: number) => void;
}

export interface RestaurantPosCartActions {
  /** True when the offer was applied or staged. */
  readonly onRedeemMarketingOffer: (
    resolution: EmailOfferResolution,
    lineId: string | undefined,
    expectedCustomerId: number | null,
    isCurrent?: () => boolean,
  ) => Promise<boolean>;
  readonly onSelectPackDeal: (bundleId: number) => Promise<void>;
  readonly onDismissBundleConfigure: () => void;
  readonly onConfirmBundleSelections: (selections: readonly BundleSelection[]) => Promise<void>;
  readonly onConfirmAutomaticBundleSelections: (
    picks: readonly AutomaticBundlePick[],
    targetQuantity: number,
    preparedLines?: readonly CartLineItem[],
  ) => Promise<boolean>;
  readonly onDismissCustomLineEdit: () => void;
  readonly onConfirmCustomLineEdit: (lineId: string, name: string, unitPrice: number) => void;
  readonly onEditCartLine: (lineId: string) => Promise<void>;
  readonly onIncreaseLine: (lineId: string) => Promise<void>;
  readonly onDecreaseLine: (lineId: string) => Promise<void>;
  readonly onRemoveLine: (lineId: string) => void;
  readonly onUpdateLineDiscount: (lineId: string, discount: LineDiscount | null) => void;
  readonly onUpdateCartDiscount: (
    discount: CartDiscount | null,
    quote?: DiscountQuote | null,
    approval?: ManagerOverrideApproval | null,
  ) => void;
  /** Rejects with the text that it shows, so that the label sheet stays open. */
  readonly onPrintCartLineLabel: (
    lineId: string,
    copies?: number,
    labelSize?: string,
    settings?: CannabisLabelPrintSettings,
    stockProfile?: LabelStockProfile,
  ) => Promise<void>;
  /** For the product's lines on this ticket: their next label states it too. An empty text removes it. */
  readonly onLabelWeightSaved: (productId: number, defaultLabelWeight: string) => void;
  /** What the cashier sets stays for the next ticket, what the customer chose does not. */
  readonly onTipChange: (percent: number, byCustomer?: Pick<CustomerTip, 'amount'>) => void;
  readonly onTaxExemptChange: (exempt: boolean) => void;
  readonly onSwitchEntireCartToAdultUse: () => void;
}

export interface RestaurantPosOrderActions {
  readonly onClearCart: () => Promise<void>;
  readonly onSaveTicket: () => Promise<void>;
  readonly onPaymentOptionSelect: (capabilityId: number) => void;
  readonly onSendToKitchen: () => Promise<void>;
  readonly onApplyCouponCode: (text: string) => Promise<void>;
}

export interface DeclineOutcome {
  readonly orderId: number;
  readonly retryAllowed: boolean;
}

export interface RestaurantPosCheckoutActions {
  /** True when the charge sheet may open. */
  readonly onPreflightCharge: () => Promise<boolean>;
  /** Null closes the sheet. */
  readonly onChargeStep: (step: ChargeStep | null) => void;
  readonly onApplyLoyaltyReward: (reward: LoyaltyRedemption | null) => void;
  /** Without a tender, the exact total. */
  readonly onPrepareCashCheckout: (tender?: Partial<CashTender>) => Promise<void>;
  readonly onDismissCashConfirmation: () => void;
  readonly onPrintCashReceipt: () => Promise<void>;
  readonly onPrepareManualCardCheckout: () => Promise<void>;
  readonly onPrepareCardPresentCheckout: () => Promise<void>;
  readonly onPrepareTapToPayCheckout: () => Promise<void>;
  readonly onDismissManualCardPayment: () => void;
  /** Rejects when the payment could not be recorded, so that the sheet stays open and says so. */
  readonly onManualCardPaymentSuccess: (paymentIntentId: string) => Promise<void>;
  readonly onDismissTerminalPayment: () => Promise<void>;
  readonly onTerminalPaymentDecline: (options?: { readonly preserveOrderForRetry?: boolean }) => DeclineOutcome | null;
  /** Rejects like `onManualCardPaymentSuccess`. */
  readonly onTerminalPaymentSuccess: (paymentId: string, storedOffline?: boolean, verified?: boolean) => Promise<void>;
}

export interface RestaurantPosTestModeActions {
  readonly onTestModeChange: (enabled: boolean) => void;
}

export interface RestaurantPosCannabisActions {
  readonly onCannabisRoomTypeChange: (roomType: CannabisRoomType) => void;
}

/** All that a tap can do. Each handler stays the same function for the life of the register. */
export interface RestaurantPosActions
  extends
    CashierSessionActions,
    RestaurantPosTestModeActions,
    RestaurantPosSessionActions,
    RestaurantPosCatalogActions,
    RestaurantPosCartActions,
    RestaurantPosOrderActions,
    RestaurantPosCheckoutActions,
    RestaurantPosCannabisActions {}
