import { errorMessage } from '@brivel/core/values';
import type { CartLineVariant, ProductDetail } from '@brivel/records';
import type { BundleSelection } from '@brivel/register';
import { buildBundleChoiceRows, type BundleChoice, type BundleChoiceRow, type ParsedBundle } from '@brivel/sale-rules';

export type PickerRow = BundleChoiceRow<ProductDetail>;
export type PickerChoice = BundleChoice<ProductDetail>;

/** It has no price: a variant never changes what the bundle costs. */
export type VariantPick = Pick<CartLineVariant, 'groupId' | 'variantId' | 'name'>;

export interface RowPick {
  readonly choice: PickerChoice | null;
  readonly variants: readonly VariantPick[];
}

/** By row key. */
export type RowPicks = Readonly<Record<string, RowPick>>;

export const NOTHING_PICKED: RowPick = { choice: null, variants: [] };

export function buildRows(
  bundle: ParsedBundle,
  products: readonly ProductDetail[],
): { rows: PickerRow[]; buildError: string | null } {
  try {
    return { rows: buildBundleChoiceRows(bundle, products), buildError: null };
  } catch (failure) {
    return { rows: [], buildError: errorMessage(failure, 'This bundle cannot be configured safely.') };
  }
}

function isChoiceOf(selection: BundleSelection, choice: PickerChoice): boolean {
  return (
    selection.productId === choice.productId &&
    selection.slotId === choice.slotId &&
    selection.optionId === choice.optionId
  );
}

/** Each earlier selection fills one row. A required row that none fills starts on its first product. */
export function initialPicks(rows: readonly PickerRow[], selections: readonly BundleSelection[]): RowPicks {
  const unplaced = [...selections];
  function pickFor({ required, choices }: PickerRow): RowPick {
    for (const [index, selection] of unplaced.entries()) {
      const choice = choices.find((each) => isChoiceOf(selection, each));
      if (!choice) continue;
      unplaced.splice(index, 1);
      const variants = (selection.variantSelections ?? []).map(({ groupId, variantId, name }) => ({
        groupId,
        variantId,
        name,
      }));
      return { choice, variants };
    }
    return { choice: required ? (choices[0] ?? null) : null, variants: [] };
  }
  return Object.fromEntries(rows.map((row) => [row.key, pickFor(row)]));
}

export function selectionsOf(rows: readonly PickerRow[], picks: RowPicks): BundleSelection[] {
  return rows.flatMap((row) => {
    const { choice, variants } = picks[row.key] ?? NOTHING_PICKED;
    if (!choice) return [];
    const { slotId, optionId, productId, quantity } = choice;
    return { slotId, optionId, productId, quantity, variantSelections: variants };
  });
}
