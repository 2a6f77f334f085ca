import type { MobileTicketDraft } from '@brivel/payments';
import type {
  AppliedPromo,
  CannabisRoomType,
  CannabisSaleMode,
  CartDiscount,
  CartLineItem,
  CartLineType,
  CheckoutField,
  GuestRecord,
  LoyaltyRedemption,
  MarketingOffer,
  PaymentCapability,
  PosGuest,
  PosOrderType,
  PosPolicy,
  PosProduct,
  PosTable,
  ProductBundle,
  ProductDetail,
  ProductPricing,
  ServiceMode,
  TableId,
  UnreadPart,
} from '@brivel/records';
import type { WorkspaceSessionView } from '../cashier-session/session.types';
import type { Reading, RegisterStatus } from '../state/register-state';
import type { OfferTerms } from '../state/store-facts';
import type {
  BundleSelection,
  CashConfirmation,
  ChargeStep,
  ManualCardPayment,
  TerminalPayment,
} from '../state/sheets';
import type { RestaurantPosCannabisCompliance } from './compliance.types';

export interface StoreSessionView {
  readonly restaurantName: string;
  readonly storeName: string;
  readonly storeAddress: string;
  readonly cashierName: string;
  readonly cashierRole: string;
  readonly businessType: string;
  readonly currencyCode: string;
}

export interface CategoryTabView {
  readonly id: number;
  readonly label: string;
  readonly active: boolean;
}

export interface ProductCardView extends Readonly<
  Pick<PosProduct, 'id' | 'createdDate' | 'freeItem' | 'categoryId' | 'price' | 'active'>
> {
  readonly name: string;
  readonly description: string;
  readonly cashPrice: number;
  readonly cardPrice: number | null;
  readonly pricing: ProductPricing | null;
  readonly catalogActive: boolean | null;
  readonly snoozeActiveUntil: string | number | null;
  readonly stockRoom: string;
  /** Null where no stock is kept. */
  readonly quantity: number | null;
  readonly prepStation?: string;
  readonly medicalOnly: boolean;
  readonly rldProductType?: string;
  readonly rldManufacturer: string;
  readonly rldBarcode?: string;
  readonly rldStrain?: string;
  readonly rldInventoryId?: string;
  readonly rldAvailableQuantity?: string;
  readonly rldSaleUnit?: string;
  readonly rldTotalThcPercent?: string;
  readonly rldExpirationDate?: string;
  readonly rldPackageContent: string;
  readonly rldPriceLabel?: string;
}

/** Only the ticket's own table is known to be occupied. */
export type TableView = Readonly<PosTable> & { readonly status: 'open' | 'occupied' };
export type OrderTypeView = Readonly<Pick<PosOrderType, 'id' | 'label' | 'active' | 'rawType'>>;
export type CheckoutFieldView = Readonly<Omit<CheckoutField, 'defaultValue'>> & { readonly value: string };
export type PaymentOptionView = Readonly<Omit<PaymentCapability, 'active'>>;

export interface GuestResultView extends Readonly<Pick<PosGuest, 'id' | 'displayName' | 'phoneNumber' | 'email'>> {
  readonly loyaltyPoints: number | null;
}

export interface SelectedGuestView extends GuestResultView {
  readonly dateOfBirth: NonNullable<GuestRecord['dateOfBirth']> | null;
  readonly customerType: string | null;
  readonly medicalCardId: string | null;
  readonly medicalCardExpiration: number | null;
  readonly medicalCardType: string | null;
  readonly reciprocal: boolean;
  readonly medicalUnitsRemaining: number | null;
  readonly medicalUnitsUsedLast90Days: number | null;
  readonly medicalBalanceAuthoritative: boolean;
}

export interface PaymentFeeContext {
  readonly enabled: boolean;
  readonly useConnectedAccounts: boolean;
  readonly restaurantName: string | null;
  readonly businessType: string | null;
  readonly taxRatePercent: number | null;
}

export interface CartLineView {
  readonly lineId: string;
  readonly productId: number;
  readonly name: string;
  readonly quantity: number;
  readonly unitPrice: number;
  readonly lineType: CartLineType;
  /** After the line's discounts. */
  readonly lineTotal: number;
  readonly unitDisplay: number;
  readonly modifierSummary?: string;
  readonly note?: string;
  readonly editable: boolean;
  readonly discountLabel?: string;
}

export interface BundleConfigureModalView {
  readonly visible: boolean;
  readonly bundle: ProductBundle | null;
  readonly productNames: Readonly<Record<number, string>>;
  readonly products: readonly ProductDetail[];
  readonly submitting: boolean;
  readonly editingParentLineId: string | null;
  readonly initialSelections: readonly BundleSelection[];
}

export interface CustomLineEditModalView {
  readonly visible: boolean;
  readonly lineId: string;
  readonly name: string;
  readonly unitPrice: number;
}

export interface ProductDetailModalView {
  readonly marketingOfferPending: boolean;
  readonly personalOffer: MarketingOffer | null;
  /** The sheet starts from this cart while linked specials are configured. */
  readonly stagedCart?: CartLineItem[];
  readonly offerNotice?: string;
  readonly emailOfferFixedQuantity?: number;
  /** Counted from 1. */
  readonly emailOfferStep?: { readonly index: number; readonly total: number };
  readonly visible: boolean;
  readonly loading: boolean;
  readonly product: ProductDetail | null;
  readonly editingLineId: string | null;
  readonly editingLine: CartLineItem | null;
}

/** Linked specials that wait for an order type which all of them allow. */
export interface EmailOfferFulfillmentView {
  readonly offerCodes: readonly string[];
  readonly orderTypes: readonly PosOrderType[];
  readonly dineInOnly: boolean;
}

/**
 * All that the register's screen shows. A field, and a row of a list, stays identical until it changes, so a panel
 * selects its own. It holds typed passwords, PINs and payment secrets: never log, store or publish it whole.
 */
export interface RestaurantPosViewModel {
  readonly session: StoreSessionView;
  readonly workspaceSession: WorkspaceSessionView;
  readonly serviceMode: ServiceMode;
  readonly selectedTableId: TableId | null;
  readonly selectedOrderTypeId: number | null;
  readonly offerTerms: OfferTerms;
  readonly selectedCategoryId: number | null;
  readonly selectedPaymentOptionId: number | null;
  readonly searchQuery: string;
  readonly guestSearchQuery: string;
  readonly pageIndex: number;
  readonly pageSize: number;
  readonly categories: readonly CategoryTabView[];
  readonly products: readonly ProductCardView[];
  readonly tables: readonly TableView[];
  readonly orderTypes: readonly OrderTypeView[];
  readonly checkoutFields: readonly CheckoutFieldView[];
  readonly anonymousGuest: boolean;
  readonly anonymousGuestEnabled: boolean;
  readonly selectedGuest: SelectedGuestView | null;
  readonly loyaltyRedemption: LoyaltyRedemption | null;
  readonly cartDiscount: CartDiscount | null;
  readonly cartDiscountAmount: number;
  readonly posPolicy: PosPolicy | null;
  readonly guestResults: readonly GuestResultView[];
  readonly paymentOptions: readonly PaymentOptionView[];
  readonly paymentFeeContext: PaymentFeeContext;
  readonly cart: readonly CartLineView[];
  readonly cartItemCount: number;
  readonly packDeals: readonly ProductBundle[];
  readonly bundleConfigureModal: BundleConfigureModalView;
  readonly customLineEditModal: CustomLineEditModalView;
  /** The ticket's own lines. */
  readonly ticketCart: CartLineItem[];
  readonly tipPercent: number;
  readonly checkout: MobileTicketDraft;
  readonly taxIncludedPricing: boolean;
  readonly appliedPromo: AppliedPromo | null;
  readonly hasOrderPromo: boolean;
  readonly checkoutReady: boolean;
  readonly saveTicketReady: boolean;
  readonly cashOnDelivery: boolean;
  readonly cannabisCompliance: RestaurantPosCannabisCompliance | null;
  readonly canSendToKitchen: boolean;
  readonly cannabisRoomType: CannabisRoomType;
  readonly cannabisSaleMode: CannabisSaleMode;
  readonly latestOrderId: number | null;
  /** The order that an emptied ticket leaves at the service, since its next line begins a new sale. */
  readonly leftOrderId: number | null;
  readonly chargeStep: ChargeStep | null;
  /** Nothing but the cashier may change it now: the customer is counting it out, or paying it. */
  readonly totalStands: boolean;
  readonly cashConfirmation: CashConfirmation | null;
  readonly manualCardPayment: ManualCardPayment | null;
  readonly terminalPayment: TerminalPayment | null;
  readonly status: RegisterStatus;
  readonly reading: Reading | null;
  readonly message: string | null;
  readonly error: string | null;
  /** What the register still asks the service for. */
  readonly unread?: UnreadPart;
  readonly emailOfferFulfillment?: EmailOfferFulfillmentView;
  readonly productDetailModal: ProductDetailModalView;
  readonly operatingStoreId: number | null;
  readonly operatingMenuId: number | null;
  readonly tokenConfigured: boolean;
  readonly testMode: boolean;
  readonly sessionCashLabel: string | null;
}
