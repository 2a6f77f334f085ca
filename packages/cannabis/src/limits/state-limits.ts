/*
 * Holds the transaction limits in two forms, display amounts and fixed-point whole numbers, with
 * the functions that compare against them. Totals and limits must both be in fixed point when they
 * meet in a comparison or a subtraction. The display functions divide by the same scale
 * afterwards, so their results are for reporting and not for further checks.
 */
import { CANNABIS_BUCKET_SCALE, type CannabisBucketTotals } from '../profile/bucket-totals';
import type { CannabisBucketAmounts, CannabisLimitWarning, CannabisPurchaseViolation } from './evaluation';

const { gram, thcMg, plant, medicalUnit } = CANNABIS_BUCKET_SCALE;

/** The limits of one transaction; `medicalUnits` is a patient's statewide allotment. */
export const NEW_MEXICO_CANNABIS_LIMITS: Readonly<CannabisBucketAmounts> = Object.freeze({
  adultFlowerGrams: 56.69904625,
  adultConcentrateGrams: 16,
  adultEdibleThcMg: 800,
  immaturePlantCount: 6,
  medicalUnits: 425,
});

/** The same limits in the whole numbers that every comparison uses. */
export const FIXED_STATE_LIMITS: Readonly<CannabisBucketTotals> = {
  adultFlowerMass: Math.round(NEW_MEXICO_CANNABIS_LIMITS.adultFlowerGrams * gram),
  adultConcentrateMass: NEW_MEXICO_CANNABIS_LIMITS.adultConcentrateGrams * gram,
  adultEdibleThc: NEW_MEXICO_CANNABIS_LIMITS.adultEdibleThcMg * thcMg,
  immaturePlants: NEW_MEXICO_CANNABIS_LIMITS.immaturePlantCount * plant,
  medicalUnits: NEW_MEXICO_CANNABIS_LIMITS.medicalUnits * medicalUnit,
};

/**
 * Each row ties a fixed-point total to its display bucket, code and message. The row order is the
 * order in which violations and warnings appear. `as const` keeps the keys as literal types, which
 * lets `total` index the totals. Plants and medical units are left out because their limits can
 * depend on the patient.
 */
export const ADULT_USE_LIMITS = [
  {
    total: 'adultFlowerMass',
    bucket: 'adultFlowerGrams',
    code: 'ADULT_FLOWER_LIMIT_EXCEEDED',
    message: 'Cart exceeds the 2-ounce (56.69904625 g) adult-use flower limit.',
  },
  {
    total: 'adultConcentrateMass',
    bucket: 'adultConcentrateGrams',
    code: 'ADULT_CONCENTRATE_LIMIT_EXCEEDED',
    message: 'Cart exceeds the 16 g adult-use extract/concentrate limit.',
  },
  {
    total: 'adultEdibleThc',
    bucket: 'adultEdibleThcMg',
    code: 'ADULT_EDIBLE_LIMIT_EXCEEDED',
    message:
      'Cart exceeds the 800 mg THC adult-use edible limit. Reduce the edible quantity. To purchase above this adult-use limit, the customer must be a verified medical cannabis patient and the sale must use medical mode. Medical eligibility and available allotment still apply.',
  },
] as const;

/**
 * The Record type makes a new bucket without a label a compile error.
 */
const BUCKET_LABELS: Record<keyof CannabisBucketAmounts, string> = {
  adultFlowerGrams: 'flower',
  adultConcentrateGrams: 'concentrate',
  adultEdibleThcMg: 'edible THC',
  immaturePlantCount: 'immature plants',
  medicalUnits: 'medical allotment',
};

const WARNING_SHARE = 0.8;

/**
 * A total equal to its limit passes: 16 g of concentrate is allowed. Only the code and message are
 * copied out, so the table's keys don't end up in the violation.
 */
export function adultLimitViolations(totals: CannabisBucketTotals): CannabisPurchaseViolation[] {
  const exceeded = ADULT_USE_LIMITS.filter(({ total }) => totals[total] > FIXED_STATE_LIMITS[total]);
  return exceeded.map(({ code, message }) => ({ code, message }));
}

/**
 * An entitlement can only narrow the state's limit: 2.7 becomes 2, 9 becomes 6 and -1 becomes 0.
 * Null, undefined, NaN and infinity mean that none is known, and the state's 6 applies.
 */
export function effectivePlantLimit(entitlement: number | null | undefined): number {
  const stateLimit = NEW_MEXICO_CANNABIS_LIMITS.immaturePlantCount;
  if (entitlement == null || !Number.isFinite(entitlement)) return stateLimit;
  return Math.min(stateLimit, Math.max(0, Math.floor(entitlement)));
}

/** The warning for a total near its limit. Over the limit there is none: that is a violation. */
export function cannabisLimitWarning(
  bucket: keyof CannabisBucketAmounts,
  total: number,
  limit: number,
): CannabisLimitWarning | null {
  // A limit of 0 makes this Infinity or NaN, which is why the next line also demands a positive
  // limit.
  const share = total / limit;
  // The unrounded share is compared. For flower, 45.3 g is about 0.799 and gives no warning, 45.36
  // g is just above 0.8 and does. `percentUsed` keeps one decimal, the message none.
  if (!(limit > 0 && share >= WARNING_SHARE && total <= limit)) return null;
  return {
    bucket,
    percentUsed: Math.round(share * 1000) / 10,
    message: `${BUCKET_LABELS[bucket]} is at ${Math.round(share * 100)}% of its limit.`,
  };
}

/**
 * Each field has to be divided by the factor it was scaled with; the two masses share `gram`.
 */
export function displayTotals(fixed: CannabisBucketTotals): CannabisBucketAmounts {
  return {
    adultFlowerGrams: fixed.adultFlowerMass / gram,
    adultConcentrateGrams: fixed.adultConcentrateMass / gram,
    adultEdibleThcMg: fixed.adultEdibleThc / thcMg,
    immaturePlantCount: fixed.immaturePlants / plant,
    medicalUnits: fixed.medicalUnits / medicalUnit,
  };
}

export function displayRemaining(totals: CannabisBucketTotals, limits: CannabisBucketTotals): CannabisBucketAmounts {
  // Subtracting whole numbers before the division keeps the result clean: 56.69904625 g less 9 g
  // shows as 47.69904625. A bucket that is over its limit shows 0 left.
  const left = (bucket: keyof CannabisBucketTotals) => Math.max(0, limits[bucket] - totals[bucket]);
  return displayTotals({
    adultFlowerMass: left('adultFlowerMass'),
    adultConcentrateMass: left('adultConcentrateMass'),
    adultEdibleThc: left('adultEdibleThc'),
    immaturePlants: left('immaturePlants'),
    medicalUnits: left('medicalUnits'),
  });
}
