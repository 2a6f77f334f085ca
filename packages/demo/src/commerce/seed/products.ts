/*
 * Builds the categories and products that a new demo state starts with, for a plain menu or for
 * the dispensary. Both ways number categories and products from 1 by position and fill the common
 * members through the same product builder. The dispensary then overrides what differs and
 * attaches a cannabis record, which lacks a compliance profile when the product still awaits
 * setup. The state's creation and the seeded sales rely on that difference to tell which products
 * can be sold.
 */
import type { DemoBusinessType } from '@brivel/core';
import { asList, asRecord } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { DEMO_PRODUCT_TAGS, tagsWithIds } from '../catalog/product-tags';
import { DAY_MS, type DemoCategory, demoMoney, type DemoProduct, demoTenantName, priceFields, YEAR_MS } from '../state';
import {
  DEMO_CANNABIS_STOCK,
  type DemoCannabisEntry,
  localDemoCannabisCatalog,
  regulatorInventory,
} from './cannabis-catalog';

export interface SeededCatalog {
  readonly categories: DemoCategory[];
  readonly products: DemoProduct[];
}

/** A product outside the state's rules. */
export interface ProductRow {
  readonly name: string;
  readonly description: string;
  readonly price: number;
  /** The place of its category in the list of names, from 1. */
  readonly categoryId: number;
  /** One of these has to be chosen. The first is, until somebody chooses another. */
  readonly choice?: { readonly name: string; readonly options: readonly string[] };
}

/**
 * The part that both kinds of product share. A caller may pass an object with more members, since
 * only these four are read.
 */
interface ProductBasics {
  readonly name: string;
  readonly description: string;
  readonly price: number;
  readonly categoryId: number;
}

/**
 * The id is the position plus 1, which is what allows a category to be looked up by its id minus
 * 1.
 */
function categoriesNamed(names: readonly string[], businessType: DemoBusinessType): DemoCategory[] {
  return names.map((name, index) => ({
    id: index + 1,
    name,
    sequence: index + 1,
    active: true,
    menuId: 1,
    parent: null,
    parentCategoryId: null,
    workingDayModels: [],
    tenantName: demoTenantName(businessType),
  }));
}

/**
 * The defaults describe an active, unregulated product with 100 in stock. Callers spread the
 * result first and put their own members after it, so the order of the spreads decides which value
 * stands.
 */
function plainProduct(id: number, basics: ProductBasics, categories: DemoCategory[], seededAt: number): DemoProduct {
  const { name, description, price, categoryId } = basics;
  // Ids count from 1 and the array from 0. An id outside the list gives undefined, and the product
  // then has no category model and no tenant name.
  const category = categories[categoryId - 1];
  return {
    id,
    categoryId,
    name,
    description,
    shortDescription: description,
    longDescription: description,
    ...priceFields(price),
    active: true,
    catalogActive: true,
    stockRoom: 'SALES',
    menuId: 1,
    tenantName: category?.tenantName,
    categoryModel: category,
    sequence: id,
    ref: id,
    soldByWeight: false,
    saleUnit: null,
    quantity: 100,
    createdDate: seededAt,
    modifiedDate: seededAt,
    releasedAt: seededAt,
    unitCost: demoMoney(price * 0.3),
    costSource: 'MANUAL',
    favorite: 0,
    loyaltyPointsRequired: 0,
    freeItem: false,
    special: false,
    releaseStatus: 'RELEASED',
    workingDayModels: [],
    productImages: [],
    addOnIds: [],
    variantMappings: [],
    productAddOnList: [],
    productAddOnGroups: [],
    hasModifiers: false,
    productVariantGroups: [],
    controlledTags: [],
    productCannabisModel: null,
  };
}

/**
 * Exactly one option, the first, is selected by default, and no option changes the price. New
 * objects are made on each call, so dishes that share one choice constant do not share variants.
 */
function variantGroup({ name, options }: NonNullable<ProductRow['choice']>) {
  const productVariants = options.map((variantName, index) => ({
    id: index + 1,
    variantPrice: 0,
    defaultSelected: index === 0,
    variantModel: { id: index + 1, variantName, active: true },
  }));
  return { id: 1, name, active: true, multiSelected: false, productVariants };
}

export function seedPlainCatalog(
  categoryNames: readonly string[],
  rows: readonly ProductRow[],
  seededAt: number,
): SeededCatalog {
  // The tenant name is fixed to the restaurant's here, whatever names and rows are passed in.
  const categories = categoriesNamed(categoryNames, 'restaurant');
  // The choice is taken out so that it does not reach the product as a member. Only a row with a
  // choice replaces the default of no modifiers and no variant groups.
  const products = rows.map(({ choice, ...basics }, index) => ({
    ...plainProduct(index + 1, basics, categories, seededAt),
    ...(choice && { hasModifiers: true, productVariantGroups: [variantGroup(choice)] }),
  }));
  return { categories, products };
}

/**
 * Turns a catalog entry into the record of one particular state. The effects and the compliance
 * profile are copied because the catalog is a single module-wide list, and a change in one state
 * would otherwise show up in the next.
 */
function cannabisRecordOf(entry: DemoCannabisEntry, productId: number, seededAt: number): CannabisRecord {
  const record = entry.productCannabisModel;
  // Only what the regulator would know is given, with no compliance profile. The state's creation
  // takes that absence as the sign that the product is pending.
  if (!record) {
    return {
      ...regulatorInventory(productId),
      rldProductType: 'Cannabis Packaged',
      rldSaleUnit: 'pkg',
      rldQuantityMustBeWholeNumber: true,
    };
  }
  // Used both as a timestamp and, cut to its first ten characters, as a UTC date in year-month-day
  // form.
  const expirationDate = seededAt + YEAR_MS;
  return {
    ...record,
    effects: [...asList(record.effects)],
    complianceProfile: { ...asRecord(record.complianceProfile) },
    expirationDate,
    harvestDate: seededAt - 90 * DAY_MS,
    rldExpirationDate: new Date(expirationDate).toISOString().slice(0, 10),
  };
}

export function seedCannabisCatalog(seededAt: number): SeededCatalog {
  // A Set keeps the order of first appearance. The five regulated types come first, so the
  // category of the products awaiting setup becomes number 6.
  const categoryNames = [...new Set(localDemoCannabisCatalog.map((entry) => entry.categoryName))];
  const categories = categoriesNamed(categoryNames, 'cannabis');
  const products = localDemoCannabisCatalog.map((entry, index) => {
    const id = index + 1;
    const isSetUp = entry.productCannabisModel !== null;
    const categoryId = categoryNames.indexOf(entry.categoryName) + 1;
    // A product awaiting setup is entered at price 0, which also makes its unit cost 0, and stays
    // inactive without tags or a medical price. Tags go round in turn by index: the first product
    // gets tag 1, and the count starts again after the last tag.
    return {
      ...plainProduct(id, { ...entry, categoryId, price: isSetUp ? entry.price : 0 }, categories, seededAt),
      active: isSetUp,
      catalogActive: isSetUp,
      // The register sells a patient nothing that has no medical price.
      ...(isSetUp && { medicalPrice: entry.price }),
      soldByWeight: entry.soldByWeight,
      saleUnit: entry.saleUnit,
      quantity: DEMO_CANNABIS_STOCK,
      controlledTags: isSetUp ? tagsWithIds([(index % DEMO_PRODUCT_TAGS.length) + 1]) : [],
      productCannabisModel: cannabisRecordOf(entry, id, seededAt),
    };
  });
  return { categories, products };
}
