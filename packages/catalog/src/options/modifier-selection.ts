import type { ProductDetail, ProductVariant, ProductVariantGroup } from '@brivel/records';
import {
  buildInitialVariantSelection,
  parseProductDetail,
  type ParsedProductDetail,
  validateVariantSelection,
} from '@brivel/sale-rules';
import { listedRecords } from '../product/product-facts';
import { mobileGroupChildren, mobileVariantId } from './variants';

/** By variant group id, the chosen options in the order of choosing. */
export type ModifierSelection = ReadonlyMap<number, readonly ProductVariant[]>;

export interface ModifierLimits {
  readonly min: number;
  /** Infinity when there is no limit. */
  readonly max: number;
}

export function mobileModifierLimits(group: ProductVariantGroup): ModifierLimits {
  return { min: group.minSelections ?? 1, max: group.maxSelections ?? (group.multiSelected ? Infinity : 1) };
}

export function mobileModifierHint(group: ProductVariantGroup): string {
  const { min, max } = mobileModifierLimits(group);
  if (min === 0) return max === Infinity ? 'Optional · choose any' : `Optional · choose up to ${max}`;
  if (min === max) return `Choose ${min}`;
  return max === Infinity ? `Choose at least ${min}` : `Choose ${min}–${max}`;
}

/** The parser reads only `productVariants`, so it is given there just what the sheet lists. */
function parseAsListed(product: ProductDetail): ParsedProductDetail | null {
  const productVariantGroups = listedRecords(product.productVariantGroups).map((group) => ({
    ...group,
    name: group.variantName ?? group.name,
    productVariants: mobileGroupChildren(group),
  }));
  return parseProductDetail({ ...product, productVariantGroups });
}

/** What is chosen when the sheet opens for a new line. Every group has an entry. */
export function initialMobileModifiers(product: ProductDetail): ModifierSelection {
  const parsed = parseAsListed(product);
  const chosenIds = parsed ? buildInitialVariantSelection(parsed) : {};
  return new Map(
    listedRecords(product.productVariantGroups).map((group) => {
      const groupId = Number(group.id);
      const chosen = mobileGroupChildren(group).filter((option) =>
        chosenIds[groupId]?.includes(mobileVariantId(option)),
      );
      return [groupId, chosen.slice(0, mobileModifierLimits(group).max)];
    }),
  );
}

function afterTap(
  chosen: readonly ProductVariant[],
  group: ProductVariantGroup,
  option: ProductVariant,
): readonly ProductVariant[] {
  const { min, max } = mobileModifierLimits(group);
  const others = chosen.filter((entry) => mobileVariantId(entry) !== mobileVariantId(option));
  // A required single choice can be replaced, but never cleared.
  if (others.length < chosen.length) return group.multiSelected || min === 0 ? others : chosen;
  if (!group.multiSelected && max > 0) return [option];
  return chosen.length < max ? [...chosen, option] : chosen;
}

export function toggleMobileModifier(
  selection: ModifierSelection,
  group: ProductVariantGroup,
  option: ProductVariant,
): ModifierSelection {
  const groupId = Number(group.id);
  const chosen = selection.get(groupId) ?? [];
  const next = afterTap(chosen, group, option);
  return next === chosen ? selection : new Map(selection).set(groupId, next);
}

/** Whether the choice may go onto the ticket. */
export function validMobileModifiers(product: ProductDetail, selection: ModifierSelection): boolean {
  const parsed = parseAsListed(product);
  const ids = Array.from(selection, ([groupId, chosen]) => [groupId, chosen.map(mobileVariantId)] as const);
  return parsed !== null && validateVariantSelection(parsed, Object.fromEntries(ids));
}
