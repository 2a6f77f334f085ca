/*
 * Turns an untyped service row into a ParsedBundle that pricing, labels and the picker can rely
 * on, or into null. The id, the required quantity and the slots are checked first, and a pack
 * picked by the cashier must also fit the picker's row limit. Product rules, category rules and
 * price tiers are treated more leniently: an unusable entry is dropped and the rest of the bundle
 * stands. Slots and options without an id get their position, counted from 1.
 */
import {
  asList,
  clamp,
  isRecord,
  numberOr,
  recordsIn,
  textOf,
  withoutAbsent,
  type UnknownRecord,
} from '@brivel/core/values';
import type {
  BundleCategoryRule,
  BundleDealType,
  BundlePriceTier,
  BundlePricingMode,
  BundleSlot,
  BundleSlotOption,
} from '@brivel/records';
import { optionalNumber } from '../payload-values';
import { bundlePickerRefusal, hasValidSelectionCounts, isWholeAtLeast } from './picker-budget';

export interface ParsedBundleProductRule {
  productId: number;
  /** As the service sent them; no rule reads them. */
  minQty?: unknown;
  maxQty?: unknown;
}

/** A pack that the cashier picks, or a deal that applies by itself. */
export interface ParsedBundle {
  id: number;
  name: string;
  /**
   * Charged as it stands in FIXED mode; the other modes work out their price from tiers or a
   * percentage.
   */
  fixedPrice: number;
  /** The first product rule's product, else the bundle's own id. */
  productId: number;
  /** Variants whose charge a threshold rate includes. */
  includedVariantIds: number[];
  /** The number of items in a bundle without slots. */
  requiredQuantity: number;
  productRules: ParsedBundleProductRule[];
  categoryRules: BundleCategoryRule[];
  pricingMode: BundlePricingMode;
  dealType: BundleDealType;
  /** Ascending by `minQuantity`. */
  priceTiers: BundlePriceTier[];
  /** Hundredths of a percent off the components' prices. */
  discountBps: number;
  /**
   * Empty for a bundle whose items are counted by `requiredQuantity` and picked from all eligible
   * products.
   */
  slots: BundleSlot[];
  /**
   * The row object itself, not a copy, so a change to one shows in the other.
   */
  raw: UnknownRecord;
}

function parseOption(option: UnknownRecord, position: number): BundleSlotOption {
  // A quantity of 0 or less becomes 1, so an option stands for at least something.
  const quantity = numberOr(option.quantity, 0);
  return withoutAbsent({
    id: optionalNumber(option.id) ?? position,
    productId: optionalNumber(option.productId),
    categoryId: optionalNumber(option.categoryId),
    quantity: quantity > 0 ? quantity : 1,
    priceAdjustment: numberOr(option.priceAdjustment, 0),
  });
}

function parseSlot(slot: UnknownRecord, position: number): BundleSlot {
  // Number() leaves unreadable text as NaN, which the later count check refuses, while a missing
  // count falls back to 1. A missing maximum follows the minimum but is at least 1: minimum 3
  // gives 3, minimum 0 gives 1.
  const minSelections = Number(slot.minSelections ?? 1);
  return {
    id: optionalNumber(slot.id) ?? position,
    name: textOf(slot.name ?? `Choice ${position}`),
    minSelections,
    maxSelections: Number(slot.maxSelections ?? Math.max(1, minSelections)),
    options: asList(slot.options).flatMap((option, index) => (isRecord(option) ? parseOption(option, index + 1) : [])),
  };
}

/** Null when any slot is unusable: selling the bundle without it would sell another bundle. */
function parseSlots(list: unknown): BundleSlot[] | null {
  const entries = asList(list);
  // Checked before parsing, because dropping a null entry would shift the positions that serve as
  // ids and hide a missing choice.
  if (!entries.every(isRecord)) return null;
  const slots = entries.map((slot, index) => parseSlot(slot, index + 1));
  return slots.every(hasValidSelectionCounts) ? slots : null;
}

function parseProductRules(list: unknown): ParsedBundleProductRule[] {
  // A missing product id becomes 0, and the filter then drops the rule.
  return recordsIn(list)
    .map(({ productId, minQty, maxQty }) => withoutAbsent({ productId: numberOr(productId, 0), minQty, maxQty }))
    .filter((rule) => rule.productId > 0);
}

function parseCategoryRules(list: unknown): BundleCategoryRule[] {
  return recordsIn(list).flatMap((rule) => {
    const categoryId = optionalNumber(rule.categoryId);
    return categoryId === undefined ? [] : { categoryId };
  });
}

function parsePriceTiers(list: unknown): BundlePriceTier[] {
  const tiers = recordsIn(list).flatMap((tier) => {
    // Floored before the range check: 2.9 counts as 2, while 0.5 becomes 0 and the tier is
    // dropped.
    const minQuantity = Math.floor(numberOr(tier.minQuantity, 0));
    const unitPrice = optionalNumber(tier.unitPrice);
    // A unit price of 0 is kept; only a missing or negative one drops the tier.
    if (minQuantity < 1 || unitPrice === undefined || unitPrice < 0) return [];
    return withoutAbsent({ id: optionalNumber(tier.id), minQuantity, unitPrice });
  });
  // The sort is stable, so tiers with the same minimum keep the service's order, and the offline
  // quote takes the last of them.
  return tiers.sort((a, b) => a.minQuantity - b.minQuantity);
}

function parsePricingMode(value: unknown): BundlePricingMode {
  const mode = textOf(value).toUpperCase();
  // The match ignores case, and any unknown mode is priced as FIXED.
  return mode === 'THRESHOLD_RATE' || mode === 'VOLUME_TIER' || mode === 'SUM_MINUS_PERCENT' ? mode : 'FIXED';
}

/** Reads the service's row or a `ProductBundle`. Null when it can't be sold as it stands. */
export function parseBundleRow(row: unknown): ParsedBundle | null {
  if (!isRecord(row)) return null;
  const id = numberOr(row.id, 0);
  // A missing quantity means 1, but one that is present and not whole, such as 2.5, makes the row
  // unusable instead of being rounded.
  const requiredQuantity = Number(row.requiredQuantity ?? 1);
  const slots = parseSlots(row.slots);
  if (id <= 0 || !isWholeAtLeast(requiredQuantity, 1) || !slots) return null;

  const dealType = textOf(row.dealType).toUpperCase() === 'AUTOMATIC_QUANTITY' ? 'AUTOMATIC_QUANTITY' : 'BUNDLE';
  // An automatic deal needs no picker, so it may require 129 items where a picked pack may not.
  // Its slot counts have already been checked above.
  if (dealType === 'BUNDLE' && bundlePickerRefusal({ requiredQuantity, slots })) return null;

  const productRules = parseProductRules(row.productRules);
  // The discount is clamped rather than refused, so 12,000 becomes 10,000, which is 100% off.
  // Fractions survive the clamp.
  return {
    id,
    name: textOf(row.name ?? 'Bundle'),
    fixedPrice: numberOr(row.fixedPrice, 0),
    productId: productRules[0]?.productId ?? id,
    includedVariantIds: asList(row.includedVariantIds)
      .map(Number)
      .filter((variantId) => isWholeAtLeast(variantId, 1)),
    requiredQuantity,
    productRules,
    categoryRules: parseCategoryRules(row.categoryRules),
    pricingMode: parsePricingMode(row.pricingMode),
    dealType,
    priceTiers: parsePriceTiers(row.priceTiers),
    discountBps: clamp(numberOr(row.discountBps, 0), 0, 10_000),
    slots,
    raw: row,
  };
}
