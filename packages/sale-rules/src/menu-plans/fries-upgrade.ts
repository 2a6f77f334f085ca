/*
 * Recognises the fries upgrade in a product's option groups by fixed names and applies it to a
 * selection. Parsing accepts a single unambiguous form and otherwise gives null, so the upgrade is
 * then simply not offered. Applying parses the product again and compares the result with the
 * upgrade that was shown, then sets the fries and moves the replaced sides to free options. Both
 * steps take `now`, since snoozes make availability depend on time.
 */
import { isPositiveId, parseIsoTime } from '@brivel/core/values';
import type { CatalogAvailability } from '@brivel/records';
import type { ParsedVariant, ParsedVariantGroup } from '../products/product-detail';
import type { VariantSelection } from '../products/variant-selection';
import { hasUsablePrice, isWholeNumber, type PlanProduct } from './plan-options';

/** The optional choice that swaps a plate's rice and beans for fries. */
export interface FriesSideUpgrade {
  groupId: number;
  variantId: number;
  name: string;
  price: number;
  /**
   * True for the option name that mentions both sides, false for the one that doesn't.
   */
  replacesBothSides: boolean;
}

const UPGRADE_GROUP = 'side substitution';
const FOR_ONE_SIDE = 'fries instead of rice and beans';
const FOR_BOTH_SIDES = 'fries instead of both sides of rice and beans';

const plainName = ({ name }: { name: string }) => name.trim().toLowerCase();

/** A snooze whose end can't be read hasn't ended. */
function isAvailable({ active, catalogActive, snoozeActiveUntil }: CatalogAvailability, now: number): boolean {
  // A snooze that ends exactly at `now` is over.
  const awake = !snoozeActiveUntil || parseIsoTime(snoozeActiveUntil) <= now;
  return active !== false && catalogActive !== false && awake;
}

function onlyOne<Item>(items: readonly Item[]): Item | undefined {
  return items.length === 1 ? items[0] : undefined;
}

export function parseFriesSideUpgrade(
  product: PlanProduct | null | undefined,
  now = Date.now(),
): FriesSideUpgrade | null {
  const named = product?.variantGroups.filter((group) => plainName(group) === UPGRADE_GROUP) ?? [];
  // Availability is checked before uniqueness, so a snoozed group of the same name doesn't get in
  // the way, but two available ones do.
  const group = onlyOne(named.filter((candidate) => isAvailable(candidate, now)));
  if (!group || group.special || group.multiSelected) return null;
  // The group must be optional with at most one choice; missing limits don't qualify.
  if (group.minSelections !== 0 || group.maxSelections !== 1 || !isPositiveId(group.id)) return null;

  const fries = onlyOne(group.productVariants.filter((variant) => isAvailable(variant, now)));
  if (!fries || ![FOR_ONE_SIDE, FOR_BOTH_SIDES].includes(plainName(fries))) return null;
  if (!hasUsablePrice(fries) || !isPositiveId(fries.variantModelId)) return null;
  return {
    groupId: group.id,
    variantId: fries.variantModelId,
    name: fries.name.trim(),
    price: fries.variantPrice,
    replacesBothSides: plainName(fries) === FOR_BOTH_SIDES,
  };
}

/**
 * Compares by value, since each parse builds a new object. A changed price or name is enough to
 * make the two differ.
 */
function isSameUpgrade(current: FriesSideUpgrade | null, shown: FriesSideUpgrade): boolean {
  const fields = ['groupId', 'variantId', 'name', 'price', 'replacesBothSides'] as const;
  return current !== null && fields.every((field) => current[field] === shown[field]);
}

/** What a replaced side falls back to, so that the guest pays for no side that isn't served. */
function freeChoiceOf(group: ParsedVariantGroup, now: number): number[] {
  const min = group.minSelections ?? 1;
  // Without a stated maximum, a group with several choices has no upper limit and a single-choice
  // group takes one.
  const max = group.maxSelections ?? (group.multiSelected ? Infinity : 1);
  const soundLimits = isWholeNumber(min) && (max === Infinity || isWholeNumber(max)) && max >= min;
  if (!soundLimits || (!group.multiSelected && max > 1)) {
    throw new Error('This side choice needs review before switching to fries.');
  }

  // Keyed by id so that an option listed twice counts once and can't fill two places of the
  // minimum.
  const freeById = new Map<number, ParsedVariant>();
  for (const variant of group.productVariants) {
    const offeredFree = isAvailable(variant, now) && variant.variantPrice === 0;
    if (offeredFree && isPositiveId(variant.variantModelId)) freeById.set(variant.variantModelId, variant);
  }
  const free = [...freeById.values()];
  const defaults = free.filter((variant) => variant.defaultSelected);
  const others = free.filter((variant) => !variant.defaultSelected);
  // Keeps as many free defaults as the limits allow. With limits 1 to 2, no defaults give 1 and
  // three give 2; with a minimum of 0 and no defaults the side ends up empty.
  const count = Math.max(min, Math.min(max, defaults.length));
  if (free.length < count) {
    throw new Error('This side choice has no available free option. Review it before switching to fries.');
  }
  // Defaults come first, and other free options fill up only what the minimum still needs.
  return [...defaults, ...others].slice(0, count).map((variant) => variant.variantModelId);
}

/**
 * Chooses the fries and resets the sides that they replace, or clears the fries and leaves the sides as they are.
 * No caller in the app.
 */
export function applyFriesSideUpgrade(
  product: PlanProduct | null | undefined,
  selection: VariantSelection,
  upgrade: FriesSideUpgrade,
  selected: boolean,
  sideGroupIds: readonly number[],
  now = Date.now(),
): VariantSelection {
  const { groupId, variantId } = upgrade;
  // Clearing comes before the check against the product, so the fries can be taken off even after
  // the upgrade has changed or gone.
  if (!selected) return { ...selection, [groupId]: (selection[groupId] ?? []).filter((id) => id !== variantId) };

  if (!product || !isSameUpgrade(parseFriesSideUpgrade(product, now), upgrade)) {
    throw new Error('The fries option changed. Refresh this item before selecting it.');
  }
  // If the fries group were also a side, the loop below would overwrite the fries just chosen.
  if (sideGroupIds.includes(groupId)) throw new Error('This side configuration needs review.');

  // Works on a copy, so an error from a later side leaves the caller's selection untouched.
  const changed = { ...selection, [groupId]: [variantId] };
  for (const sideId of sideGroupIds) {
    const side = product.variantGroups.find((group) => group.id === sideId);
    // A side that the product lacks or that isn't available now keeps whatever was chosen for it.
    if (side && isAvailable(side, now)) changed[sideId] = freeChoiceOf(side, now);
  }
  return changed;
}
