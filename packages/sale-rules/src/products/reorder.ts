/*
 * Rebuilds the choices of an earlier order line from the product as it is now, and prices one unit
 * of it. The product is first cut down to its available variants and parsed. Variants and add-ons
 * are then restored from that one parsed detail, while the list price is read from the raw product
 * record. Every availability test goes through one predicate bound to a single instant, so the
 * steps can't disagree about the time. Null from any step makes the whole line null.
 */
import { asList, asRecord, isRecord, numberOr, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';
import { addonCountIn } from '../cart/addon-name';
import { sumOf } from '../money';
import { isAvailableAt, type UnreadAvailability } from '../stock/availability';
import { variantModelOf } from './option-payloads';
import { parseProductDetail, type ParsedProductDetail } from './product-detail';
import {
  buildInitialVariantSelection,
  selectedVariantCharges,
  validateVariantSelection,
  type VariantSelection,
} from './variant-selection';
import { weightTierForQuantity } from './weight-tiers';

export interface RestoredVariant {
  groupId: number;
  variantId: number;
  name: string;
  price: number;
  defaultSelected: boolean;
}

export interface RestoredAddon {
  addonId: number;
  name: string;
  price: number;
  quantity: number;
}

/** An earlier line's choices at today's prices, not rounded. */
export interface RestoredHistoryLine {
  /** After the product's own discount, before its options. */
  basePrice: number;
  unitPrice: number;
  variantSelections: RestoredVariant[];
  addonSelections: RestoredAddon[];
  lineNote?: string;
}

type IsAvailable = (record: UnreadAvailability) => boolean;

/** The product with only the variants that can be had now; null when its options can't be trusted to be complete. */
function currentDetail(product: UnknownRecord, isAvailable: IsAvailable): ParsedProductDetail | null {
  if (product.__historyGraphUnverified === true) return null;
  // A missing list passes only beside a count of exactly 0. An absent count, or the text "0",
  // gives null, because the product may have options that the record doesn't carry.
  if (!Array.isArray(product.productVariantGroups) && product.variantsCount !== 0) return null;
  if (!Array.isArray(product.productAddOnList) && product.addonsCount !== 0) return null;

  // Unavailable variants go before parsing, so neither a past choice nor a default can land on one
  // later. Groups and add-ons stay in; selectionOf and restoreAddons test those themselves.
  const productVariantGroups = recordsIn(product.productVariantGroups).map((group) => ({
    ...group,
    productVariants: recordsIn(group.productVariants).filter(
      (variant) => isAvailable(variant) && isAvailable(variantModelOf(variant)),
    ),
  }));
  const detail = parseProductDetail({ ...product, productVariantGroups });
  if (!detail) return null;
  if (Number(product.variantsCount) > 0 && detail.variantGroups.length === 0) return null;
  if (Number(product.addonsCount) > 0 && detail.addons.length === 0) return null;

  // A group without minSelections counts as requiring one. The check is needed because
  // validateVariantSelection skips a group with no active variants, so a required group emptied by
  // the filter above would otherwise pass.
  const required = detail.variantGroups.filter((group) => isAvailable(group) && (group.minSelections ?? 1) > 0);
  return required.every((group) => group.productVariants.length > 0) ? detail : null;
}

function selectionOf(detail: ParsedProductDetail, past: UnknownRecord, isAvailable: IsAvailable) {
  const pastVariants = asList(past.variants ?? past.orderDetailsVariantModels ?? past.orderDetailsVariants);
  // With no variants recorded, today's initial selection stands in. restoreVariants still
  // validates it, so a required group with several variants and no default gives null.
  if (pastVariants.length === 0) return buildInitialVariantSelection(detail);

  const selection: VariantSelection = {};
  for (const variant of pastVariants.map(asRecord)) {
    const variantId = Number(variant.childVariantId ?? variant.variantId);
    const groupId = Number(variant.groupId ?? variant.variantGroupId ?? 0);
    // The variant must fit exactly one available group. Without a group id (0), variant 7 found in
    // groups 1 and 2 is ambiguous and gives null; with group id 2 it goes into group 2.
    const [group, ...rivals] = detail.variantGroups
      .filter((candidate) => isAvailable(candidate) && (groupId === 0 || candidate.id === groupId))
      .filter((candidate) => candidate.productVariants.some(({ variantModelId }) => variantModelId === variantId));
    if (!group || rivals.length > 0) return null;
    // Repeats are kept, so that isValidChoice sees [7, 7] and refuses it instead of one choice
    // being lost.
    selection[group.id] = [...(selection[group.id] ?? []), variantId];
  }
  return selection;
}

function restoreVariants(
  detail: ParsedProductDetail,
  past: UnknownRecord,
  isAvailable: IsAvailable,
): RestoredVariant[] | null {
  const selection = selectionOf(detail, past, isAvailable);
  if (!selection || !validateVariantSelection(detail, selection)) return null;
  return selectedVariantCharges(detail, selection).map(({ groupId, child, price }) => ({
    groupId,
    variantId: child.variantModelId,
    name: child.name,
    price,
    defaultSelected: child.defaultSelected,
  }));
}

function restoreAddons(
  detail: ParsedProductDetail,
  pastLine: UnknownRecord,
  isAvailable: IsAvailable,
): RestoredAddon[] | null {
  const pastAddons = asList(pastLine.addOns ?? pastLine.addons ?? pastLine.orderDetailsAddOnModelList)
    .map(asRecord)
    .map((addon) => ({
      id: Number(addon.addonId ?? addon.addOnId),
      quantity: addon.quantity,
      name: textOf(addon.addonName ?? addon.name),
    }));
  const defaults = detail.addons
    .filter((addon) => addon.defaultSelected)
    .map(({ id }) => ({ id, quantity: 1, name: '' }));

  const chosen: RestoredAddon[] = [];
  for (const { id, name, ...past } of pastAddons.length > 0 ? pastAddons : defaults) {
    const addon = detail.addons.find((candidate) => candidate.id === id && isAvailable(candidate));
    const quantity = Number(past.quantity ?? addonCountIn(name, addon?.name ?? ''));
    const repeated = chosen.some(({ addonId }) => addonId === id);
    // A repeated id is refused rather than summed, and so are quantities such as 0, 1.5 or
    // unreadable text.
    if (!addon || repeated || !Number.isInteger(quantity) || quantity < 1) return null;
    chosen.push({ addonId: id, name: addon.name, price: addon.price, quantity });
  }
  return chosen;
}

function fitsAddonGroup(group: UnknownRecord, chosen: readonly RestoredAddon[]): boolean {
  if (group.active === false) return true;
  const members = recordsIn(group.productAddOns ?? group.productAddOnList ?? group.addons);
  const memberIds = members.map((member) => Number(member.id ?? asRecord(member.addOnModel).id));
  // Counts distinct add-ons, not units: one add-on taken three times counts as 1 against the
  // limits.
  const count = chosen.filter(({ addonId }) => memberIds.includes(addonId)).length;
  const most = Number(group.maxSelections ?? (group.multiSelected === false ? 1 : Infinity));
  return !(count < Number(group.minSelections ?? 0) || count > most);
}

/** Today's price of one unit at this quantity, before the product's discount. */
function listPrice(product: UnknownRecord, quantity: number): number | null {
  const tiers = recordsIn(product.priceTierModelList);
  const embedded = isRecord(product.priceTierModel) ? product.priceTierModel : undefined;
  const tierId = numberOr(product.priceTierId ?? embedded?.id ?? tiers[0]?.id, 0);
  const tier = tiers.find(({ id }) => Number(id) === tierId) ?? embedded;
  // A tier that is named must be found and active. Otherwise weightTierForQuantity would return
  // null and basePrice would be charged in its place.
  if (tierId > 0 && (!tier || tier.active === false)) return null;

  const price = weightTierForQuantity(tier, quantity, product.saleUnit)?.unitPrice ?? Number(product.basePrice);
  // A price of zero counts only with freeItem exactly true. A missing basePrice becomes NaN and
  // gives null.
  const sellable = Number.isFinite(price) && (price > 0 || (price === 0 && product.freeItem === true));
  return sellable ? price : null;
}

/**
 * A line of an earlier order, rebuilt against the product as it is now. Null whenever anything no longer matches
 * exactly: a reorder must never quietly change what the guest gets.
 */
export function restoreHistorySelections(
  currentProduct: unknown,
  historyLine: unknown,
  quantity: number,
  now = Date.now(),
): RestoredHistoryLine | null {
  const product = asRecord(currentProduct);
  const past = asRecord(historyLine);
  if (!Number.isFinite(quantity) || quantity <= 0 || past.bundleId != null) return null;

  const isAvailable: IsAvailable = (record) => isAvailableAt(record, now);
  const detail = currentDetail(product, isAvailable);
  if (!detail) return null;

  const variantSelections = restoreVariants(detail, past, isAvailable);
  const addonSelections = restoreAddons(detail, past, isAvailable);
  const price = listPrice(product, quantity);
  // The price is compared with null because 0 is valid for a free item. Empty selections are
  // arrays, hence truthy, and pass.
  if (!variantSelections || !addonSelections || price === null) return null;
  if (!recordsIn(product.productAddOnGroups).every((group) => fitsAddonGroup(group, addonSelections))) return null;

  const basePrice = price * (1 - detail.discountPercentage / 100);
  const variants = sumOf(variantSelections, (variant) => variant.price);
  // With a price of 10, a 20% discount, a variant at 1.50 and two of an add-on at 0.50, this is 8
  // + 1.50 + 1.00 = 10.50. The discount leaves the options alone.
  const unitPrice = basePrice + variants + sumOf(addonSelections, (addon) => addon.price * addon.quantity);
  if (!Number.isFinite(unitPrice) || unitPrice < 0) return null;

  const lineNote = [past.productMessage, past.lineNote].find((note) => typeof note === 'string');
  return { basePrice, unitPrice, variantSelections, addonSelections, ...(lineNote !== undefined && { lineNote }) };
}
