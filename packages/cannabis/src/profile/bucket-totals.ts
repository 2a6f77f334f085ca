import type { CannabisComplianceProfile } from '@brivel/records';

/** What a purchase uses of each limit, in whole numbers, so that a cart exactly at a limit is never a hair over it. */
export interface CannabisBucketTotals {
  adultFlowerMass: number;
  adultConcentrateMass: number;
  adultEdibleThc: number;
  immaturePlants: number;
  medicalUnits: number;
}

/**
 * How many of the totals' whole numbers make one gram, one milligram of THC, one plant and one medical unit. A 32nd of an
 * ounce has fourteen decimals in grams: rounded to fewer, 64 of them would be over two ounces. Numbers this large are
 * exact up to 90 g, which is past every limit in grams.
 */
export const CANNABIS_BUCKET_SCALE = {
  gram: 100_000_000_000_000,
  thcMg: 1_000,
  plant: 1_000_000,
  medicalUnit: 1_000_000,
} as const;

/** One medical unit is a gram of flower, or this much THC in any other product. */
const THC_MG_PER_MEDICAL_UNIT = 200;

export function emptyBucketTotals(): CannabisBucketTotals {
  return { adultFlowerMass: 0, adultConcentrateMass: 0, adultEdibleThc: 0, immaturePlants: 0, medicalUnits: 0 };
}

/** Adds a line to the totals, in place. The unit is rounded first, so three lines of one count as one line of three. */
export function addProfile(totals: CannabisBucketTotals, profile: CannabisComplianceProfile, quantity: number): void {
  const { gram, thcMg, plant, medicalUnit } = CANNABIS_BUCKET_SCALE;
  const ofLine = (perUnit: number, scale: number) => Math.round(Math.round(perUnit * scale) * quantity);

  totals.adultFlowerMass += ofLine(profile.adultFlowerGrams, gram);
  totals.adultConcentrateMass += ofLine(profile.adultConcentrateGrams, gram);
  totals.adultEdibleThc += ofLine(profile.adultEdibleThcMg, thcMg);
  totals.immaturePlants += ofLine(profile.immaturePlantCount, plant);
  totals.medicalUnits += ofLine(profile.medicalFlowerGrams, medicalUnit);
  totals.medicalUnits += ofLine(profile.medicalDerivedThcMg / THC_MG_PER_MEDICAL_UNIT, medicalUnit);
}
