import { asRecord, textOf } from '@brivel/core/values';

export type CannabisPotencyCorrection = {
  /** Absent when the regulator's own value is to be used. */
  thcMgPerPackageOverride?: number;
  useRldValue: boolean;
  reason: string;
  requestKey: string;
};

export type CannabisReportingHold = { enabled: boolean; reason: string; requestKey: string };

/** Flower, pre-rolls and plants are counted by weight or by the piece, so they have no potency to correct. */
const COUNTED_BY_POTENCY =
  /orally consumed|edible|gumm|topical|concentrate|extract|vape|cartridge|tincture|beverage|drink|capsule|infused|rosin|resin|wax|shatter/i;

const THC_TEXT = /^\d+(\.\d{1,6})?$/;
const THC_MG_CEILING = 10_000_000_000;
const MAX_REASON_LENGTH = 160;
const MIN_HOLD_REASON_LENGTH = 10;
const MAX_REQUEST_KEY_LENGTH = 128;

/** A held batch is recorded in the store's own books instead of being sent to the regulator. */
export function hasRldReportingHold(record: unknown): boolean {
  const facts = asRecord(record);
  return facts.rldReportingHeld === true && Number(facts.rldInventoryId) > 0;
}

/** No caller in the app. */
export function supportsCannabisPotencyCorrection(record: unknown): boolean {
  const facts = asRecord(record);
  return Number(facts.rldInventoryId) > 0 && COUNTED_BY_POTENCY.test(textOf(facts.rldProductType ?? facts.type));
}

function auditFields(typedReason: string, minReasonLength: number, requestKey: string) {
  const reason = typedReason.trim();
  const reasonFits = reason.length >= minReasonLength && reason.length <= MAX_REASON_LENGTH;
  const keyFits = requestKey.trim() !== '' && requestKey.length <= MAX_REQUEST_KEY_LENGTH;
  return reasonFits && keyFits ? { reason, requestKey } : null;
}

/**
 * The request that corrects a batch's milligrams of THC per package, or null while the entry is not valid.
 * No caller in the app.
 */
export function buildCannabisPotencyCorrection(
  thcText: string,
  reason: string,
  requestKey: string,
  useRldValue = false,
): CannabisPotencyCorrection | null {
  const audit = auditFields(reason, 1, requestKey);
  if (!audit) return null;
  if (useRldValue) return { useRldValue, ...audit };

  const thcMg = Number(thcText);
  if (!THC_TEXT.test(thcText.trim()) || thcMg >= THC_MG_CEILING) return null;
  return { thcMgPerPackageOverride: thcMg, useRldValue, ...audit };
}

/** No caller in the app. */
export function buildCannabisReportingHold(
  enabled: boolean,
  reason: string,
  requestKey: string,
): CannabisReportingHold | null {
  const audit = auditFields(reason, MIN_HOLD_REASON_LENGTH, requestKey);
  return audit && { enabled, ...audit };
}
