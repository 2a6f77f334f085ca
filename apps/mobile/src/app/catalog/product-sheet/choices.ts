/*
 * Works out what the product sheet starts with and how toggling an option changes it. A new line
 * starts from the product's defaults and an edited line from what it was sold with, matched
 * against the product as it is now. Toggling returns a new selection together with a line note
 * that lists the refused defaults, and both must be applied together to stay in step.
 */
import {
  initialMobileModifiers,
  mobileGroupChildren,
  mobileVariantId,
  mobileVariantName,
  type ModifierSelection,
  toggleMobileModifier,
} from '@brivel/catalog';
import { textOf } from '@brivel/core/values';
import type { CartLineItem, ProductDetail, ProductVariant, ProductVariantGroup } from '@brivel/records';
import { addonCountIn } from '@brivel/sale-rules';
import type { ProductDetailModalProps } from './sheet-props';

/** What the cashier sets on the sheet. */
export interface Choices {
  /** In the product's sale unit. */
  readonly quantity: number;
  readonly lineNote: string;
  readonly selectedVariants: ModifierSelection;
  /**
   * Keyed by add-on id; an add-on that was not chosen is held with 0.
   */
  readonly addonQuantities: ReadonlyMap<number, number>;
}

export const LEAST_WEIGHT = 0.0001;

export const NO_CHOICES: Choices = {
  quantity: 1,
  lineNote: '',
  selectedVariants: new Map(),
  addonQuantities: new Map(),
};

/** An option that the product no longer has is dropped. */
function variantsOf(line: CartLineItem, product: ProductDetail): ModifierSelection {
  const selection = new Map<number, ProductVariant[]>();
  for (const { groupId, variantId } of line.variants ?? []) {
    const group = product.productVariantGroups?.find(({ id }) => Number(id) === groupId);
    // `productVariants` is read only when `variantList` is null or undefined, so an empty
    // `variantList` counts as the answer.
    const variant = (group?.variantList ?? group?.productVariants)?.find((one) => mobileVariantId(one) === variantId);
    if (group && variant) selection.set(Number(group.id), [...(selection.get(Number(group.id)) ?? []), variant]);
  }
  return selection;
}

export function startingChoices(product: ProductDetail, props: ProductDetailModalProps): Choices {
  const addonQuantities = new Map((product.productAddOnList ?? []).map(({ id }) => [Number(id), 0]));
  // The line is used only together with its id; otherwise the sheet starts as for a new line.
  const line = props.editingLineId ? props.editingLine : null;
  if (!line) {
    // A fixed quantity wins over the initial one, and 1 applies when neither is given.
    const quantity = props.fixedQuantity ?? props.initialQuantity ?? 1;
    return { quantity, lineNote: '', selectedVariants: initialMobileModifiers(product), addonQuantities };
  }

  for (const { addonId, name, quantity } of line.addons ?? []) {
    const ownName = textOf(product.productAddOnList?.find(({ id }) => Number(id) === addonId)?.addOnName);
    // The line's name can itself stand for several of the add-on, so a quantity of 2 with a count
    // of 3 in the name gives 6.
    addonQuantities.set(addonId, (quantity ?? 1) * addonCountIn(name, ownName));
  }
  return {
    quantity: line.quantity,
    lineNote: line.lineNote ?? '',
    selectedVariants: variantsOf(line, product),
    addonQuantities,
  };
}

function refusedOptions(selection: ModifierSelection, group: ProductVariantGroup): ProductVariant[] {
  const chosenIds = selection.get(Number(group.id))?.map(mobileVariantId) ?? [];
  // The kitchen reads what replaced the usual one of a single choice.
  if ((!group.multiSelected || group.maxSelections === 1) && chosenIds.length > 0) return [];
  // With Onion and Tomato preselected and only Tomato still chosen, the result is Onion.
  return mobileGroupChildren(group).filter((one) => one.defaultSelected && !chosenIds.includes(mobileVariantId(one)));
}

/** The kitchen's ticket leaves out preselected options, so the note must tell the cook which of them the guest refused. */
export function afterToggle(choices: Choices, group: ProductVariantGroup, variant: ProductVariant): Partial<Choices> {
  const selectedVariants = toggleMobileModifier(choices.selectedVariants, group, variant);
  const before = refusedOptions(choices.selectedVariants, group);
  const after = refusedOptions(selectedVariants, group);
  let { lineNote } = choices;
  // An option refused both before and after matches neither branch, so its text stays as it is.
  // `includes` compares objects, so both lists must hold the same variant objects.
  for (const option of [...before, ...after]) {
    const refusal = `No ${mobileVariantName(option).trim()}, `;
    if (!before.includes(option)) lineNote = refusal + lineNote;
    // The added commas let a refusal match only as a whole entry: "No Onion, extra hot" becomes ",
    // No Onion, extra hot, ", then ", extra hot, ", and the slice leaves "extra hot". If the
    // cashier has already deleted the words, the note comes out unchanged.
    if (!after.includes(option)) lineNote = `, ${lineNote}, `.replace(`, ${refusal}`, ', ').slice(2, -2);
  }
  return { selectedVariants, lineNote };
}
