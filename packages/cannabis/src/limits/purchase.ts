/*
 * Decides whether a cart may be sold in one transaction and gathers all that the result reports.
 * The lines are tallied first, into fixed-point totals and per-line violations; the plant limit
 * and then the rules of the sale's mode are applied to those totals. Comparisons stay in fixed
 * point, and amounts are converted for display only as the result is built. A medical sale is also
 * tested for whether the same cart could go through as adult use. Two smaller functions reduce the
 * violations to a single one.
 */
import { ADULT_USE_MINIMUM_AGE } from '../guest/id-check';
import { CANNABIS_BUCKET_SCALE, type CannabisBucketTotals } from '../profile/bucket-totals';
import type {
  CannabisAdultFallback,
  CannabisLimitWarning,
  CannabisPurchaseContext,
  CannabisPurchaseEvaluation,
  CannabisPurchaseLine,
  CannabisPurchaseViolation,
} from './evaluation';
import { marketAllows, tallyLines, type LineTally } from './line-tally';
import { judgePatient, uncheckedPatient, type MedicalJudgement } from './medical-allotment';
import {
  ADULT_USE_LIMITS,
  adultLimitViolations,
  cannabisLimitWarning,
  displayRemaining,
  displayTotals,
  effectivePlantLimit,
  FIXED_STATE_LIMITS,
  NEW_MEXICO_CANNABIS_LIMITS,
} from './state-limits';

/** Whether these lines may be sold in one transaction under New Mexico's rules. Bad input becomes a violation. */
export function validateCannabisPurchase(
  lines: readonly CannabisPurchaseLine[],
  context: CannabisPurchaseContext,
): CannabisPurchaseEvaluation {
  const { mode, customerAgeYears } = context;
  const tally = tallyLines(lines, mode);
  const { totals } = tally;

  let medical: MedicalJudgement | null = null;
  if (mode === 'MEDICAL') {
    // Only a cart with a regulated line needs a patient. Without one, merchandise in medical mode
    // would be refused for a missing age or card.
    medical = tally.hasRegulatedLine ? judgePatient(context, totals.medicalUnits) : uncheckedPatient(context);
  }

  const plantLimit = effectivePlantLimit(context.patient?.narrowerPlantEntitlement);
  // The total of medical units is measured against the patient's balance where it is known,
  // otherwise against the full allotment. A balance of 0 is kept, because `??` replaces only null
  // and undefined.
  const fixedLimits: CannabisBucketTotals = {
    ...FIXED_STATE_LIMITS,
    immaturePlants: plantLimit * CANNABIS_BUCKET_SCALE.plant,
    medicalUnits: medical?.fixedBefore ?? FIXED_STATE_LIMITS.medicalUnits,
  };

  // The list is copied so that the tally's own stays unchanged. The order is line problems,
  // plants, then age and limits; the short form below reports the first entry, so the order
  // decides what it shows.
  const violations = [...tally.violations];
  // The plant limit holds in both modes, so it is checked here and is not part of the adult-use
  // limits.
  if (totals.immaturePlants > fixedLimits.immaturePlants) {
    violations.push({
      code: 'IMMATURE_PLANT_LIMIT_EXCEEDED',
      message: `Cart exceeds the ${plantLimit}-immature-plant transaction limit.`,
    });
  }
  violations.push(...(medical ? medical.violations : adultUseViolations(tally, customerAgeYears)));

  return {
    allowed: violations.length === 0,
    mode,
    totals: displayTotals(totals),
    limits: { ...NEW_MEXICO_CANNABIS_LIMITS, immaturePlantCount: plantLimit },
    remaining: displayRemaining(totals, fixedLimits),
    medicalBalance: medical?.balance ?? null,
    warnings: buildWarnings(totals, fixedLimits, medical),
    violations,
    fallback: medical && evaluateAdultFallback(tally, customerAgeYears),
  };
}

function isAdult(age: number | null): boolean {
  // A NaN age compares false and so counts as not adult, like null.
  return age !== null && age >= ADULT_USE_MINIMUM_AGE;
}

function adultUseViolations(tally: LineTally, age: number | null): CannabisPurchaseViolation[] {
  if (!tally.hasRegulatedLine) return [];
  const overLimits = adultLimitViolations(tally.totals);
  // A customer who is too young still gets the limit violations, after the age one.
  if (isAdult(age)) return overLimits;
  return [
    { code: 'AGE_RESTRICTED', message: 'Adult-use cannabis requires a customer age of 21 or older.' },
    ...overLimits,
  ];
}

function buildWarnings(
  totals: CannabisBucketTotals,
  limits: CannabisBucketTotals,
  medical: MedicalJudgement | null,
): CannabisLimitWarning[] {
  // An unknown balance is passed as 0, and a limit of 0 gives no warning. So no share is shown of
  // a balance nobody knows.
  const ofMode = medical
    ? [cannabisLimitWarning('medicalUnits', totals.medicalUnits, medical.fixedBefore ?? 0)]
    : ADULT_USE_LIMITS.map(({ bucket, total }) => cannabisLimitWarning(bucket, totals[total], limits[total]));
  const ofPlants = cannabisLimitWarning('immaturePlantCount', totals.immaturePlants, limits.immaturePlants);
  return [...ofMode, ofPlants].filter((warning) => warning !== null);
}

/**
 * Returns the first obstacle found, in the order age, metadata, limits, then market and price.
 */
function evaluateAdultFallback(tally: LineTally, age: number | null): CannabisAdultFallback {
  const { totals, counted } = tally;
  if (!isAdult(age)) return { eligible: false, reason: 'Customer must be 21 or older.' };
  // A line that wasn't counted is not in the totals, so the limit check below could not speak for
  // the whole cart.
  if (counted.length !== tally.cannabisLineCount) {
    return { eligible: false, reason: 'Every cannabis line requires complete compliance metadata.' };
  }
  // This compares with the state's plant limit, not the patient's narrower entitlement, which
  // binds only the medical sale. Three plants with an entitlement of 2 fail as medical and pass
  // here.
  if (adultLimitViolations(totals).length > 0 || totals.immaturePlants > FIXED_STATE_LIMITS.immaturePlants) {
    return { eligible: false, reason: 'The whole cart exceeds an adult-use transaction limit.' };
  }

  // Only a missing price rules a line out; a price of 0 is a price.
  const medicalOnly = counted
    .filter(
      ({ line, profile }) => !marketAllows(profile.inventoryMarket, 'ADULT_USE') || line.adultUseUnitPrice == null,
    )
    .map(({ line }) => line.name);
  if (medicalOnly.length > 0) {
    return { eligible: false, reason: `${medicalOnly.join(', ')} cannot be sold as adult use.` };
  }
  return { eligible: true };
}

export type CannabisLimitCategory = 'flower' | 'concentrate' | 'plants' | 'edibles';

export type CannabisCartLimitResult =
  | { allowed: true }
  | { allowed: false; message: string; category: CannabisLimitCategory; canOverride: false };

/**
 * Goes by words within the code, so a renamed code can change its category. Anything without
 * FLOWER, CONCENTRATE or PLANT ends as 'edibles', including codes about age or the card.
 */
function limitCategory(code: string): CannabisLimitCategory {
  if (code.includes('FLOWER')) return 'flower';
  if (code.includes('CONCENTRATE')) return 'concentrate';
  return code.includes('PLANT') ? 'plants' : 'edibles';
}

/** The short form for a cart whose customer isn't known. No caller in the app. */
export function validateCannabisCartLimits(
  lines: readonly CannabisPurchaseLine[],
  medical = false,
): CannabisCartLimitResult {
  // Adult use assumes the minimum age, so age alone refuses nothing. The medical form has neither
  // age nor patient, so any regulated line is refused, while plain merchandise still passes.
  const context: CannabisPurchaseContext = medical
    ? { mode: 'MEDICAL', customerAgeYears: null }
    : { mode: 'ADULT_USE', customerAgeYears: ADULT_USE_MINIMUM_AGE };
  const [first] = validateCannabisPurchase(lines, context).violations;
  if (!first) return { allowed: true };
  return { allowed: false, message: first.message, category: limitCategory(first.code), canOverride: false };
}

/** The violation that refuses a change of the cart. Missing metadata and too many edibles stop only the checkout. */
export function cannabisCartChangeBlockingViolation(
  evaluation: Pick<CannabisPurchaseEvaluation, 'violations'>,
): CannabisPurchaseViolation | null {
  const blocking = evaluation.violations.find(
    ({ code }) => code !== 'MISSING_COMPLIANCE_METADATA' && code !== 'ADULT_EDIBLE_LIMIT_EXCEEDED',
  );
  return blocking ?? null;
}
