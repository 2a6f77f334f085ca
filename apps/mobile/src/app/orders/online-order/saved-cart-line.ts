import { numberOr, recordsIn, textOf } from '@brivel/core/values';
import type { CartLineItem, SavedOrderLine } from '@brivel/records';

/** A saved line as the product sheet edits it. */
export function cartLine(line: SavedOrderLine): CartLineItem {
  const price = numberOr(line.basePrice ?? line.unitPrice, 0);
  const variants =
    line.orderDetailsVariantModels.length > 0 ? line.orderDetailsVariantModels : recordsIn(line.variants);
  return {
    lineId: String(line.id),
    lineType: 'product',
    productId: numberOr(line.productId, 0),
    categoryId: numberOr(line.categoryId, 0),
    name: line.productName || line.name,
    quantity: line.quantity || 1,
    basePrice: price,
    unitPrice: price,
    lineNote: line.productMessage ?? line.notes ?? '',
    variants: variants.map((variant) => ({
      variantId: numberOr(variant.childVariantId ?? variant.variantId, 0),
      groupId: numberOr(variant.groupId, 0),
      name: textOf(variant.childVariantName ?? variant.name),
      price: numberOr(variant.variantPrice ?? variant.price, 0),
    })),
    addons: line.orderDetailsAddOnModelList.map((addOn) => ({
      addonId: numberOr(addOn.addonId, 0),
      name: textOf(addOn.addonName),
      unitPrice: numberOr(addOn.addonPrice, 0),
      quantity: numberOr(addOn.quantity, 0) || 1,
    })),
  };
}
