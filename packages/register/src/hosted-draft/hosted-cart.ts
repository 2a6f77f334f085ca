import { asRecord, isRecord, numberOr, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';
import type { CartLineAddon, CartLineItem, CartLineType, CartLineVariant } from '@brivel/records';

const LINE_TYPES: readonly CartLineType[] = ['product', 'custom', 'bundle_parent', 'bundle_child'];

const isWholeNumber = (value: unknown): value is number => Number.isSafeInteger(value);

function optionList(list: unknown): UnknownRecord[] {
  if (list == null) return [];
  if (!Array.isArray(list)) throw new Error('Draft options cannot be mapped safely.');
  return list.map(asRecord);
}

function variantOf({ groupId, variantId, name, price: given }: UnknownRecord): CartLineVariant {
  const price = statedNumber(given);
  if (price === null || !isWholeNumber(groupId) || !isWholeNumber(variantId)) {
    throw new Error('Draft variant needs connected review.');
  }
  return { groupId, variantId, name: textOf(name), price };
}

function addonOf(addon: UnknownRecord): CartLineAddon {
  const { addonId } = addon;
  const unitPrice = statedNumber(addon.unitPrice ?? addon.price);
  const quantity = statedNumber(addon.quantity ?? 1);
  if (unitPrice === null || unitPrice < 0 || quantity === null || quantity <= 0 || !isWholeNumber(addonId)) {
    throw new Error('Draft add-on needs connected review.');
  }
  return { addonId, name: textOf(addon.name), unitPrice, quantity };
}

function lineOf(line: unknown, index: number): CartLineItem {
  if (!isRecord(line)) throw new Error('Malformed draft line.');
  const { name } = line;
  const quantity = statedNumber(line.qty ?? line.quantity);
  const unitPrice = statedNumber(line.unitPrice);
  if (quantity === null || quantity <= 0 || unitPrice === null || unitPrice < 0 || typeof name !== 'string') {
    throw new Error(`Draft line ${index + 1} has invalid quantity or price.`);
  }
  if (line.originalOrderDetailId != null) throw new Error('A server-backed order line requires connected recovery.');
  const productId = Number(line.productId ?? 0);
  if (!isWholeNumber(productId)) throw new Error('Draft product identity is invalid.');
  const variants = optionList(line.variantSelections ?? line.variants);
  const addons = optionList(line.addonSelections ?? line.addons);

  return {
    ...line,
    lineId: textOf(line.lineId ?? line.id ?? `checkpoint-${index}`),
    lineType: LINE_TYPES.find((type) => type === line.lineType) ?? (productId === 0 ? 'custom' : 'product'),
    productId,
    categoryId: numberOr(line.categoryId, 0),
    name,
    quantity,
    unitPrice,
    variants: variants.map(variantOf),
    addons: addons.map(addonOf),
  };
}

/** The web register's cart as this register's lines. One line that can't be carried over safely refuses them all. */
export function hostedCartToNative(lines: unknown): CartLineItem[] {
  if (!Array.isArray(lines) || lines.length === 0) throw new Error('This checkpoint has no cart items.');
  return lines.map(lineOf);
}
