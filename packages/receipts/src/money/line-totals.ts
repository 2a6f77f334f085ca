import { clamp, isFiniteNumber } from '@brivel/core/values';
import { roundLineCurrency } from '@brivel/sale-rules/money';
import type { AdminOrderLine } from '../order/admin-order';
import { atLeastZero, round2, sum } from './cents';

export interface LinePricing {
  /** True unless given. */
  readonly includeModifiers?: boolean;
}

export function variantPrices(line: AdminOrderLine): number[] {
  return (line.orderDetailsVariantModels ?? []).map((variant) => variant.variantPrice ?? 0);
}

export function addonPrices(line: AdminOrderLine): number[] {
  return (line.orderDetailsAddOnModelList ?? []).map((addon) => addon.addonPrice ?? 0);
}

export function calculateProductUnitWithModifiers(line: AdminOrderLine): number {
  return (line.basePrice ?? 0) + sum(variantPrices(line)) + sum(addonPrices(line));
}

/** Rounded as the register rounds it, which lifts a half cent: 3.5 g at 9.95 cost 34.83. */
export function priceOfQuantity(unitPrice: number, line: AdminOrderLine): number {
  return roundLineCurrency(unitPrice * (line.quantity ?? 0));
}

export function calculateProductLineGrossTotal(
  line: AdminOrderLine,
  { includeModifiers = true }: LinePricing = {},
): number {
  const unitPrice = includeModifiers ? calculateProductUnitWithModifiers(line) : (line.basePrice ?? 0);
  return priceOfQuantity(unitPrice, line);
}

/** From 0 to the gross. An amount off the line outranks a discounted unit price. */
export function calculateLineDiscountAmountForGross(line: AdminOrderLine, grossAmount: number): number {
  const gross = round2(atLeastZero(grossAmount));
  const { discountAmount } = line;
  if (isFiniteNumber(discountAmount) && discountAmount > 0) return round2(Math.min(discountAmount, gross));

  const unitPrice = line.priceAfterCoupon ?? line.discountedPrice;
  if (!isFiniteNumber(unitPrice) || unitPrice < 0) return 0;
  return round2(clamp(gross - priceOfQuantity(unitPrice, line), 0, gross));
}

/** What this check of a split order bears of the line; 0 is a share too. */
export function splitAllocatedLineSubtotal({ splitAllocatedSubtotal: share }: AdminOrderLine): number | null {
  return isFiniteNumber(share) && share >= 0 ? round2(share) : null;
}

export function calculateProductLineNetTotal(line: AdminOrderLine, pricing: LinePricing = {}): number {
  const share = splitAllocatedLineSubtotal(line);
  if (share !== null) return share;
  const gross = calculateProductLineGrossTotal(line, pricing);
  return round2(atLeastZero(gross - calculateLineDiscountAmountForGross(line, gross)));
}

export function calculateCartTotalPrice(lines: readonly AdminOrderLine[] = []): number {
  return round2(sum(lines.map((line) => calculateProductLineNetTotal(line))));
}

export function calculateCannabisCartTotalPrice(lines: readonly AdminOrderLine[] = []): number {
  return round2(sum(lines.map((line) => calculateProductLineNetTotal(line, { includeModifiers: false }))));
}

/** A bundle shows as its children; its parent line still counts in the totals. */
export function orderDetailsForFulfillmentDisplay(lines?: readonly AdminOrderLine[] | null): AdminOrderLine[] {
  return (lines ?? []).filter((line) => line.lineType !== 'BUNDLE_PARENT');
}
