/*
 * Works out sales and excise tax from an order's percent rates. When tax comes on top, the base is
 * a sum of net line totals; when it is included, the base is recovered from the order's total.
 * Excise concerns cannabis lines only, so an included base is first cut down to their share of the
 * gross.
 */
import type { AdminOrderLine, AdminOrderPayload } from '../order/admin-order';
import { asNum } from '../order/readers';
import { atLeastZero, round2, sum } from './cents';
import {
  calculateCannabisCartTotalPrice,
  calculateCartTotalPrice,
  calculateProductLineNetTotal,
  variantPrices,
} from './line-totals';

/** An order whose `tax` and `exciseTax` are rates in percent. */
export type OrderWithRates = Pick<AdminOrderPayload, 'tax' | 'exciseTax' | 'totalAmount' | 'orderDetailsModelList'>;

/** A rate may come as a percent (above 1) or as a fraction (0 to 1); a negative one is none. */
export function normalizeTaxRatePercent(value: unknown): number | undefined {
  const rate = asNum(value);
  if (rate === undefined || rate < 0) return undefined;
  // Exactly 1 is read as a fraction and gives 100. A percentage below one has to come as a
  // fraction: 0.5 means 50, and half a percent is 0.005.
  return rate > 1 ? rate : rate * 100;
}

export function calculateTax(amount: number, ratePercent: number): number {
  // The order of the factors decides on which side of a half cent some amounts fall.
  return round2(amount * 0.01 * ratePercent);
}

export function calculateExciseTaxAmountRaw(amount: number, ratePercent: number, extraAmount = 0): number {
  return calculateTax(amount + extraAmount, ratePercent);
}

function totalBeforeIncludedTaxes(order: OrderWithRates): number {
  // The two rates are added, not applied one on the other: 240 at 8 and 12 percent gives 240 / 1.2
  // = 200. A negative rate counts as 0.
  return (order.totalAmount ?? 0) / (1 + atLeastZero(order.tax) / 100 + atLeastZero(order.exciseTax) / 100);
}

/** No caller in the app. */
export function getTaxAmount(order: OrderWithRates, businessType?: string | null, taxIncluded = false): number {
  const rate = order.tax ?? 0;
  // Only the exact text "cannabis" gets past this line; for other types taxIncluded plays no part.
  if (businessType !== 'cannabis') return calculateTax(calculateCartTotalPrice(order.orderDetailsModelList), rate);
  const base = taxIncluded
    ? totalBeforeIncludedTaxes(order)
    : calculateCannabisCartTotalPrice(order.orderDetailsModelList);
  return calculateTax(base, rate);
}

function isCannabisLine({ productCannabisModel: product }: AdminOrderLine): boolean {
  return Boolean(product?.barcodeId || product?.productId);
}

function grossWithVariants(line: AdminOrderLine): number {
  // A missing or zero quantity counts as 1 here. Add-ons and discounts are left out, as this gross
  // serves only to find the cannabis share.
  const quantity = line.quantity || 1;
  return sum([line.basePrice ?? 0, ...variantPrices(line)].map((price) => price * quantity));
}

export function getExciseTaxAmount(order: OrderWithRates, taxIncluded = false): number {
  const rate = order.exciseTax ?? 0;
  if (rate <= 0) return 0;
  const lines = order.orderDetailsModelList ?? [];
  const cannabisLines = lines.filter(isCannabisLine);
  if (!taxIncluded) {
    // Net totals are used, so a line's discount lowers its excise and its modifiers raise it.
    return calculateExciseTaxAmountRaw(sum(cannabisLines.map((line) => calculateProductLineNetTotal(line))), rate);
  }
  const gross = sum(lines.map(grossWithVariants));
  // An order without any gross has a share of 0, which avoids dividing zero by zero.
  const cannabisShare = gross === 0 ? 0 : sum(cannabisLines.map(grossWithVariants)) / gross;
  return calculateExciseTaxAmountRaw(totalBeforeIncludedTaxes(order) * cannabisShare, rate);
}
