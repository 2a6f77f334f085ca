import { cashierApi } from '@brivel/api';
import { catalogSyncService, listReply } from '@brivel/catalog';
import { asRecord, recordsIn, statedNumber } from '@brivel/core/values';
import {
  applyMobileRldBrowseStock,
  loadMobileRldCatalog,
  mobileRldCatalogCanReplaceVisibleProducts,
} from '@brivel/regulator';
import { DEFAULT_PAGE_SIZE } from '../ticket';
import { loadWorkspaceStage as stage } from './bootstrap-error';

interface MenuQuery {
  readonly storeId: number;
  readonly menuId: number;
  readonly isCannabis: boolean;
  readonly refresh: boolean;
}

/** Only what is in memory already: the register doesn't wait for the regulator to open. */
async function heldLiveCatalog({ storeId, menuId }: MenuQuery) {
  // The menu's own products serve instead.
  const catalog = await loadMobileRldCatalog(storeId, menuId, { background: true }).catch(() => null);
  return catalog && mobileRldCatalogCanReplaceVisibleProducts(catalog) ? catalog : null;
}

function readMenuPage({ menuId, refresh }: MenuQuery, categoryId: number | null): Promise<unknown[]> {
  const page = { menuId, pageIndex: 0, pageSize: DEFAULT_PAGE_SIZE, search: '', refresh };
  const { getProducts, getProductsByCategory } = cashierApi.menu;
  const read = async (reply: Promise<unknown>) => listReply(await reply, 'The reply could not be read.');
  return categoryId === null
    ? stage('menu products', () => read(getProducts(page)))
    : stage('menu category products', () => read(getProductsByCategory({ ...page, categoryId })));
}

/** The menu's categories and the first products of the first one, in the service's own records. */
export async function loadFirstMenuPage(query: MenuQuery): Promise<{ categories: unknown; products: unknown }> {
  const { storeId, menuId, isCannabis, refresh } = query;
  const menuCategories = await stage('menu categories', () => cashierApi.menu.getCategories(menuId, refresh));
  const live = isCannabis ? await heldLiveCatalog(query) : null;
  const categories = live?.categories?.length ? live.categories : menuCategories;
  const firstId = statedNumber(recordsIn(categories).find(({ active }) => active !== false)?.id);

  if (live) {
    const inFirst = catalogSyncService
      .productsWithEdits(storeId, menuId, live)
      .filter(
        (product) =>
          firstId === null || statedNumber(asRecord(product.categoryModel).id ?? product.categoryId) === firstId,
      );
    return { categories, products: inFirst.slice(0, DEFAULT_PAGE_SIZE) };
  }

  const page = await readMenuPage(query, firstId);
  if (!isCannabis) return { categories, products: page };
  const products = await stage('RLD browse stock', () => applyMobileRldBrowseStock(storeId, menuId, recordsIn(page)));
  return { categories, products };
}
