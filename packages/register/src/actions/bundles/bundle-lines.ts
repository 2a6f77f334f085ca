/*
 * Turns a configured bundle and the total quoted for it into cart lines. The selections with a
 * quantity become components, which pair each pick with its product and list price; `allocate`
 * then splits the quoted cents over them by position. The result is one parent at price 0,
 * followed by a child per component that carries its part as a unit price. Parent and children
 * share the same marks, and the children point to the parent's line id.
 */
import { productCannabisRecord, restrictionOf } from '@brivel/catalog';
import { withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CartLineItem, ProductBundle, ProductDetail } from '@brivel/records';
import { notBelowZero, parseBundleRow, plainCents, randomCharacters, sumOf } from '@brivel/sale-rules';
import type { BundleConfigureState, BundleSelection } from '../../state/sheets';

interface Component {
  readonly selection: BundleSelection;
  readonly product: ProductDetail | undefined;
  readonly quantity: number;
  readonly listPrice: number;
}

/**
 * Each component's part of the quote, in cents: 18.00 over 8.00 × 1 and 6.00 × 2 is 720 and 1080. The last takes what
 * the others' rounding left, so that the parts add up to the quote.
 */
function allocate(bundle: ProductBundle, components: readonly Component[], quotedCents: number): number[] {
  const deal = parseBundleRow(bundle);
  // With no percentage taken off, the quote is expected to be the sum of the picks, so a part can
  // be its own price instead of a share.
  const isPlainSum = deal?.pricingMode === 'SUM_MINUS_PERCENT' && deal.discountBps === 0;
  const listTotal = sumOf(components, ({ listPrice, quantity }) => listPrice * quantity);

  function centsOf({ selection, listPrice, quantity }: Component): number {
    if (!isPlainSum) {
      // Without list prices there is nothing to weigh by, so the split is even: 10.00 over three
      // gives 333, 333 and, as the rest, 334.
      const share = listTotal > 0 ? (listPrice * quantity) / listTotal : 1 / components.length;
      return Math.round(quotedCents * share);
    }
    const slot = deal.slots.find(({ id }) => id === selection.slotId);
    const adjustment = slot?.options.find(({ id }) => id === selection.optionId)?.priceAdjustment ?? 0;
    // The option's adjustment counts for every unit: 8.00 with 0.50 on top, taken twice, is 1700
    // cents.
    return plainCents(notBelowZero(listPrice + adjustment) * quantity);
  }

  let left = quotedCents;
  return components.map((component, index) => {
    // Two halves of 10.01 round to 5.01 each, and would leave a free third with a cent less than nothing.
    const cents = index < components.length - 1 ? Math.min(left, centsOf(component)) : left;
    left -= cents;
    return cents;
  });
}

/** The parent and its children. The children carry the whole price. */
export function buildBundleLines(
  { bundle, products, productNames, editingParentLineId }: BundleConfigureState,
  selections: readonly BundleSelection[],
  quotedTotal: number,
): CartLineItem[] {
  const components = selections
    .filter(({ quantity }) => quantity > 0)
    .map((selection): Component => {
      const product = products.find(({ id }) => id === selection.productId);
      // The unit price is divided by this quantity further down, so it is kept from getting
      // vanishingly small.
      const quantity = Math.max(0.001, selection.quantity);
      return { selection, product, quantity, listPrice: notBelowZero(product?.basePrice) };
    });
  const cents = allocate(bundle, components, plainCents(quotedTotal));

  const now = device.clock.now();
  // Read once and spread into parent and children alike, so that the group id, which holds the
  // time, is the same on all of them.
  const marks = { bundleId: bundle.id, bundleGroupId: `bundle-${bundle.id}-${now}`, bundleQuotedTotal: quotedTotal };
  const parent: CartLineItem = {
    ...marks,
    lineId: editingParentLineId ?? `bundle_parent_${bundle.id}_${now}_${randomCharacters(7)}`,
    lineType: 'bundle_parent',
    productId: bundle.id,
    categoryId: 0,
    name: bundle.name,
    quantity: 1,
    unitPrice: 0,
  };
  const children = components.map(({ selection, product, quantity, listPrice }, index) => {
    const { productId } = selection;
    // Left unrounded on purpose of the total: 10.00 over 3 units is 3.333… each, and a price
    // rounded to 3.33 would bring in 9.99.
    const unitPrice = (cents[index] ?? 0) / 100 / quantity;
    // The three current prices hold the allocated part, while `originalUnitPrice` keeps the list
    // price. Variants are copied with price 0, because the quote has already been spread in full.
    return withoutAbsent<CartLineItem>({
      ...marks,
      lineId: `bundle_child_${productId}_${now}_${index}_${randomCharacters(5)}`,
      lineType: 'bundle_child',
      parentLineId: parent.lineId,
      productId,
      ...(product && restrictionOf(product)),
      categoryId: product?.categoryModel?.id ?? 0,
      name: productNames[productId] ?? `Product ${productId}`,
      quantity,
      unitPrice,
      basePrice: unitPrice,
      allocatedUnitPrice: unitPrice,
      originalUnitPrice: listPrice,
      bundleSlotId: selection.slotId,
      bundleOptionId: selection.optionId,
      variants: selection.variantSelections?.map((variant) => ({ ...variant, price: 0 })),
      cannabisClassification: product?.cannabisClassification,
      productCannabisModel: product ? productCannabisRecord(product) : null,
    });
  });
  return [parent, ...children];
}
