import {
  asRecord,
  isRecord,
  numberOr,
  positiveIdOf,
  recordsIn,
  statedNumber,
  textOf,
  trimmedText,
  type UnknownRecord,
} from '@brivel/core/values';
import type { CashierCheckoutPayload } from '@brivel/records';
import { plainCents, plainCentsOf } from '../money';
import { pickSavedOrderLines } from './saved-order';

interface OptionNames {
  readonly list: readonly string[];
  readonly id: readonly string[];
  readonly price: readonly string[];
}

const LINE_LISTS = ['orderDetailsModelList', 'orderDetails', 'orderDetailModelList', 'items'];
const VARIANTS: OptionNames = {
  list: ['orderDetailsVariantModels', 'orderDetailsVariants', 'variants'],
  id: ['childVariantId', 'variantId', 'id'],
  price: ['variantPrice', 'price'],
};
const ADD_ONS: OptionNames = {
  list: ['orderDetailsAddOnModelList', 'orderDetailsAddOns', 'addOns', 'addons'],
  id: ['addonId', 'addOnId', 'id'],
  price: ['addonPrice', 'addOnPrice', 'price'],
};

const firstOf = (record: UnknownRecord, names: readonly string[]): unknown =>
  names.map((name) => record[name]).find((value) => value != null);

const optionIds = (line: UnknownRecord, names: OptionNames): string[] =>
  recordsIn(firstOf(line, names.list))
    .map((option) => textOf(firstOf(option, names.id)))
    .sort();

/** The items' texts in a fixed order, or null when one of them can't be read. */
function sortedTexts(items: unknown, textFor: (item: UnknownRecord) => string | null): string[] | null {
  if (!Array.isArray(items)) return null;
  const texts = items.map((item: unknown) => (isRecord(item) ? textFor(item) : null));
  return texts.every((text) => text !== null) ? texts.sort() : null;
}

function optionTokens(line: UnknownRecord, names: OptionNames): string[] | null {
  return sortedTexts(firstOf(line, names.list) ?? [], (option) => {
    const id = firstOf(option, names.id);
    const price = firstOf(option, names.price);
    if (id == null) return null;
    if (price == null) return `${textOf(id)}:`;
    const dollars = statedNumber(price);
    return dollars === null ? null : `${textOf(id)}:${plainCents(dollars)}`;
  });
}

/** Null for a custom line. */
const productIdOf = (line: UnknownRecord): number | null =>
  positiveIdOf(line.productId ?? asRecord(line.productModel).id);

function signatureOf(line: UnknownRecord): string | null {
  const productId = productIdOf(line);
  const quantity = statedNumber(line.quantity) ?? 0;
  const price = statedNumber(line.basePrice ?? line.unitPrice ?? line.price);
  const variants = optionTokens(line, VARIANTS);
  const addOns = optionTokens(line, ADD_ONS);
  if (productId === null || quantity <= 0 || price === null || !variants || !addOns) return null;
  const barcode = trimmedText(
    line.cannabisBarcodeId ?? line.barcodeId ?? asRecord(line.productCannabisModel).barcodeId,
  );
  return JSON.stringify([productId, quantity, plainCents(price), variants, addOns, barcode]);
}

/** True only when every line can be read, and both sides sell the same, in any order. */
export function sameSavedOrderLines(
  savedOrder: UnknownRecord,
  payload: Pick<CashierCheckoutPayload, 'orderDetailsModelList'>,
): boolean {
  const lines = LINE_LISTS.map((name) => savedOrder[name]).find((list) => Array.isArray(list) && list.length > 0);
  const saved = sortedTexts(lines, signatureOf);
  const wanted = sortedTexts(payload.orderDetailsModelList, signatureOf);
  return saved !== null && wanted !== null && JSON.stringify(saved) === JSON.stringify(wanted);
}

export interface SoldLine {
  readonly name: string;
  readonly quantity: number;
}

type LineText = (line: UnknownRecord) => string;

const priceOf = (line: UnknownRecord) => plainCentsOf(line.basePrice ?? line.unitPrice ?? line.price);

/** Custom lines are often of one name, and only their price tells them apart. */
const goodsText: LineText = (line) =>
  JSON.stringify(productIdOf(line) ?? [textOf(line.productName ?? line.name), priceOf(line)]);

const orderedText: LineText = (line) =>
  JSON.stringify([
    goodsText(line),
    textOf(line.productMessage ?? line.notes),
    optionIds(line, VARIANTS),
    optionIds(line, ADD_ONS),
  ]);

const pricedText: LineText = (line) => {
  const reduced = line.priceAfterCoupon ?? line.discountedPrice;
  return JSON.stringify([orderedText(line), priceOf(line), reduced == null ? priceOf(line) : plainCentsOf(reduced)]);
};

function sumLines(order: UnknownRecord, textFor: LineText): ReadonlyMap<string, SoldLine> {
  const sold = new Map<string, SoldLine>();
  for (const line of pickSavedOrderLines(order)) {
    const text = textFor(line);
    const name = textOf(line.productName ?? line.name ?? asRecord(line.productModel).name);
    sold.set(text, { name, quantity: (sold.get(text)?.quantity ?? 0) + numberOr(line.quantity, 0) });
  }
  return sold;
}

/** All that an order sells, in one text: the same for two that sell the same, in whatever order it stands. */
export function soldText(order: UnknownRecord): string {
  const lines = [...sumLines(order, pricedText)].map(([text, { quantity }]) => `${text}×${quantity.toFixed(3)}`);
  return lines.sort().join('\n');
}

/** By product, without options, notes and discounts. */
export const soldGoods = (order: UnknownRecord) => sumLines(order, goodsText);

function missingFrom(order: UnknownRecord, ticket: UnknownRecord, textFor: LineText): SoldLine[] {
  const there = sumLines(order, textFor);
  const lacking = (text: string, quantity: number) => Number((quantity - (there.get(text)?.quantity ?? 0)).toFixed(3));
  return [...sumLines(ticket, textFor)]
    .map(([text, { name, quantity }]) => ({ name, quantity: lacking(text, quantity) }))
    .filter(({ quantity }) => quantity > 0);
}

/** What the ticket sells and the order doesn't, or not as much of. */
export const goodsMissingFrom = (order: UnknownRecord, ticket: UnknownRecord) => missingFrom(order, ticket, goodsText);

/** What the order sells with other options or notes than the ticket. */
export function linesChangedIn(order: UnknownRecord, ticket: UnknownRecord): SoldLine[] {
  const missing = new Set(goodsMissingFrom(order, ticket).map(({ name }) => name));
  return missingFrom(order, ticket, orderedText).filter(({ name }) => !missing.has(name));
}
