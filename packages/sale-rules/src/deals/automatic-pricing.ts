import { computeCartLineUnitPrice, type PricedCartLine } from '../cart';
import { sumOfPrices, withoutNoise } from '../money';

/** A line of a cart or of a saved order, as far as an automatic deal reads and writes it. */
export interface DealLine {
  id?: string | number;
  lineId?: string;
  productId?: number | null;
  lineType?: string;
  /** A cart line counts its units in `quantity`, an order line in `qty`. */
  quantity?: number;
  qty?: number;
  unitPrice: number;
  basePrice?: number;
  originalUnitPrice?: number;
  marketingOfferCode?: string;
  lineDiscount?: object | null;
  discountedUnitPrice?: number | null;
  discountedLineTotal?: number | null;
  variantSelections?: readonly { variantId?: number; price?: number }[];
  addonSelections?: readonly { price?: number }[];
  originalOrderDetailId?: number;
  bundleId?: number;
  bundleGroupId?: string;
  bundleSlotId?: number;
  bundleOptionId?: number;
  bundleQuotedTotal?: number;
  allocatedUnitPrice?: number;
  automaticRoundingAdjustment?: number;
}

const AUTOMATIC_GROUP_PREFIX = 'auto-';

export function automaticGroupId(dealId: number): string {
  return `${AUTOMATIC_GROUP_PREFIX}${dealId}`;
}

/** Whether an automatic deal has set the line's price. */
export function isAutomaticallyPriced(line: { bundleGroupId?: string | null }): boolean {
  return line.bundleGroupId?.startsWith(AUTOMATIC_GROUP_PREFIX) ?? false;
}

export function hasBundleMarks(line: DealLine): boolean {
  return (
    line.bundleGroupId != null ||
    line.bundleSlotId != null ||
    line.bundleOptionId != null ||
    line.bundleQuotedTotal != null ||
    line.allocatedUnitPrice != null ||
    line.lineType?.toLowerCase() === 'bundle_child'
  );
}

/** What the line's variants and add-ons add to one unit. */
function extrasOf(line: DealLine, basePrice: number): number {
  if (line.allocatedUnitPrice == null || line.automaticRoundingAdjustment != null) {
    return Math.max(0, withoutNoise(line.unitPrice - basePrice - (line.automaticRoundingAdjustment ?? 0)));
  }
  // A line from a saved order has its allocated price, but no longer says how much of that was rounding.
  return sumOfPrices(line.variantSelections) + sumOfPrices(line.addonSelections);
}

/** A copy of the line at the price that it had before any automatic deal. */
export function restoreAutomaticVolumePrice<Line extends DealLine>(line: Line): Line {
  const basePrice = line.basePrice ?? line.unitPrice;
  const ownPrice = line.originalUnitPrice ?? basePrice;
  const restored = { ...line };
  restored.unitPrice = ownPrice + extrasOf(line, basePrice);
  restored.basePrice = ownPrice;
  delete restored.originalUnitPrice;
  delete restored.bundleId;
  delete restored.bundleGroupId;
  delete restored.bundleSlotId;
  delete restored.bundleOptionId;
  delete restored.bundleQuotedTotal;
  delete restored.allocatedUnitPrice;
  delete restored.automaticRoundingAdjustment;
  return restored;
}

/** The price that a discount is taken from: a discounted line leaves its automatic deal. */
export function unitPriceOutsideDeals(line: PricedCartLine): number {
  return computeCartLineUnitPrice(isAutomaticallyPriced(line) ? restoreAutomaticVolumePrice(line) : line);
}

function atOwnPrice<Line extends DealLine>(line: Line): Line {
  if (isAutomaticallyPriced(line)) return restoreAutomaticVolumePrice(line);
  if (line.bundleId == null || hasBundleMarks(line)) return line;

  // A bundle id without anything else of a bundle is a leftover, and would keep the line out of every deal.
  const plain = { ...line };
  delete plain.bundleId;
  return plain;
}

/** Lifts all automatic pricing. Gives back the very list when there was none. */
export function restoreAutomaticVolumePrices<Line extends DealLine>(lines: Line[]): Line[] {
  const restored = lines.map(atOwnPrice);
  return restored.every((line, index) => line === lines[index]) ? lines : restored;
}
