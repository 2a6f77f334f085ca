/*
 * Turns a product payload into a single shape with fixed defaults, which the selection and pricing
 * code can read without further checks. `parseProductDetail` refuses a payload without a positive
 * id, then parses groups and add-ons, reading wrapped and flat entries through the helpers of
 * `option-payloads`. A flat list of options is first reduced to plain options and then sent
 * through the same group parser as real groups. Nothing here applies a discount or drops inactive
 * entries; both are left to the caller.
 */
import {
  asRecord,
  isRecord,
  numberOr,
  recordsIn,
  textOf,
  type UnknownRecord,
  withoutAbsent,
} from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { optionalNumber } from '../payload-values';
import {
  addonModelOf,
  parseAvailability,
  variantModelIdOf,
  variantModelOf,
  type ParsedAvailability,
} from './option-payloads';

export interface ParsedVariant extends ParsedAvailability {
  variantModelId: number;
  name: string;
  variantPrice: number;
  defaultSelected: boolean;
}

export interface ParsedVariantGroup extends ParsedAvailability {
  /** 0 for the group that is made up for a flat list of options. */
  id: number;
  name: string;
  multiSelected: boolean;
  /**
   * Null when the payload gives no usable number; it doesn't mean that the group is optional. An
   * explicit 0 does.
   */
  minSelections: number | null;
  maxSelections: number | null;
  /** Prices all of the product's choices, in every group, by the two topping fields. */
  special: boolean;
  maxIncludedToppings?: number;
  pricePerExtraTopping?: number;
  productVariants: ParsedVariant[];
}

export interface ParsedAddon extends ParsedAvailability {
  id: number;
  name: string;
  price: number;
  defaultSelected: boolean;
}

export interface ParsedAddonGroup extends ParsedAvailability {
  id: number;
  name: string;
  multiSelected: boolean;
  productAddOns: ParsedAddon[];
}

/** A product in one form, whichever of the service's several it came in. */
export interface ParsedProductDetail {
  id: number;
  name: string;
  /** Before the discount and any options. */
  basePrice: number;
  shortDescription?: string;
  discountPercentage: number;
  variantGroups: ParsedVariantGroup[];
  addonGroups: ParsedAddonGroup[];
  /** Every add-on once, whether in a group or not. */
  addons: ParsedAddon[];
  cannabisClassification?: unknown;
  productCannabisModel: CannabisRecord | null;
}

export interface VariantOption {
  id: number;
  name: string;
  price: number;
}

/**
 * A missing or non-numeric id becomes NaN and fails. Zero passes, whereas variants need a positive
 * id.
 */
function hasNumericId(record: UnknownRecord): boolean {
  return Number.isFinite(Number(record.id));
}

function parseVariant(entry: UnknownRecord): ParsedVariant {
  // Price and default belong to the link between product and variant, while name and availability
  // belong to the model. For a flat entry both are the same record.
  const model = variantModelOf(entry);
  return {
    variantModelId: variantModelIdOf(entry),
    name: textOf(model.variantName ?? model.name ?? 'Option'),
    variantPrice: numberOr(entry.variantPrice ?? entry.price, 0),
    defaultSelected: Boolean(entry.defaultSelected),
    ...parseAvailability(model),
  };
}

function parseVariantGroup(group: UnknownRecord): ParsedVariantGroup {
  // The selection limits become null when absent, but the topping fields stay undefined and are
  // left out of the result.
  return withoutAbsent({
    id: Number(group.id),
    name: textOf(group.name ?? 'Toppings'),
    multiSelected: Boolean(group.multiSelected),
    minSelections: optionalNumber(group.minSelections) ?? null,
    maxSelections: optionalNumber(group.maxSelections) ?? null,
    ...parseAvailability(group),
    special: Boolean(group.special),
    maxIncludedToppings: optionalNumber(group.maxIncludedToppings),
    pricePerExtraTopping: optionalNumber(group.pricePerExtraTopping),
    productVariants: recordsIn(group.productVariants)
      .map(parseVariant)
      .filter((variant) => variant.variantModelId > 0),
  });
}

/** The options of a product that lists them without groups. */
export function extractVariantOptions(payload: unknown): VariantOption[] {
  const { variantModelList, productVariantModelList, variants } = asRecord(payload);
  // The first of the three that is an array is used, even if it is empty; the lists are not
  // combined.
  const entries = recordsIn([variantModelList, productVariantModelList, variants].find(Array.isArray));
  const options = entries.map((entry) => {
    const model = variantModelOf(entry);
    return {
      id: variantModelIdOf(entry),
      name: textOf(model.variantName ?? model.name ?? entry.name ?? 'Option'),
      price: numberOr(entry.variantPrice ?? entry.price, 0),
    };
  });
  // Also drops options whose id is NaN.
  return options.filter((option) => option.id > 0);
}

function parseVariantGroups(product: UnknownRecord): ParsedVariantGroup[] {
  // Groups without a numeric id are skipped, and if none remain the flat list is tried.
  const groups = recordsIn(product.productVariantGroups).filter(hasNumericId);
  if (groups.length > 0) return groups.map(parseVariantGroup);

  const options = extractVariantOptions(product);
  if (options.length === 0) return [];
  // Several choices are allowed because a flat list says nothing about limits. Id 0 is the key
  // under which a selection for this group is stored.
  return [parseVariantGroup({ id: 0, name: 'Options', multiSelected: true, productVariants: options })];
}

function parseAddons(list: unknown): ParsedAddon[] {
  const entries = recordsIn(list).filter((entry) => hasNumericId(addonModelOf(entry)));
  return entries.map((entry) => {
    const model = addonModelOf(entry);
    // The link's price comes before the model's: a link at 2 around a model priced 9 gives 2.
    return {
      id: Number(model.id),
      name: textOf(model.addOnName ?? model.name ?? 'Add-on'),
      price: numberOr(entry.addOnPrice ?? model.addOnPrice ?? model.price, 0),
      defaultSelected: Boolean(entry.defaultSelected),
      ...parseAvailability(model),
    };
  });
}

function parseAddonGroup(group: UnknownRecord): ParsedAddonGroup {
  return {
    id: Number(group.id),
    name: textOf(group.name ?? 'Add-ons'),
    multiSelected: Boolean(group.multiSelected),
    ...parseAvailability(group),
    productAddOns: parseAddons(group.productAddOns),
  };
}

/** Null for what is no product. Every other missing or malformed field takes its default. */
export function parseProductDetail(payload: unknown): ParsedProductDetail | null {
  if (!isRecord(payload)) return null;
  const id = numberOr(payload.id, 0);
  // `numberOr` turns an unreadable id into 0, so "x" is refused here along with 0, while "3" is
  // accepted as 3.
  if (id <= 0) return null;

  const addonGroups = recordsIn(payload.productAddOnGroups).filter(hasNumericId).map(parseAddonGroup);
  // Grouped add-ons come first because the filter below keeps the first entry for each id. Add-on
  // 7 at 2 in a group and at 5 in the plain list is kept at 2; in the other order its price would
  // change.
  const listed = [...addonGroups.flatMap((group) => group.productAddOns), ...parseAddons(payload.productAddOnList)];
  return withoutAbsent({
    id,
    name: textOf(payload.name ?? 'Product'),
    basePrice: numberOr(payload.basePrice, 0),
    shortDescription: payload.shortDescription == null ? undefined : textOf(payload.shortDescription),
    discountPercentage: numberOr(payload.discountPercentage, 0),
    variantGroups: parseVariantGroups(payload),
    addonGroups,
    addons: listed.filter((addon) => listed.find((first) => first.id === addon.id) === addon),
    cannabisClassification: payload.cannabisClassification,
    productCannabisModel: [payload.productCannabisModel, payload.productCannabis].find(isRecord) ?? null,
  });
}
