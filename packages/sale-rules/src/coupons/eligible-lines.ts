import { asList, asRecord, isRecord, textOf, type UnknownRecord } from '@brivel/core/values';
import { sumOf } from '../money';
import { optionalNumber } from '../payload-values';
import { variantChoiceOf, variantTestOf, type VariantChoice } from './allowed-variants';
import { couponNumber, isTargetedCoupon, type CouponFields } from './coupon';
import { couponLineAmount, isListOfRecords } from './line-amount';
import { cannabisCouponWeight, orderedQuantityPerUnit } from './sale-weight';

/** The register's cart, order lines or the lines of a saved order. Absent where the caller knows only the subtotal. */
export type CouponLines = readonly unknown[] | null | undefined;

/** A line as a coupon sees it. */
export interface CouponEligibleLine {
  /** Sorted by group, then by variant. */
  variantFingerprint: VariantChoice[];
  /** NaN when the line has none. */
  productId: number;
  categoryId: number | null;
  quantity: number;
  /** Of the whole line, after its own discount. */
  amount: number;
  /** Of the whole line; 0 unless it is sold by weight. */
  grams: number;
  /** Takes no coupon: an e-mail offer, a loyalty reward, or a bundle whose components count in its place. */
  excluded: boolean;
  /** In lower case. */
  lineType: string;
}

const productIdOf = (line: UnknownRecord) => couponNumber(line.productId ?? asRecord(line.productModel).id);

const categoryIdOf = (line: UnknownRecord) => optionalNumber(line.categoryId ?? asRecord(line.productModel).categoryId);

function idsIn(list: unknown): Set<number | undefined> {
  return new Set(asList(list).map(couponNumber).filter(Number.isFinite));
}

function targetTestOf(coupon: CouponFields): (line: UnknownRecord) => boolean {
  if (!isTargetedCoupon(coupon)) return () => true;
  const productIds = idsIn(coupon.productIds);
  const categoryIds = idsIn(coupon.categoryIds);
  return (line) => productIds.has(productIdOf(line)) || categoryIds.has(categoryIdOf(line));
}

function gramsPerUnit(line: UnknownRecord): number {
  const model = line.productCannabisModel ?? line.productCannabis;
  // Resolving an empty model for every line of a restaurant's ticket would be most of the work here.
  if (model == null && line.cannabisQuantityPerUnit == null) return 0;
  // A cart's line weighs what it will as an order's line, or the coupon would hold for only one of the two.
  return cannabisCouponWeight(model, line.cannabisQuantityPerUnit ?? orderedQuantityPerUnit(model));
}

/** Null for a line that is malformed. */
function readLine(line: UnknownRecord): CouponEligibleLine | null {
  const selections = line.variantSelections ?? line.variants ?? line.orderDetailsVariantModels ?? [];
  const quantity = couponNumber(line.qty ?? line.quantity ?? 1);
  if (!isListOfRecords(selections) || !(quantity > 0)) return null;
  const amount = couponLineAmount(line, quantity);
  if (!Number.isFinite(amount) || amount < 0) return null;

  const lineType = textOf(line.lineType).toLowerCase();
  const redeemed = Boolean(line.marketingOfferCode) || couponNumber(line.loyaltyPointsSpent) > 0;
  return {
    variantFingerprint: selections.map(variantChoiceOf).sort((a, b) => a[0] - b[0] || a[1] - b[1]),
    productId: productIdOf(line),
    categoryId: categoryIdOf(line) ?? null,
    quantity,
    amount,
    grams: gramsPerUnit(line) * quantity,
    excluded: redeemed || lineType === 'bundle_parent',
    lineType,
  };
}

export function couponEligibleLines(
  coupon: CouponFields,
  lines: CouponLines,
  includeExcluded = false,
): CouponEligibleLine[] {
  const isTarget = targetTestOf(coupon);
  const allowsVariants = variantTestOf(coupon);
  const eligible: CouponEligibleLine[] = [];
  for (const given of asList(lines)) {
    const line = isRecord(given) && isTarget(given) ? readLine(given) : null;
    if (line && (includeExcluded || !line.excluded) && allowsVariants(line.variantFingerprint)) eligible.push(line);
  }
  return eligible;
}

/** Offers by the unit count whole units only: 2.5 units of a weighed line are 2. */
export function wholeUnitsOf(lines: readonly CouponEligibleLine[]): number {
  return sumOf(lines, (line) => Math.floor(line.quantity));
}

/**
 * Whether an applied discount depends on the cart or on the day, so that a change of the cart voids it. Else 10 % off 65.00
 * would make what is left of the cart, 5.00, free. Only so many dollars off any order hold for every cart.
 */
export function couponNeedsCartRevalidation(coupon: CouponFields): boolean {
  const holdsForAnyCart = coupon.discountType === 'fixed' && !(couponNumber(coupon.minimumAmount) > 0);
  return !holdsForAnyCart || asList(coupon.activeWeekdays).length > 0 || isTargetedCoupon(coupon);
}

/** A text that changes with every fact of any line that could matter to a coupon, but not with the lines' order. */
export function couponCartFingerprint(lines: CouponLines): string {
  const entries = couponEligibleLines({}, lines, true).map((line) =>
    JSON.stringify([
      line.productId,
      line.categoryId,
      line.quantity,
      line.amount,
      line.grams,
      line.excluded,
      line.lineType,
      line.variantFingerprint,
    ]),
  );
  // Sorted by code unit: the text is kept with the ticket, and must not change with the device's language.
  return `[${entries.sort().join(',')}]`;
}
