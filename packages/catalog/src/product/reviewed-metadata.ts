import { asRecord, isFiniteNumber } from '@brivel/core/values';
import type { ReviewedMenuMetadata } from '@brivel/records';

const RESTAURANT_REVIEWED = 'RESTAURANT_REVIEWED';

function distinctTexts(list: readonly unknown[]): string[] {
  const texts = list.filter((entry) => typeof entry === 'string').map((text) => text.trim());
  return [...new Set(texts.filter(Boolean))];
}

/** Null unless the restaurant reviewed the whole record: a missing list must never read as "no allergens". */
export function readReviewedRestaurantMenuMetadata(value: unknown): Required<ReviewedMenuMetadata> | null {
  const { source, reviewedAt, allergens, dietaryTags } = asRecord(value);
  if (source !== RESTAURANT_REVIEWED || !isFiniteNumber(reviewedAt) || reviewedAt <= 0) return null;
  if (!Array.isArray(allergens) || !Array.isArray(dietaryTags)) return null;
  return { allergens: distinctTexts(allergens), dietaryTags: distinctTexts(dietaryTags), source, reviewedAt };
}
