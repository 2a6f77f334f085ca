// No caller in the app.
import { sumOf } from '../money';
import type { VariantSelection } from './variant-selection';

/** By option id, how many units get that option. */
export type VariantQuantities = Readonly<Record<number, number>>;

/** One cart line's worth of a mixed order. */
export interface VariantQuantityPlan {
  quantity: number;
  selectedByGroup: VariantSelection;
}

export interface MixableGroup {
  active?: boolean;
  multiSelected?: boolean;
  special?: boolean;
  minSelections?: number | null;
  maxSelections?: number | null;
}

/** "Two chicken and one beef" works only in a group of which every unit takes exactly one option. */
export function canMixVariantQuantities(group: MixableGroup): boolean {
  const exactlyOne = (group.minSelections ?? 1) === 1 && (group.maxSelections ?? 1) === 1;
  return group.active !== false && !group.multiSelected && !group.special && exactlyOne;
}

export function variantQuantityTotal(quantities: VariantQuantities): number {
  return sumOf(Object.values(quantities), (count) => count);
}

export function variantQuantityPlans(
  groupId: number,
  optionIds: readonly number[],
  quantities: VariantQuantities,
  baseSelection: VariantSelection,
): VariantQuantityPlan[] {
  const countsAreValid = Object.entries(quantities).every(
    ([optionId, count]) => optionIds.includes(Number(optionId)) && Number.isSafeInteger(count) && count >= 0,
  );
  const total = variantQuantityTotal(quantities);
  if (!countsAreValid || !Number.isSafeInteger(total) || total < 1) {
    throw new Error('Choose a whole number of available options.');
  }

  return optionIds
    .map((id) => ({ quantity: quantities[id] ?? 0, selectedByGroup: { ...baseSelection, [groupId]: [id] } }))
    .filter((plan) => plan.quantity > 0);
}
