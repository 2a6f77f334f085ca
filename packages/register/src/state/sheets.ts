import type {
  CannabisRecord,
  CardRecognition,
  CartLineAddon,
  CartLineVariant,
  EmailOfferGroup,
  ProductBundle,
  ProductDetail,
} from '@brivel/records';

export interface ProductDetailState {
  /** Null while it loads, and while linked specials wait for their order type. */
  readonly record: ProductDetail | null;
  readonly loading: boolean;
  /** Null when the sheet adds a new line. */
  readonly editingLineId: string | null;
  readonly emailOfferGroup?: EmailOfferGroup;
}

export interface BundleConfigureState {
  readonly bundle: ProductBundle;
  readonly productNames: Readonly<Record<number, string>>;
  readonly products: readonly ProductDetail[];
  /** Absent for a new bundle. */
  readonly editingParentLineId?: string;
}

/** One confirmed choice of the slot picker. */
export interface BundleSelection {
  readonly slotId?: number;
  readonly optionId?: number;
  readonly productId: number;
  readonly quantity: number;
  readonly variantSelections?: readonly Pick<CartLineVariant, 'groupId' | 'variantId' | 'name'>[];
}

export interface AutomaticBundlePick {
  readonly productId: number;
  readonly quantity: number;
}

export interface CustomLineEditState {
  readonly lineId: string;
  readonly name: string;
  readonly unitPrice: number;
}

/** A sold line, as label printing needs it. */
export interface TicketLabelLine {
  readonly id: string;
  /** Null for a custom line. */
  readonly productId: number | null;
  readonly name: string;
  readonly qty: number;
  readonly variantSelections?: readonly CartLineVariant[];
  readonly addonSelections?: readonly CartLineAddon[];
  readonly cannabisClassification?: string | null;
  readonly productCannabisModel?: CannabisRecord | null;
}

/** A finished sale of any tender. Amounts are dollars. */
export interface CashConfirmation {
  /** Negative for a sale that only this device has. */
  readonly orderId: number | null;
  readonly method: 'cash' | 'debit_reader' | 'card';
  readonly totalDue: number;
  readonly cashTendered: number;
  readonly changeDue: number;
  readonly canPrintReceipt: boolean;
  readonly printingReceipt: boolean;
  readonly receiptStatusMessage: string | null;
  /** For a sale of which the kitchen hears nothing yet. */
  readonly kitchenNotice?: string | null;
  /** The register's line that tells of the failed print. */
  readonly failedPrintLine?: string;
  readonly labelLines: readonly TicketLabelLine[];
}

/** What a sheet asks for before any money moves: the way to pay, then the amount that is handed over. */
export type ChargeStep = 'method' | 'tender';

export interface ManualCardPayment {
  readonly publishableKey: string;
  readonly clientSecret: string;
  readonly totalCents: number;
  readonly tipCents?: number;
  readonly orderId: number;
}

export interface TerminalPayment {
  readonly mode: 'card_present' | 'tap_to_pay';
  readonly provider: 'stripe' | 'square';
  /** Empty for Square and offline. */
  readonly clientSecret: string;
  readonly totalCents: number;
  /** Online only. */
  readonly tipCents?: number;
  /** The saved order, or the local id of an offline card intent. */
  readonly orderId: number;
  readonly storeId: number;
  readonly locationId: string;
  readonly merchantDisplayName: string;
  readonly recognition?: CardRecognition | null;
  readonly squareEnvironment?: string;
  readonly paymentAttemptId?: string;
  readonly referenceId?: string;
  readonly applicationFeeCents?: number;
  readonly currency?: string;
  readonly nativeOfflineIntentId?: string;
  readonly nativeOfflineCorrelationId?: string;
}
