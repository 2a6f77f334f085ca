import { numberOr, recordsIn, textOf, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { countedAddonName } from '../cart/addon-name';
import { newLineId } from '../cart/line-id';
import { computeCartLineSubtotal } from '../cart/line-pricing';
import { sumOf } from '../money';
import { chargedLines } from '../saved-order/charged-lines';
import { orderDiscount } from '../saved-order/order-discount';
import { orderTax } from '../saved-order/order-tax';
import { savedAddOns, savedDiscountedPrice, savedVariants } from '../saved-order/saved-line';
import type { SplitContext } from './split-by-item';

/** The order as the service sends it, not normalised. */
export type SplitOrder = UnknownRecord;

export interface SplitCalculationContext extends SplitContext {
  /** A fraction. */
  taxRate: number;
  orderSubtotal: number;
  orderTax: number;
  orderTips: number;
  orderExciseTax: number;
  orderDiscount: number;
}

export const linesOfOrder = (order: SplitOrder | null | undefined) =>
  chargedLines(order ?? {}, recordsIn(order?.orderDetailsModelList));

export function resolveOrderDetailId(line: UnknownRecord): number | undefined {
  const ids = [line.id, line.orderDetailId, line.order_detail_id, line.orderDetailsId];
  return ids.map((id) => numberOr(id, 0)).find((id) => id > 0);
}

export function orderLineToCartLine(orderLine: UnknownRecord): CartLineItem {
  const productId = numberOr(orderLine.productId, 0);
  const basePrice = numberOr(orderLine.basePrice, 0);
  const line: CartLineItem = {
    lineId: newLineId(`splitline_${productId}`, 5),
    productId,
    categoryId: 0,
    name: textOf(orderLine.productName ?? 'Item'),
    quantity: numberOr(orderLine.quantity, 0) || 1,
    unitPrice: basePrice,
    basePrice,
    variants: savedVariants(orderLine).map((variant) => ({
      groupId: numberOr(variant.groupId, 0),
      variantId: numberOr(variant.childVariantId, 0),
      name: textOf(variant.childVariantName),
      price: numberOr(variant.variantPrice, 0),
    })),
    addons: savedAddOns(orderLine).map((addOn) => ({
      addonId: numberOr(addOn.addonId, 0),
      name: textOf(addOn.addonName),
      unitPrice: numberOr(addOn.addonPrice, 0),
      quantity: 1,
    })),
    lineType: 'product',
    originalOrderDetailId: resolveOrderDetailId(orderLine),
  };
  // The order's `discount` doesn't hold what was taken off an item.
  return withoutAbsent({ ...line, discountedUnitPrice: savedDiscountedPrice(orderLine) });
}

/** An add-on's price is that of all its units, as the service keeps it. */
export function cartLineToOrderDetailLine(line: CartLineItem) {
  return {
    productId: line.productId,
    productName: line.name,
    basePrice: line.basePrice ?? line.unitPrice,
    quantity: line.quantity,
    orderDetailsVariantModels: (line.variants ?? []).map((variant) => ({
      childVariantId: variant.variantId,
      childVariantName: variant.name,
      variantPrice: variant.price,
      groupId: variant.groupId,
    })),
    orderDetailsAddOnModelList: (line.addons ?? []).map((addon) => ({
      addonId: addon.addonId,
      addonName: countedAddonName(addon),
      addonPrice: addon.unitPrice * Math.max(1, addon.quantity ?? 1),
    })),
  };
}

export function buildSplitCalculationContext(order: SplitOrder | null | undefined): SplitCalculationContext {
  const orderSubtotal = sumOf(linesOfOrder(order), (line) => computeCartLineSubtotal(orderLineToCartLine(line)));
  const tax = orderTax(order ?? {}, orderSubtotal);
  const orderTips = numberOr(order?.tips, 0);
  const orderExciseTax = numberOr(order?.exciseTax, 0);
  return {
    taxRate: tax > 0 && orderSubtotal > 0 ? tax / orderSubtotal : 0,
    orderSubtotal,
    orderTax: tax,
    orderTips,
    orderExciseTax,
    orderDiscount: orderDiscount(order ?? {}, orderSubtotal + tax + orderTips + orderExciseTax),
  };
}
