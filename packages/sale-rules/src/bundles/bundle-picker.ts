import { withoutAbsent } from '@brivel/core/values';
import type { BundleSlot } from '@brivel/records';
import { getEligibleProductsForBundle, optionNamesProduct, type BundleProduct } from './bundle-products';
import type { ParsedBundle } from './bundle-row';
import { assertBundleChoiceBudget, assertBundlePickerBudget } from './picker-budget';

/** One component of a picked bundle. A bundle without slots has neither slot nor option. */
export interface BundleItem {
  slotId?: number;
  optionId?: number;
  productId: number;
  quantity: number;
}

export interface BundleChoice<Product extends BundleProduct = BundleProduct> extends BundleItem {
  key: string;
  priceAdjustment: number;
  product: Product;
}

/** One pick of the picker. */
export interface BundleChoiceRow<Product extends BundleProduct = BundleProduct> {
  key: string;
  label: string;
  required: boolean;
  slotId?: number;
  choices: BundleChoice<Product>[];
}

/** By row key, what the cashier chose. */
export type BundlePicks = Readonly<Record<string, BundleChoice | null | undefined>>;

function rowsWithoutSlots<Product extends BundleProduct>(
  bundle: ParsedBundle,
  products: readonly Product[],
): BundleChoiceRow<Product>[] {
  const eligible = getEligibleProductsForBundle(bundle, products);
  assertBundleChoiceBudget(eligible.length * bundle.requiredQuantity);

  return Array.from({ length: bundle.requiredQuantity }, (_, index) => ({
    key: `legacy-${index}`,
    label: `Item ${index + 1}`,
    required: true,
    choices: eligible.map((product) => ({
      key: `legacy-${index}-${product.id}`,
      productId: Number(product.id),
      quantity: 1,
      priceAdjustment: 0,
      product,
    })),
  }));
}

function choicesOfSlot<Product extends BundleProduct>(
  slot: BundleSlot,
  products: readonly Product[],
  choicesBefore: number,
): BundleChoice<Product>[] {
  const choices: BundleChoice<Product>[] = [];
  for (const option of slot.options) {
    for (const product of products) {
      if (!optionNamesProduct(option, product)) continue;
      choices.push({
        key: `${slot.id}-${option.id}-${product.id}`,
        slotId: slot.id,
        optionId: option.id,
        productId: Number(product.id),
        quantity: option.quantity,
        priceAdjustment: option.priceAdjustment,
        product,
      });
      assertBundleChoiceBudget(choicesBefore + choices.length * slot.maxSelections);
    }
  }
  return choices;
}

/** Lays out the picker. Throws a sentence to show in its place when it would be too large. */
export function buildBundleChoiceRows<Product extends BundleProduct>(
  bundle: ParsedBundle,
  products: readonly Product[],
): BundleChoiceRow<Product>[] {
  assertBundlePickerBudget(bundle);
  const active = products.filter((product) => product.active !== false);
  if (bundle.slots.length === 0) return rowsWithoutSlots(bundle, active);

  let choiceCount = 0;
  return bundle.slots.flatMap((slot) => {
    const choices = choicesOfSlot(slot, active, choiceCount);
    choiceCount += choices.length * slot.maxSelections;
    return Array.from({ length: slot.maxSelections }, (_, index) => ({
      key: `slot-${slot.id}-${index}`,
      label: slot.maxSelections === 1 ? slot.name : `${slot.name} ${index + 1}`,
      required: index < slot.minSelections,
      slotId: slot.id,
      choices: choices.map((choice) => ({ ...choice })),
    }));
  });
}

/** No caller in the app. */
export function bundleNeedsPicker({ slots, requiredQuantity, categoryRules, productRules }: ParsedBundle): boolean {
  return slots.length > 0 || requiredQuantity > 1 || categoryRules.length > 0 || productRules.length > 1;
}

/** The picks in the form in which a quote is asked for. No caller in the app. */
export function bundleQuoteSelections(rows: readonly BundleChoiceRow[], picks: BundlePicks): BundleItem[] {
  return rows
    .flatMap((row) => picks[row.key] ?? [])
    .map(({ slotId, optionId, productId, quantity }) => withoutAbsent({ slotId, optionId, productId, quantity }));
}

export function bundleSelectionsAreComplete(rows: readonly BundleChoiceRow[], picks: BundlePicks): boolean {
  return rows.length > 0 && rows.every((row) => !row.required || Boolean(picks[row.key]));
}
