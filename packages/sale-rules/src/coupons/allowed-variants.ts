import { asList, asRecord, isRecord, type UnknownRecord } from '@brivel/core/values';
import { couponNumber, isCount, type CouponFields } from './coupon';

export type VariantChoice = [groupId: number, variantId: number];

export function variantChoiceOf(selection: UnknownRecord): VariantChoice {
  return [
    couponNumber(selection.groupId ?? selection.variantGroupId),
    couponNumber(selection.variantId ?? selection.childVariantId),
  ];
}

/** By variant id, the group in which the coupon allows that variant. */
export function allowedVariantGroups(coupon: CouponFields): Map<number, number> {
  const entries = Object.entries(asRecord(coupon.allowedVariants));
  return new Map(entries.map(([variantId, groupId]) => [Number(variantId), couponNumber(groupId)]));
}

/** The test of a line's choices: in every group that the coupon names, exactly one, and an allowed one. */
export function variantTestOf(coupon: CouponFields): (choices: readonly VariantChoice[]) => boolean {
  if (coupon.allowedVariants == null) return () => true;
  const groupOf = allowedVariantGroups(coupon);
  // A limit that can't be read must not turn into no limit.
  if (!isRecord(coupon.allowedVariants) || ![...groupOf].flat().every(isCount)) return () => false;

  const groupIds = [...new Set(groupOf.values())];
  return (choices) =>
    groupIds.every((groupId) => {
      const [chosen, second] = choices.filter(([chosenIn]) => chosenIn === groupId);
      return chosen !== undefined && second === undefined && groupOf.get(chosen[1]) === groupId;
    });
}

/** No caller in the app. */
export function couponVariantsEligible(coupon: CouponFields, selections?: readonly unknown[] | null): boolean {
  return variantTestOf(coupon)(asList(selections).map(asRecord).map(variantChoiceOf));
}
