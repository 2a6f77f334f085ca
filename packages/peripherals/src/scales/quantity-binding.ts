import { withoutNoise } from '@brivel/sale-rules';

/** Whether a product's quantity follows the scale. */
export interface QuantityBinding {
  /** The cashier has set the quantity by hand. */
  readonly manualOverride: boolean;
  /** What lay on the scale then. Without it, no weight lifts the override. */
  readonly manualBaselineGrams: number | null;
  /** When the weight left that baseline. */
  readonly changedSince: number | null;
}

export const INITIAL_QUANTITY_BINDING: QuantityBinding = {
  manualOverride: false,
  manualBaselineGrams: null,
  changedSince: null,
};

/** A typed quantity gives way to the scale once the load has moved and stayed moved; a bump doesn't undo it. */
export function nextManualOverrideState(
  binding: QuantityBinding,
  grams: number,
  now: number,
  thresholdGrams = 0.5,
  holdMs = 750,
): { state: QuantityBinding; resume: boolean } {
  const { manualOverride, manualBaselineGrams } = binding;
  if (!manualOverride || manualBaselineGrams === null) return { state: binding, resume: !manualOverride };
  if (withoutNoise(Math.abs(grams - manualBaselineGrams)) < thresholdGrams) {
    return { state: { ...binding, changedSince: null }, resume: false };
  }
  const changedSince = binding.changedSince ?? now;
  if (now - changedSince < holdMs) return { state: { ...binding, changedSince }, resume: false };
  return { state: INITIAL_QUANTITY_BINDING, resume: true };
}
