import { categoryDisplayName } from '@brivel/api';
import {
  asRecord,
  numberOr,
  recordsIn,
  statedNumber,
  textOf,
  type UnknownRecord,
  withoutAbsent,
} from '@brivel/core/values';
import type { PosCategory, PosProduct } from '@brivel/records';
import { keptFlag, keptIds, keptList, keptNumber, keptNumberOrText, keptText, recordOrNull } from './members';
import { mapProductPricing, untieredCashPrice } from './pricing';

const SALES_FLOOR = 'SALES';

/** What the register's product and the offline catalog's read alike. */
export function productBasics(product: UnknownRecord) {
  return {
    id: Number(product.id),
    name: textOf(product.name),
    description: textOf(product.shortDescription),
    stockRoom: textOf(product.stockRoom ?? SALES_FLOOR),
    quantity: statedNumber(product.quantity),
    catalogActive: keptFlag(product.catalogActive) ?? null,
    snoozeActiveUntil: keptNumberOrText(product.snoozeActiveUntil) ?? null,
    cannabisClassification: keptText(product.cannabisClassification),
    productCannabisModel: recordOrNull(product.productCannabisModel ?? product.productCannabis),
    productCannabis: recordOrNull(product.productCannabis),
  };
}

function mapProduct(product: UnknownRecord): PosProduct {
  const basics = productBasics(product);
  const price = untieredCashPrice(product);
  const pricing = mapProductPricing(product);
  return withoutAbsent({
    ...basics,
    createdDate: keptNumberOrText(product.createdDate),
    freeItem: keptFlag(product.freeItem),
    categoryId: numberOr(asRecord(product.categoryModel).id || product.categoryId, 0),
    dineInOnly: keptFlag(product.dineInOnly),
    allowedOrderTypeIds: keptIds(product.allowedOrderTypeIds),
    special: keptFlag(product.special),
    linkedSpecialProductIds: keptIds(product.linkedSpecialProductIds),
    workingDayModels: keptList(product.workingDayModels),
    price,
    adultUsePrice: price,
    medicalPrice: statedNumber(product.medicalPrice),
    cashPrice: price,
    cardPrice: pricing.cardPrice,
    pricing,
    imageUrl: keptText(product.imageLink),
    active: product.active !== false && basics.stockRoom === SALES_FLOOR,
  });
}

/** Every product in its order, the inactive ones too: whoever shows them filters by `active`. */
export function mapProducts(products?: unknown): PosProduct[] {
  return recordsIn(products).map(mapProduct);
}

function mapCategory(category: UnknownRecord): PosCategory {
  return withoutAbsent({
    id: Number(category.id),
    name: categoryDisplayName(category),
    activeProductsCount: keptNumber(category.activeProductsCount),
    parentCategoryId: keptNumber(category.parentCategoryId),
    sequence: statedNumber(category.sequence) ?? Number.MAX_SAFE_INTEGER,
  });
}

/** The active categories in the order in which they are shown. */
export function mapCategories(categories?: unknown): PosCategory[] {
  return recordsIn(categories)
    .filter((category) => category.active !== false)
    .map(mapCategory)
    .sort((a, b) => a.sequence - b.sequence || a.name.localeCompare(b.name));
}
