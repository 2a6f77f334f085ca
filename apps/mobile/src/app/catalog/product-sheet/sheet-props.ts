import type { CannabisSaleMode, CartLineItem, MarketingOffer, ProductDetail } from '@brivel/records';
import type { CouponDefinition } from '@brivel/sale-rules';

/** Counted from 1. */
export interface SheetStep {
  readonly index: number;
  readonly total: number;
}

export interface ProductDetailModalProps {
  readonly visible: boolean;
  /** While `loading` it may be null, or the bare record of a list. */
  readonly product: ProductDetail | null;
  readonly loading?: boolean;
  readonly onClose: () => void;
  /** Gets the whole updated cart. The answer false refuses it and keeps the sheet open; any other accepts it. */
  readonly onAddToCart: (cart: CartLineItem[]) => unknown;
  readonly initialCart: readonly CartLineItem[];
  /** Of the ticket: a patient may pay another price. Without it, adult use. */
  readonly saleMode?: CannabisSaleMode;
  /** The line that the configured one replaces. */
  readonly editingLineId?: string | null;
  readonly editingLine?: CartLineItem | null;
  readonly personalOffer?: MarketingOffer | null;
  /** The free-item coupon that opened this product. */
  readonly coupon?: CouponDefinition | null;
  /** The store of every call to the service, and the station whose scale is read. */
  readonly scaleContext?: { readonly storeId?: number | null; readonly stationId?: number | null };
  readonly fixedQuantity?: number | null;
  readonly initialQuantity?: number | null;
  /** A new value starts the same product afresh. */
  readonly selectionResetKey?: string | null;
  /** A product without a price must be given one here before it is added. */
  readonly requirePriceSetup?: boolean;
  readonly bundleStep?: SheetStep | null;
  readonly offerStep?: SheetStep | null;
  readonly offerNotice?: string | null;
  /** Shown while the sheet has no error of its own. */
  readonly externalError?: string | null;
  readonly recommendationsEnabled?: boolean;
  readonly recommendationMenuId?: number | null;
}
