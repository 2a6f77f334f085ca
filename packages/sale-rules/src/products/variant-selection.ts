import { sumOf } from '../money';
import type { ParsedProductDetail, ParsedVariant, ParsedVariantGroup } from './product-detail';

/** By variant group id, the chosen variants' ids in the order of choosing. A missing group has nothing chosen. */
export type VariantSelection = Record<number, number[]>;

export interface VariantCharge {
  groupId: number;
  child: ParsedVariant;
  /** What the choice adds to the unit price. */
  price: number;
}

export function activeVariants(group: ParsedVariantGroup): ParsedVariant[] {
  return group.productVariants.filter((variant) => variant.active);
}

function groupsToChooseFrom(detail: ParsedProductDetail): ParsedVariantGroup[] {
  return detail.variantGroups.filter((group) => group.active && activeVariants(group).length > 0);
}

function variantIn(group: ParsedVariantGroup | undefined, variantModelId: number): ParsedVariant | undefined {
  return group?.productVariants.find((variant) => variant.variantModelId === variantModelId);
}

/** No caller in the app. */
export function getChild(
  detail: ParsedProductDetail,
  groupId: number,
  variantModelId: number,
): ParsedVariant | undefined {
  const group = detail.variantGroups.find(({ id }) => id === groupId);
  return variantIn(group, variantModelId);
}

function initialChoice(group: ParsedVariantGroup): number[] {
  const variants = activeVariants(group);
  // Where one must be chosen and only one can be, the cashier isn't asked.
  const forced = variants.length === 1 && group.minSelections !== 0;
  const most = group.multiSelected ? (group.maxSelections ?? Infinity) : 1;
  return variants
    .filter((variant) => forced || variant.defaultSelected)
    .filter((_, chosenBefore) => chosenBefore < most)
    .map((variant) => variant.variantModelId);
}

export function buildInitialVariantSelection(detail: ParsedProductDetail): VariantSelection {
  return Object.fromEntries(groupsToChooseFrom(detail).map((group) => [group.id, initialChoice(group)]));
}

export function isValidChoice(group: ParsedVariantGroup, chosen: readonly number[]): boolean {
  const least = group.minSelections ?? 1;
  const most = group.maxSelections ?? (group.multiSelected ? Infinity : 1);
  if (!Number.isInteger(least) || least < 0) return false;
  if (new Set(chosen).size !== chosen.length || chosen.length < least || chosen.length > most) return false;
  const offered = activeVariants(group).map((variant) => variant.variantModelId);
  return chosen.every((id) => offered.includes(id));
}

export function validateVariantSelection(detail: ParsedProductDetail, selection: VariantSelection): boolean {
  return groupsToChooseFrom(detail).every((group) => isValidChoice(group, selection[group.id] ?? []));
}

/** With a special group, the first choices over all groups are free and the rest cost the same, whatever they are. */
export function selectedVariantCharges(detail: ParsedProductDetail, selection: VariantSelection): VariantCharge[] {
  const groups = detail.variantGroups.filter((group) => group.active);
  const special = groups.find((group) => group.special);
  const choices = groups.flatMap((group) =>
    (selection[group.id] ?? []).flatMap((id) => {
      const child = variantIn(group, id);
      return child?.active ? [{ groupId: group.id, child }] : [];
    }),
  );

  return choices.map((choice, chosenBefore) => {
    if (!special) return { ...choice, price: choice.child.variantPrice };
    const included = chosenBefore < (special.maxIncludedToppings ?? 0);
    return { ...choice, price: included ? 0 : (special.pricePerExtraTopping ?? 0) };
  });
}

/** The discounted base price with the chosen variants and add-ons. Not rounded. No caller in the app. */
export function computeWebLineUnitPrice(
  detail: ParsedProductDetail,
  selection: VariantSelection,
  addonIds: readonly number[],
): number {
  const basePrice = detail.basePrice * (1 - detail.discountPercentage / 100);
  const variants = sumOf(selectedVariantCharges(detail, selection), (charge) => charge.price);
  const addons = sumOf(addonIds, (id) => detail.addons.find((addon) => addon.id === id && addon.active)?.price ?? 0);
  return basePrice + variants + addons;
}
