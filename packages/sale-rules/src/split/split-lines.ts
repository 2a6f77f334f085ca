import { numberOr, recordsIn, statedNumber, textOf, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { newLineId } from '../cart/line-id';
import { computeCartLineSubtotal, computeCartLineUnitPrice } from '../cart/line-pricing';
import { roundingPerUnit } from '../deals';
import { plainCents, sumOf } from '../money';
import { orderDiscount } from '../saved-order/order-discount';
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

export const linesOfOrder = (order: SplitOrder | null | undefined) => recordsIn(order?.orderDetailsModelList);

export function resolveOrderDetailId(line: UnknownRecord): number | undefined {
  const ids = [line.id, line.orderDetailId, line.order_detail_id, line.orderDetailsId];
  return ids.map((id) => numberOr(id, 0)).find((id) => id > 0);
}

/**
 * The price per unit where it isn't the sum of the line's parts: after an item discount, which the order's `discount`
 * doesn't hold, or with the odd cent of a deal. Without it the checks would not add up to the order.
 */
function chargedUnitPrice(orderLine: UnknownRecord, line: CartLineItem): number | undefined {
  const discounted = savedDiscountedPrice(orderLine);
  const allocated = statedNumber(orderLine.allocatedUnitPrice);
  if (discounted !== undefined || allocated === null) return discounted;
  const { basePrice = 0, quantity } = line;
  const unitPrice = computeCartLineUnitPrice(line);
  const charged = unitPrice + roundingPerUnit({ allocatedUnitPrice: allocated, basePrice, unitPrice, quantity });
  return plainCents(charged * quantity) === plainCents(unitPrice * quantity) ? undefined : charged;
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
  return withoutAbsent({ ...line, discountedUnitPrice: chargedUnitPrice(orderLine, line) });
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
      addonName: addon.name,
      addonPrice: addon.unitPrice * Math.max(1, addon.quantity ?? 1),
    })),
  };
}

export function buildSplitCalculationContext(order: SplitOrder | null | undefined): SplitCalculationContext {
  const orderSubtotal = sumOf(linesOfOrder(order), (line) => computeCartLineSubtotal(orderLineToCartLine(line)));
  const orderTax = numberOr(order?.tax, 0);
  const orderTips = numberOr(order?.tips, 0);
  const orderExciseTax = numberOr(order?.exciseTax, 0);
  return {
    taxRate: orderTax > 0 && orderSubtotal > 0 ? orderTax / orderSubtotal : 0,
    orderSubtotal,
    orderTax,
    orderTips,
    orderExciseTax,
    orderDiscount: orderDiscount(order ?? {}, orderSubtotal + orderTax + orderTips + orderExciseTax),
  };
}
