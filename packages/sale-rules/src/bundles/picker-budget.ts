import type { BundleSlot } from '@brivel/records';

// A bundle comes from outside, and one with absurd counts must not make the register lay out millions of choices.

export const MAX_BUNDLE_PICKER_ROWS = 128;
export const MAX_BUNDLE_PICKER_CHOICES = 16384;

type SelectionCounts = Pick<BundleSlot, 'minSelections' | 'maxSelections'>;

export interface BundleCounts {
  requiredQuantity: number;
  slots?: readonly SelectionCounts[];
}

export function isWholeAtLeast(count: number, least: number): boolean {
  return Number.isSafeInteger(count) && count >= least;
}

export function hasValidSelectionCounts({ minSelections, maxSelections }: SelectionCounts): boolean {
  return isWholeAtLeast(minSelections, 0) && isWholeAtLeast(maxSelections, Math.max(1, minSelections));
}

/** Why no picker can be laid out for the bundle; null when one can. */
export function bundlePickerRefusal({ requiredQuantity, slots = [] }: BundleCounts): string | null {
  if (!isWholeAtLeast(requiredQuantity, 1)) return 'Bundle quantity must be a positive whole number.';

  let rows = slots.length === 0 ? requiredQuantity : 0;
  for (const slot of slots) {
    if (!hasValidSelectionCounts(slot)) return 'Bundle selection counts must be valid whole numbers.';
    rows += slot.maxSelections;
    if (rows > MAX_BUNDLE_PICKER_ROWS) break;
  }
  if (rows <= MAX_BUNDLE_PICKER_ROWS) return null;
  return `A bundle picker supports at most ${MAX_BUNDLE_PICKER_ROWS} item selections.`;
}

export function assertBundlePickerBudget(bundle: BundleCounts): void {
  const refusal = bundlePickerRefusal(bundle);
  if (refusal) throw new Error(refusal);
}

export function assertBundleChoiceBudget(choiceCount: number): void {
  if (choiceCount > MAX_BUNDLE_PICKER_CHOICES) {
    throw new Error('This bundle has too many product choices for the picker.');
  }
}
