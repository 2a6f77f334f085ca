import { brivelApi } from '@brivel/api';
import { asRecord } from '@brivel/core/values';
import { listedRecords, requireProduct } from '../product/product-facts';
import { listReply } from '../start-data/list-reply';
import {
  type CatalogMenu,
  normalizeAddOnGroups,
  normalizeAddOns,
  normalizeBundles,
  normalizeCategories,
  normalizeMenus,
  normalizePriceTiers,
  normalizeVariantGroups,
  normalizeVariants,
  toCatalogMenu,
} from './editor-lists';
import { fetchProducts, fetchProductsIncludingInactive } from './editor-products';

const { catalog } = brivelApi;

const TAGS_NOT_LOADED = 'The strain tags could not be loaded.';

/** Never fails: a menu that can't be read is called by its number. */
async function fetchMenu(menuId: number): Promise<CatalogMenu | null> {
  const { id, name } = asRecord(await catalog.fetchMenuById(menuId).catch(() => null));
  const menu = toCatalogMenu({ id: id ?? menuId, name });
  return Number.isFinite(menu.id) ? menu : null;
}

export const editorReads = {
  fetchMenus: async () => normalizeMenus(await catalog.fetchMenuList()),
  fetchMenu,
  fetchCategories: async (menuId: number, includeInactive = true) =>
    normalizeCategories(await catalog.fetchCategories(menuId, { includeInactive }), menuId),

  fetchProducts,
  fetchProductsIncludingInactive,
  /** Past every cache: what is built on it replaces the whole product. */
  fetchProduct: async (productId: number) => requireProduct(await catalog.fetchProductByIdFresh(productId)),
  fetchProductTagDefinitions: async () =>
    listedRecords(listReply(await catalog.fetchProductTagDefinitions(), TAGS_NOT_LOADED)),
  fetchProductTags: async (productId: number) =>
    listedRecords(listReply(await catalog.fetchProductTags(productId), TAGS_NOT_LOADED)),

  fetchAddOns: async (menuId: number) => normalizeAddOns(await catalog.fetchAddOnsForMenu(menuId)),
  fetchAddOnGroups: async (menuId: number) => normalizeAddOnGroups(await catalog.fetchAddOnGroupsForMenu(menuId)),
  fetchVariants: async (menuId: number) => normalizeVariants(await catalog.fetchVariantsForMenu(menuId)),
  fetchVariantGroups: async (menuId: number) => normalizeVariantGroups(await catalog.fetchVariantGroupsForMenu(menuId)),
  fetchVariantGroupUsage: catalog.fetchVariantGroupUsage,
  fetchPriceTiers: async (menuId: number) => normalizePriceTiers(await catalog.fetchPriceTiersForMenu(menuId)),

  fetchBundles: async (menuId: number) => normalizeBundles(await catalog.fetchBundlesForMenu(menuId)),
  /** Null also when it can't be read. */
  fetchBundle: async (bundleId: number) => (await catalog.fetchBundleById(bundleId).catch(() => null)) ?? null,
};
