import { asList } from '@brivel/core/values';
import { optionalNumber } from '../payload-values';

type Numeric = number | string | null;

/** A promo code as the service keeps it. Amounts are dollars, and numbers may arrive as text. */
export type CouponDefinition = {
  /** The id is the first of these three that is present. */
  id?: Numeric;
  promoCodeId?: Numeric;
  couponId?: Numeric;
  couponCode?: string | null;
  name?: string | null;
  /** "percentage" (or "percent"), "fixed", "fixed_price_item", "buy_one_get_percent" or "fixed_price_weight". */
  discountType?: string | null;
  /** By type: the percent, the dollars off, the special unit price, or the price of one qualifying weight. */
  couponValue?: Numeric;
  /** Other names of `couponValue`, which count for the discount but not for labels. */
  value?: Numeric;
  discountValue?: Numeric;

  /** With an entry in either list, only lines of these products or categories count. */
  productIds?: readonly (number | string)[] | null;
  categoryIds?: readonly (number | string)[] | null;
  /** The variants that qualify a line: by variant id, the id of its group. */
  allowedVariants?: Readonly<Record<string, number | string>> | null;
  minimumAmount?: Numeric;
  maximumDiscountAmount?: Numeric;
  /** The most units of one order that get the special unit price. */
  maxDiscountedItems?: Numeric;
  /** The weight that sells for `couponValue`. */
  quantityGrams?: Numeric;
  /** An order with more eligible grams than this gets no discount at all. */
  maximumEligibleGrams?: Numeric;

  /** 1 is Monday, 7 is Sunday, in `scheduleTimezone`. None means every day. */
  activeWeekdays?: readonly number[] | null;
  scheduleTimezone?: string | null;
  /** A weekly offer that needs no code. */
  autoApply?: boolean | null;
  active?: boolean | null;
  /** Milliseconds since the epoch, or an ISO 8601 text. */
  startDate?: Numeric;
  expirationDate?: Numeric;
  maximumUsages?: Numeric;
  couponUsedCount?: Numeric;
  perUserUsages?: Numeric;
};

/** What the rules take: a `CouponDefinition`, or a record straight from the service. They check each field they read. */
export type CouponFields = { readonly [Field in keyof CouponDefinition]?: unknown };

/** The field as a number. NaN when it is absent or unreadable, so that no comparison with it holds. */
export function couponNumber(field: unknown): number {
  return optionalNumber(field) ?? NaN;
}

/** A whole number of 1 or more. */
export function isCount(field: unknown): boolean {
  const number = couponNumber(field);
  return Number.isInteger(number) && number >= 1;
}

export function isTargetedCoupon(coupon: CouponFields): boolean {
  return asList(coupon.productIds).length > 0 || asList(coupon.categoryIds).length > 0;
}

/** The types that price units or grams instead of taking something off a sum. */
export function isUnitPricingType(discountType: unknown): boolean {
  return (
    discountType === 'fixed_price_item' ||
    discountType === 'buy_one_get_percent' ||
    discountType === 'fixed_price_weight'
  );
}
