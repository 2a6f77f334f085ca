import { numberOr, parseIsoTime } from '@brivel/core/values';

export interface ProductAvailability {
  /** Absent or null when stock is not tracked. */
  quantity?: number | string | null;
  snoozeActiveUntil?: string | number | null;
  /** A snoozed product may report false here without being switched off. */
  active?: boolean | null;
  catalogActive?: boolean | null;
}

/** The same in a record straight from the service. */
export type UnreadAvailability = { readonly [Field in keyof ProductAvailability]?: unknown };

export type AvailabilityBadge = 'Out of stock' | 'Snoozed' | 'Inactive';

export type SnoozePreset = 'FOUR_HOURS' | 'ALL_DAY' | 'REST_OF_WEEK';

export type AvailabilityPreset = SnoozePreset | 'INDEFINITE';

export function buildSnoozePayload(preset: AvailabilityPreset): { preset: SnoozePreset } {
  if (preset === 'INDEFINITE') {
    throw new Error('Indefinite unavailability uses product active=false, not a snooze payload.');
  }
  return { preset };
}

export function canMakeProductAvailable(product: ProductAvailability): boolean {
  return product.snoozeActiveUntil != null || product.active === false || product.catalogActive === false;
}

/** At this moment: a snooze that has ended counts no more. */
export function isAvailableAt(
  { active, catalogActive, snoozeActiveUntil: until }: UnreadAvailability,
  now: number,
): boolean {
  const isSnoozed = (typeof until === 'string' ? parseIsoTime(until) : numberOr(until, NaN)) > now;
  return active !== false && catalogActive !== false && !isSnoozed;
}

export function getAvailabilityBadge(product: ProductAvailability): AvailabilityBadge | null {
  const onHand = product.quantity == null ? null : numberOr(product.quantity, null);
  if (onHand !== null && onHand <= 0) return 'Out of stock';
  if (product.snoozeActiveUntil) return 'Snoozed';
  return product.catalogActive === false || product.active === false ? 'Inactive' : null;
}

export function isProductUnavailable(product: ProductAvailability): boolean {
  return getAvailabilityBadge(product) !== null;
}

/** Switched off in the catalog, so that the end of a snooze would not bring it back. */
export function isCatalogInactive(product: ProductAvailability): boolean {
  return product.catalogActive === false || (product.active === false && !product.snoozeActiveUntil);
}
