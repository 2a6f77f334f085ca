import {
  asList,
  asRecord,
  filledTexts,
  numberOr,
  recordsIn,
  trimmedText,
  type UnknownRecord,
} from '@brivel/core/values';
import type { SavedOrderLine } from '@brivel/records';
import { isRldGramSale } from '../coupons/sale-weight';
import { roundPlainCurrency, sumOf } from '../money';

const LINE_KEYS = ['items', 'orderDetailsModelList', 'orderDetails', 'orderDetailModelList'];

/** The service's records keep their lines under different names. The first list that holds one counts. */
export function pickSavedOrderLines(rawOrder: unknown): UnknownRecord[] {
  const order = asRecord(rawOrder);
  return LINE_KEYS.map((key) => recordsIn(order[key])).find((lines) => lines.length > 0) ?? [];
}

/** A number, a text that states one, or null, which the service sends for 0. Anything else is no number. */
export function savedNumber(value: unknown): number | undefined {
  const readable = value === null || typeof value === 'number' || typeof value === 'string';
  return readable ? numberOr(value, undefined) : undefined;
}

export const savedVariants = (line: UnknownRecord) =>
  recordsIn(line.orderDetailsVariantModels ?? line.orderDetailsVariants);

export const savedAddOns = (line: UnknownRecord) =>
  recordsIn(line.orderDetailsAddOnModelList ?? line.orderDetailsAddOns);

export const savedQuantity = (line: UnknownRecord): number => Math.max(0, savedNumber(line.quantity) ?? 0);

function isWeighed(line: UnknownRecord): boolean {
  return !Number.isInteger(savedQuantity(line)) || isRldGramSale(line.productCannabisModel ?? line.productCannabis);
}

const isInDeal = (line: UnknownRecord) => (line.allocatedUnitPrice ?? line.bundleQuotedTotal) != null;

/** Only the price of a weight and that of a deal have parts of a cent. All other goods cost what their price says. */
export const mayLoseCents = (line: UnknownRecord): boolean => isWeighed(line) || isInDeal(line);

/** What one unit costs after the line's discount. Here null means no discount, not a price of 0. */
export function savedDiscountedPrice(line: UnknownRecord): number | undefined {
  return savedNumber(line.priceAfterCoupon ?? line.discountedPrice ?? undefined);
}

/** One unit with its variants and add-ons, before any discount. Not rounded. */
export function savedOrderItemUnitPrice(line: UnknownRecord): number {
  const basePrice = savedNumber(line.basePrice);
  if (basePrice === undefined) {
    return Math.max(0, savedNumber(line.originalUnitPrice) ?? savedNumber(line.unitPrice) ?? 0);
  }
  const variants = sumOf(savedVariants(line), (variant) => savedNumber(variant.variantPrice ?? variant.price) ?? 0);
  const addOns = sumOf(savedAddOns(line), (addOn) => savedNumber(addOn.addonPrice ?? addOn.price) ?? 0);
  return Math.max(0, basePrice + variants + addOns);
}

function modifiersOf(line: UnknownRecord): string[] {
  const stated = filledTexts(asList(line.modifiers));
  if (stated.length > 0) return stated;
  return filledTexts([
    ...savedVariants(line).map((variant) => variant.childVariantName ?? variant.variantName),
    ...savedAddOns(line).map((addOn) => addOn.addonName ?? addOn.name),
  ]);
}

/** Mapping a mapped line changes nothing. */
export function mapSavedOrderItem(line: UnknownRecord): SavedOrderLine {
  const { modifiers: _readAnew, ...sent } = line;
  const name = trimmedText(line.name ?? line.productName) || 'Item';
  const quantity = savedQuantity(line);
  const unitPrice = savedOrderItemUnitPrice({ ...line, unitPrice: line.unitPrice ?? line.basePrice ?? line.price });
  const discounted = savedDiscountedPrice(line);
  const total =
    discounted === undefined ? (savedNumber(line.totalPrice) ?? unitPrice * quantity) : discounted * quantity;
  const modifiers = modifiersOf(line);
  return {
    ...sent,
    id: savedNumber(line.id) ?? 0,
    name,
    productName: typeof line.productName === 'string' ? line.productName : name,
    quantity,
    orderDetailsVariantModels: savedVariants(line),
    orderDetailsAddOnModelList: savedAddOns(line),
    unitPrice,
    totalPrice: roundPlainCurrency(total),
    ...(modifiers.length > 0 && { modifiers }),
  };
}
