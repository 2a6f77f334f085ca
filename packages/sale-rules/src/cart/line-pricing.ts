import { numberOr } from '@brivel/core/values';
import type { CartLineItem, LineDiscount } from '@brivel/records';
import { roundLineCurrency, sumOf } from '../money';

export const PENNY_PRICE_LABEL = 'Penny price';

/** The fields of a line that its price depends on. */
export type PricedCartLine = Pick<CartLineItem, 'unitPrice' | 'quantity'> & Partial<CartLineItem>;

export interface LinePricingInput {
  unitPrice: number;
  qty: number;
  lineDiscount?: LineDiscount | null;
}

export interface LinePricing {
  gross: number;
  net: number;
  discountAmount: number;
  /** Null when no discount applies. */
  discountedUnitPrice: number | null;
}

export function hasOptions(line: Pick<CartLineItem, 'variants' | 'addons'>): boolean {
  return Boolean(line.variants?.length || line.addons?.length);
}

function fixedBundlePrice(line: PricedCartLine): number | undefined {
  return line.lineType === 'bundle_parent' ? line.bundleFixedPrice : undefined;
}

/** The price of one unit with its variants and add-ons, before any discount. Not rounded. */
export function computeCartLineUnitPrice(line: PricedCartLine): number {
  const bundlePrice = fixedBundlePrice(line);
  if (bundlePrice != null) return line.quantity > 0 ? bundlePrice / line.quantity : bundlePrice;
  if (line.lineType === 'bundle_child' && line.allocatedUnitPrice != null) return line.allocatedUnitPrice;
  if (line.lineType === 'custom' || !hasOptions(line)) return line.unitPrice;

  const variants = sumOf(line.variants, (variant) => numberOr(variant.price, 0));
  const addons = sumOf(line.addons, (addon) => numberOr(addon.unitPrice, 0) * Math.max(1, addon.quantity ?? 1));
  // The base of a deal line is the deal's bare rate: without its share of the odd cent, 3 for $10 would ring 9.99.
  return (line.basePrice ?? line.unitPrice) + variants + addons + (line.automaticRoundingAdjustment ?? 0);
}

/** The discount that brings every unit down to one cent, or null when it costs no more than that. */
export function pennyPriceDiscount(unitPrice: number): LineDiscount | null {
  if (!Number.isFinite(unitPrice) || unitPrice <= 0.01) return null;
  return { label: PENNY_PRICE_LABEL, mode: 'fixed', value: unitPrice - 0.01, perUnit: true };
}

/** The discount in force. A penny price follows the line's current price, whatever value was stored with it. */
export function resolveCartLineDiscount(line: PricedCartLine): LineDiscount | undefined {
  if (line.lineDiscount?.label !== PENNY_PRICE_LABEL) return line.lineDiscount;
  return pennyPriceDiscount(computeCartLineUnitPrice(line)) ?? undefined;
}

/** One cent a unit. Less than half a unit would come to nothing, so its units cost what makes the line one cent. */
function pennyPricing(gross: number, qty: number): LinePricing {
  const discountedUnitPrice = qty < 0.5 ? roundLineCurrency(0.01 / qty) : 0.01;
  const net = roundLineCurrency(Math.min(gross, discountedUnitPrice * qty));
  return { gross, net, discountAmount: roundLineCurrency(gross - net), discountedUnitPrice };
}

/**
 * The service stores a discounted price per unit, so the net is that rounded price times the quantity, and the
 * discount may miss what was asked for: 1.00 off three units at 10.00 is 9.67 each, a discount of 0.99.
 */
export function calculateCartLinePricing({ unitPrice, qty, lineDiscount }: LinePricingInput): LinePricing {
  const gross = roundLineCurrency(Math.max(0, unitPrice * qty));
  const undiscounted = { gross, net: gross, discountAmount: 0, discountedUnitPrice: null };
  const value = numberOr(lineDiscount?.value, 0);
  if (!lineDiscount || value <= 0 || qty <= 0 || gross <= 0) return undiscounted;

  const fixedAmount = lineDiscount.perUnit ? value * qty : value;
  const askedAmount = lineDiscount.mode === 'percent' ? (gross * value) / 100 : fixedAmount;
  const amount = roundLineCurrency(Math.min(gross, askedAmount));
  if (amount <= 0) return undiscounted;

  const offEachUnit = lineDiscount.mode === 'fixed' && lineDiscount.perUnit;
  if (lineDiscount.label === PENNY_PRICE_LABEL) {
    // An order line carries the penny price as one amount, which must not be rounded into another price per unit.
    const penny = pennyPricing(gross, qty);
    if (offEachUnit || amount === penny.discountAmount) return penny.discountAmount > 0 ? penny : undiscounted;
  }

  const exactUnitPrice = offEachUnit ? unitPrice - value : (unitPrice * qty - amount) / qty;
  const discountedUnitPrice = roundLineCurrency(Math.max(0, exactUnitPrice));
  const net = roundLineCurrency(Math.min(gross, discountedUnitPrice * qty));
  return { gross, net, discountAmount: roundLineCurrency(gross - net), discountedUnitPrice };
}

/** The line's amount before any discount. */
export function computeCartLineGrossSubtotal(line: PricedCartLine): number {
  return roundLineCurrency(fixedBundlePrice(line) ?? computeCartLineUnitPrice(line) * line.quantity);
}

/** The line's amount after its own discount. */
export function computeCartLineSubtotal(line: PricedCartLine): number {
  if (line.discountedUnitPrice != null) return roundLineCurrency(line.discountedUnitPrice * line.quantity);
  if (line.discountedLineTotal != null) return roundLineCurrency(line.discountedLineTotal);

  const lineDiscount = resolveCartLineDiscount(line);
  if (!lineDiscount) return computeCartLineGrossSubtotal(line);
  return calculateCartLinePricing({ unitPrice: computeCartLineUnitPrice(line), qty: line.quantity, lineDiscount }).net;
}
