import type { ActiveCashierSession } from '@brivel/core';
import type { TerminalMode } from '@brivel/payments';
import type { DeliveryReceiptBreakdown } from '@brivel/receipts';
import type { CannabisComplianceStatus, PosPolicy, SavedOrder, SavedOrderLine } from '@brivel/records';
import type { CannabisGramLimitError } from '@brivel/regulator';
import type { CouponDefinition } from '@brivel/sale-rules';
import type { OnlineOrderState } from '../online-order';
import type { UnansweredRefund } from '../order-requests';
import type { SavedOrderGuest, SavedOrderLabelLine } from '../load-and-save';

/** Who is looking at the order. Some controls go by the signed-in profile, others by the acting cashier. */
export interface Viewer {
  readonly profileRole: string | null;
  readonly businessType: string | null;
  readonly session: ActiveCashierSession;
  readonly canManageOrders: boolean;
}

export interface PreparedReaderCharge {
  readonly mode: TerminalMode;
  readonly clientSecret: string;
  readonly totalCents: number;
  readonly tipCents: number;
  readonly orderId: number;
  readonly storeId: number;
  readonly locationId: string;
  readonly merchantDisplayName: string;
}

export interface OrderMessage {
  readonly text: string;
  readonly isFailure: boolean;
  /** What was asked for may yet be carried out. */
  readonly isInDoubt?: boolean;
}

export type OrderSheet =
  | 'cash'
  | 'refund'
  | 'tip'
  | 'discount'
  | 'addProduct'
  | 'checkoutFields'
  | 'tipOwner'
  | 'exclusion'
  | 'rldVoid';

export interface OrderState {
  readonly viewer: Viewer;
  readonly guest: SavedOrderGuest;
  /** The staff permission, which a manager doesn't need. */
  readonly mayRemoveItems: boolean;

  readonly loading: boolean;
  readonly loadError: string | null;
  readonly order: SavedOrder | null;
  readonly onlineState: OnlineOrderState | null;
  readonly delivery: DeliveryReceiptBreakdown | null;
  readonly compliance: CannabisComplianceStatus | null;
  /** The service knows of a card that was charged for this order and never recorded. */
  readonly reconciliation: { readonly message: string } | null;
  readonly unansweredRefunds: readonly UnansweredRefund[];

  readonly menuId: number | null;
  /** This phone leaves the kitchen's tickets to the store's own device. */
  readonly asksKitchen: boolean;
  readonly policy: PosPolicy | null;
  /** Null while the store's taxes aren't known. */
  readonly taxRates: { readonly salesRate: number; readonly exciseRate: number; readonly taxIncluded: boolean } | null;
  readonly cannabisTaxIncluded: boolean | null;

  readonly busy: boolean;
  readonly printing: boolean;
  readonly message: OrderMessage | null;
  readonly printFailure: string | null;
  readonly decline: { readonly message: string; readonly detail: string | null } | null;

  readonly sheets: Readonly<Partial<Record<OrderSheet, boolean>>>;
  readonly gramLimit: CannabisGramLimitError | null;
  readonly readerCharge: PreparedReaderCharge | null;
  readonly lineUnderDiscount: SavedOrderLine | null;
  /** Waits for the choice of the product that it gives. */
  readonly productCoupon: CouponDefinition | null;
  readonly labelLines: readonly SavedOrderLabelLine[] | null;
  readonly promoCode: string;
  readonly tipText: string;
  readonly exclusionNote: string;
}

export const UNLOADED: Omit<OrderState, 'viewer' | 'guest'> = {
  mayRemoveItems: false,
  loading: true,
  loadError: null,
  order: null,
  onlineState: null,
  delivery: null,
  compliance: null,
  reconciliation: null,
  unansweredRefunds: [],
  menuId: null,
  asksKitchen: false,
  policy: null,
  taxRates: null,
  cannabisTaxIncluded: null,
  busy: false,
  printing: false,
  message: null,
  printFailure: null,
  decline: null,
  sheets: {},
  gramLimit: null,
  readerCharge: null,
  lineUnderDiscount: null,
  productCoupon: null,
  labelLines: null,
  promoCode: '',
  tipText: '',
  exclusionNote: '',
};
