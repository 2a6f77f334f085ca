import { isRecord, textOf } from '@brivel/core/values';
import { notBelowZero, plainCents, roundPlainCurrency, sumOf } from '../money';
import { optionalNumber } from '../payload-values';
import { weeklyCouponReason } from './availability';
import { couponNumber, isCount, isTargetedCoupon, isUnitPricingType, type CouponFields } from './coupon';
import { couponEligibleLines, wholeUnitsOf, type CouponEligibleLine, type CouponLines } from './eligible-lines';
import { fixedWeightSavings, largestProductWeight, WEIGHT_TOLERANCE_GRAMS } from './weight-savings';

export interface CouponApply {
  couponId: number;
  /** The discount in dollars, 0 or more. */
  appliedValue: number;
}

export interface CouponApplyOptions {
  now?: number;
  /** A coupon that works on lines leaves this much for each of them, taken together: 0.01 in a cannabis store. */
  minimumLineAmount?: number;
}

/** A coupon together with what it is applied to. */
interface Offer {
  coupon: CouponFields;
  value: number;
  lines: readonly CouponEligibleLine[];
  /** The most that the coupon could take: the eligible lines' sum, or the subtotal. */
  base: number;
  minimumLineAmount: number;
}

const unitAmount = (line: CouponEligibleLine) => line.amount / line.quantity;

function roomAbove(minimumLineAmount: number, line: CouponEligibleLine): number {
  return Math.max(0, line.amount - minimumLineAmount);
}

/** The first `count` whole units, line by line, of the lines in their given order. */
function takeUnits(lines: readonly CouponEligibleLine[], count: number) {
  let left = count;
  return lines.map((line) => {
    const units = Math.min(left, Math.floor(line.quantity));
    left -= units;
    return { line, units };
  });
}

function weightDiscount({ coupon, value, lines, minimumLineAmount }: Offer): number | null {
  const qualifyingGrams = couponNumber(coupon.quantityGrams);
  const reached = qualifyingGrams > 0 && largestProductWeight(lines) + WEIGHT_TOLERANCE_GRAMS >= qualifyingGrams;
  const limit = coupon.maximumEligibleGrams == null ? Infinity : couponNumber(coupon.maximumEligibleGrams);
  const withinLimit = limit > 0 && sumOf(lines, (line) => line.grams) <= limit + WEIGHT_TOLERANCE_GRAMS;
  if (!reached || !withinLimit) return null;
  return sumOf(fixedWeightSavings(lines, qualifyingGrams, value, minimumLineAmount), (saving) => saving);
}

/** The cheapest half of the whole units get the percent off. */
function buyOneDiscount({ value: percent, lines, minimumLineAmount }: Offer): number | null {
  if (percent > 100) return null;
  const cheapestFirst = [...lines].sort((a, b) => unitAmount(a) - unitAmount(b));

  // Rounding the running total, not each line, makes the lines' shares add up to the rounded whole.
  let exactTotal = 0;
  return sumOf(takeUnits(cheapestFirst, Math.floor(wholeUnitsOf(lines) / 2)), ({ line, units }) => {
    const centsBefore = plainCents(exactTotal);
    exactTotal += (units * unitAmount(line) * percent) / 100;
    const share = (plainCents(exactTotal) - centsBefore) / 100;
    return minimumLineAmount > 0 ? Math.min(share, roomAbove(minimumLineAmount, line)) : share;
  });
}

/** Under a limit of units, those that save the most get the special price. */
function itemPriceDiscount({ coupon: { maxDiscountedItems }, value: price, lines }: Offer): number | null {
  if (maxDiscountedItems != null && !isCount(maxDiscountedItems)) return null;
  const savingPerUnit = (line: CouponEligibleLine) => Math.max(0, unitAmount(line) - price);
  const bestFirst = [...lines].sort((a, b) => savingPerUnit(b) - savingPerUnit(a));
  const taken = takeUnits(bestFirst, optionalNumber(maxDiscountedItems) ?? Infinity);
  return sumOf(taken, ({ line, units }) => units * savingPerUnit(line));
}

function rawDiscount(type: string, offer: Offer): number | null {
  switch (type) {
    case 'fixed_price_weight':
      return weightDiscount(offer);
    case 'buy_one_get_percent':
      return buyOneDiscount(offer);
    case 'fixed_price_item':
      return itemPriceDiscount(offer);
    case 'percentage':
    case 'percent':
      return (offer.base * offer.value) / 100;
    case 'fixed':
      return offer.value;
    default:
      return null;
  }
}

/** Read loosely, so that "10%" is 10. Only a special unit price may be 0: the item is free. */
function usableValue(coupon: CouponFields, type: string): number | null {
  const stored = coupon.couponValue ?? coupon.value ?? coupon.discountValue;
  const value = typeof stored === 'number' ? stored : Number.parseFloat(textOf(stored));
  return Number.isFinite(value) && (value > 0 || (value === 0 && type === 'fixed_price_item')) ? value : null;
}

/** `extractCouponApply` for a caller that has the eligible lines already. They are null when the cart isn't known. */
export function applyToEligibleLines(
  coupon: CouponFields,
  subtotal: number,
  eligible: readonly CouponEligibleLine[] | null,
  { now = Date.now(), ...options }: CouponApplyOptions,
): CouponApply | null {
  const couponId = optionalNumber(coupon.id ?? coupon.promoCodeId ?? coupon.couponId);
  const type = textOf(coupon.discountType).toLowerCase();
  const value = usableValue(coupon, type);
  if (couponId === undefined || value === null || weeklyCouponReason(coupon, now)) return null;

  const lineBased = isTargetedCoupon(coupon) || isUnitPricingType(type);
  if (lineBased && !eligible) return null;
  const base = lineBased ? sumOf(eligible, (line) => line.amount) : subtotal;
  const lines = (eligible ?? []).filter((line) => type !== 'fixed_price_weight' || line.grams > 0);
  const minimumLineAmount = notBelowZero(options.minimumLineAmount);

  const raw = rawDiscount(type, { coupon, value, lines, base, minimumLineAmount });
  if (raw === null || !Number.isFinite(base)) return null;
  const discount = roundPlainCurrency(raw);
  if (discount < 0) return null;

  // A coupon on the whole ticket knows no lines: its caller applies the ticket's own floor.
  const floored = lineBased && minimumLineAmount > 0;
  const room = floored ? roundPlainCurrency(sumOf(lines, (line) => roomAbove(minimumLineAmount, line))) : Infinity;
  const maximum = optionalNumber(coupon.maximumDiscountAmount) ?? Infinity;
  return { couponId, appliedValue: Math.max(0, Math.min(discount, room, base, maximum)) };
}

/**
 * What a coupon (or a reply that carries one under `data`) takes off, or null when it can't apply. Activity, dates,
 * uses and the minimum order are not judged here: ask `couponRequirement` first.
 */
export function extractCouponApply(
  reply: unknown,
  subtotal: number,
  lines?: CouponLines,
  options: CouponApplyOptions = {},
): CouponApply | null {
  const coupon = isRecord(reply) && 'data' in reply ? reply.data : reply;
  if (!isRecord(coupon)) return null;
  return applyToEligibleLines(coupon, subtotal, lines ? couponEligibleLines(coupon, lines) : null, options);
}
