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
import { pickSavedOrderLines } from './saved-line';

interface OptionNames {
  readonly list: readonly string[];
  readonly id: readonly string[];
  /** The option's own record. A row that holds one gives its id there, and its own beside it. */
  readonly record: string;
  readonly price: readonly string[];
}

const LINE_LISTS = ['orderDetailsModelList', 'orderDetails', 'orderDetailModelList', 'items'];
const VARIANTS: OptionNames = {
  list: ['orderDetailsVariantModels', 'orderDetailsVariants', 'variants'],
  id: ['childVariantId', 'variantId'],
  record: 'childVariantModel',
  price: ['variantPrice', 'price'],
};
const ADD_ONS: OptionNames = {
  list: ['orderDetailsAddOnModelList', 'orderDetailsAddOns', 'addOns', 'addons'],
  id: ['addonId', 'addOnId'],
  record: 'addOnModel',
  price: ['addonPrice', 'addOnPrice', 'price'],
};

const firstOf = (record: UnknownRecord, names: readonly string[]): unknown =>
  names.map((name) => record[name]).find((value) => value != null);

const optionId = (option: UnknownRecord, { id, record }: OptionNames): unknown =>
  firstOf(option, id) ?? asRecord(option[record]).id ?? option.id;

const optionIds = (line: UnknownRecord, names: OptionNames): string[] =>
  recordsIn(firstOf(line, names.list))
    .map((option) => textOf(optionId(option, names)))
    .sort();

/** The items' texts in a fixed order, or null when one of them can't be read. */
function sortedTexts(items: unknown, textFor: (item: UnknownRecord) => string | null): string[] | null {
  if (!Array.isArray(items)) return null;
  const texts = items.map((item: unknown) => (isRecord(item) ? textFor(item) : null));
  return texts.every((text) => text !== null) ? texts.sort() : null;
}

function optionTokens(line: UnknownRecord, names: OptionNames): string[] | null {
  return sortedTexts(firstOf(line, names.list) ?? [], (option) => {
    const id = optionId(option, names);
    const price = firstOf(option, names.price);
    if (id == null) return null;
    if (price == null) return `${textOf(id)}:`;
    const dollars = statedNumber(price);
    return dollars === null ? null : `${textOf(id)}:${plainCents(dollars)}`;
  });
}

/** Null for a custom line. */
export const productIdOf = (line: UnknownRecord): number | null =>
  positiveIdOf(line.productId ?? asRecord(line.productModel).id);

export const productNameOf = (line: UnknownRecord): string =>
  textOf(line.productName ?? line.name ?? asRecord(line.productModel).name);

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

/** How many of each. By product, options and notes, which every service words alike. What they cost shows in the total. */
function soldLines(order: UnknownRecord): ReadonlyMap<string, number> {
  const sold = new Map<string, number>();
  for (const line of pickSavedOrderLines(order)) {
    const text = JSON.stringify([
      productIdOf(line) ?? productNameOf(line),
      trimmedText(line.productMessage ?? line.notes),
      optionIds(line, VARIANTS),
      optionIds(line, ADD_ONS),
    ]);
    sold.set(text, (sold.get(text) ?? 0) + numberOr(line.quantity, 0));
  }
  return sold;
}

/** All that an order sells, in one text: the same for two that sell the same, in whatever order it stands. */
export function soldText(order: UnknownRecord): string {
  return [...soldLines(order)]
    .map(([text, quantity]) => `${text}×${quantity.toFixed(3)}`)
    .sort()
    .join('\n');
}

/** The service may round prices and taxes in its own way. */
const ROUNDING_CENTS = 5;

export const isSameTotal = (cents: number, otherCents: number): boolean =>
  Math.abs(cents - otherCents) <= ROUNDING_CENTS;

/** Whether the order sells all that the ticket does, and takes as much off. */
export function holdsSale(order: UnknownRecord, ticket: UnknownRecord): boolean {
  const there = soldLines(order);
  const isThere = ([text, quantity]: [string, number]) => (there.get(text) ?? 0) > quantity - 0.001;
  return [...soldLines(ticket)].every(isThere) && plainCentsOf(order.discount) >= plainCentsOf(ticket.discount);
}
