import type {
  CartDiscount,
  CartLineItem,
  DiscountQuote,
  ManagerOverrideApproval,
  PosPolicy,
  SavedOrderLine,
} from '@brivel/records';
import type { CheckoutDraft, CouponDefinition } from '@brivel/sale-rules';

export interface CouponGroup {
  /** The text of the field, which the caller keeps. */
  readonly code: string;
  readonly onCodeChange: (code: string) => void;
  readonly latestOrderId?: number | null;
  readonly busy: boolean;
  readonly error?: string | null;
  readonly applied: { readonly code: string; readonly amount: number } | null;
  /** For a coupon that gives a product. */
  readonly onSelectProduct?: (coupon: CouponDefinition) => void;
  /** Applies the code that the caller holds. */
  readonly onApply: () => unknown;
  readonly onApplyCode?: (code: string) => unknown;
  readonly onRemove?: () => unknown;
}

export interface EmailSpecialGroup {
  readonly code: string;
  readonly onCodeChange: (code: string) => void;
  readonly busy: boolean;
  readonly onLookup: (code: string) => unknown;
}

export interface DiscountSheetProps {
  readonly visible: boolean;
  /** Without one nobody is asked for a PIN. */
  readonly policy: PosPolicy | null;
  /** Before tax and tip. */
  readonly subtotal: number;
  readonly cartLines: readonly (CartLineItem | SavedOrderLine)[];
  /** The least that a coupon may leave on a line. */
  readonly minimumLineAmount?: number;
  readonly checkoutDraft: CheckoutDraft | null;
  /** A promo or a loyalty reward. */
  readonly hasOtherDiscounts: boolean;
  readonly storeId: number | null;
  readonly customerId: number | null;
  readonly currentDiscount: CartDiscount | null;
  readonly onAuthorized: (
    discount: CartDiscount,
    quote: DiscountQuote | null,
    approval: ManagerOverrideApproval | null,
  ) => void;
  /** Why the caller couldn't apply or remove the discount, while it keeps the sheet open. */
  readonly failure?: string | null;
  readonly onRemove: () => void;
  readonly onCancel: () => void;
  /** The sheet has gone. */
  readonly onDismiss?: () => void;
  /** Each brings its own section. */
  readonly coupon?: CouponGroup;
  readonly emailSpecial?: EmailSpecialGroup;
}
