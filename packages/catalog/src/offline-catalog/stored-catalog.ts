import { mobileProductMatchesSearch } from '@brivel/cannabis';
import { offlineStorage } from '@brivel/core';
import {
  asList,
  asRecord,
  isRecord,
  numberOr,
  statedNumber,
  textOf,
  type UnknownRecord,
  withoutAbsent,
} from '@brivel/core/values';
import { device } from '@brivel/device';
import type { PosProduct } from '@brivel/records';
import { productBasics } from '../start-data/products';

/** The category as it came, with these four always there. */
export interface CachedCatalogCategory {
  readonly id: number;
  readonly name: string;
  readonly menuId: number;
  readonly sequence: number;
  readonly [member: string]: unknown;
}

/** Enough to find a product, not to sell it: `price` is the base price, and `active` ignores the stock room. */
export type CachedCatalogProduct = Pick<
  PosProduct,
  keyof ReturnType<typeof productBasics> | 'price' | 'categoryId' | 'active' | 'imageUrl'
>;

export interface CatalogCacheMeta {
  readonly storeId: number;
  readonly menuId: number;
  readonly lastSyncedAt: number;
  readonly isOfflineReady: boolean;
  readonly categoryCount: number;
  readonly productCount: number;
}

export function catalogKeys(storeId: number, menuId: number) {
  const catalog = `catalog:${storeId}:${menuId}`;
  return {
    categories: `${catalog}:categories`,
    products: `${catalog}:products`,
    meta: `${catalog}:meta`,
    deals: `${catalog}:deals`,
    detailPrefix: `${catalog}:product:`,
    /** Which version of each product its detail belongs to, and when it was read. */
    detailLog: `${catalog}:detail-log`,
    /** The edits that the saved start data doesn't hold yet. */
    editPrefix: `${catalog}:edit:`,
  };
}

export const tellNotKept = (error: unknown) =>
  device.log.warn("The device's copy of the catalog could not be changed.", error);

export function toCachedCategory(category: UnknownRecord, menuId: number): CachedCatalogCategory {
  return {
    ...category,
    id: Number(category.id),
    name: textOf(category.name),
    menuId: statedNumber(category.menuId) ?? menuId,
    sequence: numberOr(category.sequence, 0),
  };
}

export function toCachedProduct(product: UnknownRecord): CachedCatalogProduct {
  return withoutAbsent({
    ...productBasics(product),
    price: numberOr(product.basePrice, 0),
    categoryId: numberOr(asRecord(product.categoryModel).id ?? product.categoryId, 0),
    active: product.active !== false,
    imageUrl: textOf(product.imageLink) || undefined,
  });
}

// Only a catalog pass writes these entries, so one mark each is enough to tell them from a damaged one.
const isCategory = (value: unknown): value is CachedCatalogCategory => isRecord(value) && 'menuId' in value;
const isProduct = (value: unknown): value is CachedCatalogProduct => isRecord(value) && 'categoryId' in value;
const isMeta = (value: unknown): value is CatalogCacheMeta => isRecord(value) && 'lastSyncedAt' in value;

export async function getMeta(storeId: number, menuId: number): Promise<CatalogCacheMeta | null> {
  const meta = await offlineStorage.get(catalogKeys(storeId, menuId).meta);
  return isMeta(meta) ? meta : null;
}

export async function getCachedCategories(storeId: number, menuId: number): Promise<CachedCatalogCategory[]> {
  return asList(await offlineStorage.get(catalogKeys(storeId, menuId).categories)).filter(isCategory);
}

export async function getCachedProducts(storeId: number, menuId: number): Promise<CachedCatalogProduct[]> {
  return asList(await offlineStorage.get(catalogKeys(storeId, menuId).products)).filter(isProduct);
}

/** Category 0, or none, means every category. */
export async function searchCachedProducts(
  storeId: number,
  menuId: number,
  search: string,
  categoryId?: number | null,
): Promise<CachedCatalogProduct[]> {
  const products = await getCachedProducts(storeId, menuId);
  return products.filter(
    (product) => (!categoryId || product.categoryId === categoryId) && mobileProductMatchesSearch(product, search),
  );
}
