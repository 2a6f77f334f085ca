/*
 * Works out what one line costs in dollars, so that a coupon can be measured against it. The
 * line's own fields choose the path: `qty` leads through the line pricing with its discount,
 * `lineId` through the cart's subtotal, and anything else is priced from its saved fields. Lines
 * come in as untyped records, so the guards here run before the typed cart code sees them.
 */
import { asRecord, isRecord, recordsIn, type UnknownRecord } from '@brivel/core/values';
import type { LineDiscount } from '@brivel/records';
import { calculateCartLinePricing, computeCartLineSubtotal, type PricedCartLine } from '../cart/line-pricing';
import { roundPlainCurrency, sumOf } from '../money';

export function isListOfRecords(list: unknown): list is UnknownRecord[] {
  return Array.isArray(list) && list.every(isRecord);
}

function lineDiscountOf(line: UnknownRecord): LineDiscount {
  const { mode, value, perUnit } = asRecord(line.lineDiscount);
  return { label: '', mode: mode === 'percent' ? mode : 'fixed', value: Number(value), perUnit: Boolean(perUnit) };
}

function isPricedCartLine(line: UnknownRecord): line is UnknownRecord & PricedCartLine {
  const hasNumbers = typeof line.unitPrice === 'number' && typeof line.quantity === 'number';
  return hasNumbers && isListOfRecords(line.variants ?? []) && isListOfRecords(line.addons ?? []);
}

function savedUnitPrice(line: UnknownRecord): number {
  const variants = recordsIn(line.orderDetailsVariantModels ?? line.variants);
  const addons = recordsIn(line.orderDetailsAddOnModelList ?? line.addons);
  const listPrice =
    Number(line.basePrice ?? line.unitPrice ?? line.price ?? 0) +
    sumOf(variants, (variant) => Number(variant.variantPrice ?? variant.price ?? 0)) +
    sumOf(addons, (addon) => Number(addon.addonPrice ?? addon.price ?? 0));

  // A stored discounted price can lower the list price but not raise it: a list price of 12 with
  // 15 stored stays 12.
  const discountedPrice = line.priceAfterCoupon ?? line.discountedPrice;
  if (discountedPrice != null) return Math.min(listPrice, Number(discountedPrice));
  return Number(line.allocatedUnitPrice ?? line.tierPrice ?? listPrice);
}

/**
 * A line's amount after its own discount, whether it is an order line (it has `qty`), a line of the register's cart
 * (it has `lineId`) or a line of a saved order. NaN when it can't be priced.
 */
export function couponLineAmount(line: UnknownRecord, quantity: number): number {
  if (line.qty != null) {
    const unitPrice = Number(line.unitPrice);
    return calculateCartLinePricing({ unitPrice, qty: quantity, lineDiscount: lineDiscountOf(line) }).net;
  }
  // The cart's line is priced by the quantity it holds, not by the argument. NaN makes `readLine`
  // drop the line.
  if (line.lineId != null) return isPricedCartLine(line) ? computeCartLineSubtotal(line) : NaN;
  return roundPlainCurrency(savedUnitPrice(line) * quantity);
}
