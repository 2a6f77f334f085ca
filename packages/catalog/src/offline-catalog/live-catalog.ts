import {
  loadMobileRldCatalog,
  mobileRldCatalogCanReplaceVisibleProducts,
  type RldCatalogLoadOptions,
  type RldLiveCatalog,
} from '@brivel/regulator';

/** Gives null for a store that isn't live on the regulator's system. */
export type LoadLiveCatalog = typeof loadMobileRldCatalog;

/** The live catalog, when there is one and it may stand in for the menu. */
export async function loadUsableLiveCatalog(
  storeId: number,
  menuId: number,
  options: RldCatalogLoadOptions,
  load: LoadLiveCatalog = loadMobileRldCatalog,
): Promise<RldLiveCatalog | null> {
  // While the regulator can't be reached, the store goes on with the service's menu.
  const catalog = await load(storeId, menuId, options).catch(() => null);
  return catalog && mobileRldCatalogCanReplaceVisibleProducts(catalog) ? catalog : null;
}
