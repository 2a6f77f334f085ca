import { textOf, type UnknownRecord } from '@brivel/core/values';
import type { CannabisRecord, LineDiscount, SavedOrderLine } from '@brivel/records';
import { PENNY_PRICE_LABEL } from '../cart/line-pricing';
import { withPennyMinimum } from '../cart/penny-minimum';
import { ORDER_DISCOUNT_LABELS } from '../discounts/cart-discount';
import { plainCents, roundPlainCurrency } from '../money';
import { discountFields } from './order-detail';
import { savedDiscountedPrice, savedNumber, savedOrderItemUnitPrice, savedQuantity } from './saved-line';

/** All six null means no discount. */
export type SavedLineDiscountPatch = {
  priceAfterCoupon: number | null;
  discountedPrice: number | null;
  discountAmount: number | null;
  discountName: string | null;
  discountType: string | null;
  discountValue: number | null;
};

/** The service replaces the whole line by this. */
export type SavedLineUpdate = SavedLineDiscountPatch & {
  id: number;
  orderDetailId: number;
  productName: string;
  productId: number | null;
  basePrice: number;
  quantity: number;
  productMessage: string;
  lineType: string;
  orderDetailsVariantModels?: UnknownRecord[];
  orderDetailsAddOnModelList?: UnknownRecord[];
  productCannabisModel?: CannabisRecord | null;
};

type Discount = LineDiscount | null | undefined;

/** An order's line shows what a weight was charged. Its price per unit may have lost some cents of that. */
const shownUnitPrice = (line: UnknownRecord) => savedNumber(line.unitPrice) ?? savedOrderItemUnitPrice(line);

const withDiscount = (line: UnknownRecord, lineDiscount: Discount) => ({
  unitPrice: shownUnitPrice(line),
  qty: savedQuantity(line),
  lineDiscount,
});

/** The discount that a saved line carries, read back from its discounted price. */
export function savedOrderItemCurrentDiscount(line: UnknownRecord): LineDiscount | null {
  const discounted = savedDiscountedPrice(line);
  if (discounted === undefined) return null;
  const off = roundPlainCurrency(shownUnitPrice(line) - discounted);
  if (off <= 0) return null;

  const name = textOf(line.discountName);
  if (name === PENNY_PRICE_LABEL || plainCents(discounted) === 1) {
    return { label: PENNY_PRICE_LABEL, mode: 'fixed', value: off, perUnit: true };
  }
  const percent = textOf(line.discountType).toLowerCase() === 'percentage' ? (savedNumber(line.discountValue) ?? 0) : 0;
  if (percent > 0) return { label: name || ORDER_DISCOUNT_LABELS.custom_percent, mode: 'percent', value: percent };
  return { label: name || ORDER_DISCOUNT_LABELS.custom_fixed, mode: 'fixed', value: off, perUnit: true };
}

export function buildSavedOrderItemDiscountPatch(line: UnknownRecord, discount: Discount): SavedLineDiscountPatch {
  const priced = discountFields(withDiscount(line, discount));
  const fields = (priced.discountAmount ?? 0) > 0 ? priced : {};
  return {
    priceAfterCoupon: fields.priceAfterCoupon ?? null,
    discountedPrice: fields.discountedPrice ?? null,
    discountAmount: fields.discountAmount ?? null,
    discountName: fields.discountName ?? null,
    discountType: fields.discountType ?? null,
    discountValue: fields.discountValue ?? null,
  };
}

export function buildSavedOrderItemDiscountUpdate(line: SavedOrderLine, discount: Discount): SavedLineUpdate {
  return {
    id: line.id,
    orderDetailId: line.id,
    productName: line.productName,
    productId: line.productId ?? null,
    basePrice: savedNumber(line.basePrice) ?? savedNumber(line.unitPrice) ?? 0,
    quantity: savedQuantity(line),
    productMessage: line.productMessage ?? line.notes ?? '',
    lineType: line.lineType ?? (line.productId ? 'PRODUCT' : 'CUSTOM'),
    orderDetailsVariantModels: line.orderDetailsVariantModels,
    orderDetailsAddOnModelList: line.orderDetailsAddOnModelList,
    ...('productCannabisModel' in line && { productCannabisModel: line.productCannabisModel }),
    ...buildSavedOrderItemDiscountPatch(line, discount),
  };
}

export const capSavedOrderItemDiscountToPennyFloor = (line: UnknownRecord, discount: Discount): LineDiscount | null =>
  withPennyMinimum(withDiscount(line, discount));
