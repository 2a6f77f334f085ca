/*
 * Turns the lines of a cart into label jobs. Lines without a finite quantity above 0 drop out
 * first, then lines with equal label content are merged, and only the merged quantity is put in
 * the title or rounded up to copies. The example title uses the same filter and the same wording
 * as the product labels.
 */
import { isFiniteNumber } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';

export interface CartLabelLine {
  readonly id: string | number;
  /** Null for a custom line. */
  readonly productId?: number | string | null;
  readonly name: string;
  readonly qty: number;
  readonly variantSelections?: readonly { readonly name: string }[];
  readonly addonSelections?: readonly { readonly name: string; readonly quantity?: number | null }[];
  readonly productCannabisModel?: CannabisRecord | null;
}

export interface CartLabelJob {
  readonly name: string;
  /** Copies. */
  readonly quantity: number;
  readonly variants: readonly { readonly name: string }[];
  readonly addons: readonly { readonly name: string; readonly quantity: number }[];
}

/** One label for each product, or one for each item. */
export type CartLabelMode = 'product' | 'individual';

const isSold = ({ qty }: CartLabelLine) => isFiniteNumber(qty) && qty > 0;
/**
 * Three decimals at most, with trailing zeros removed by the conversion back to a number: 2.5
 * stays 2.5 and a third becomes 0.333.
 */
const titleWithCount = ({ qty, name }: CartLabelLine) => `${Number(qty.toFixed(3))}x ${name}`;

/** Lines that would get the same label become one, where the first of them stood. */
export function groupCartLabelLines<Line extends CartLabelLine>(lines: readonly Line[]): Line[] {
  const groups = new Map<string, Line>();
  for (const line of lines.filter(isSold)) {
    const { id, productId, name, variantSelections, addonSelections, productCannabisModel } = line;
    // A custom line falls back to its own id, so two custom lines with different ids stay apart
    // even under one name. Selections compare in order, so the same add-ons in another order make
    // another label.
    const key = JSON.stringify([productId ?? id, name, variantSelections, addonSelections, productCannabisModel]);
    // Setting a key again keeps its first place in the map, but the other fields, id included,
    // come from the latest line.
    groups.set(key, { ...line, qty: (groups.get(key)?.qty ?? 0) + line.qty });
  }
  return [...groups.values()];
}

export function buildCartLabelJobs(lines: readonly CartLabelLine[], mode: CartLabelMode): CartLabelJob[] {
  // Rounding comes after merging: two lines of 0.5 give one individual label, not two.
  return groupCartLabelLines(lines).map((line) => ({
    name: mode === 'product' ? titleWithCount(line) : line.name,
    quantity: mode === 'product' ? 1 : Math.ceil(line.qty),
    variants: (line.variantSelections ?? []).map(({ name }) => ({ name })),
    addons: (line.addonSelections ?? []).map(({ name, quantity }) => ({ name, quantity: quantity ?? 1 })),
  }));
}

/** The title that best shows what a label for each product looks like. */
export function cartLabelExample(lines: readonly CartLabelLine[]): string | null {
  const [first, ...others] = lines.filter(isSold);
  // Only a strictly larger quantity takes over, so the earlier line wins a tie.
  return first ? titleWithCount(others.reduce((most, line) => (line.qty > most.qty ? line : most), first)) : null;
}
