import {
  loadMobileRldCatalog,
  mobileRldCatalogCanReplaceVisibleProducts,
  type RldCatalogLoadOptions,
  type RldLiveCatalog,
} from '@brivel/regulator';
import { catalogEdits } from './catalog-edits';
import { placeHere } from './catalog-place';
import { changedRecords } from './product-change';

/** Gives null for a store that isn't live on the regulator's system. */
export type LoadLiveCatalog = typeof loadMobileRldCatalog;

/** The products of a live catalog as they are now: it is kept for a while, and may have been read before the last edits. */
export const productsWithEdits = (storeId: number, menuId: number, { products, readAt }: RldLiveCatalog) =>
  changedRecords(products, catalogEdits.since(placeHere(storeId, menuId), readAt));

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
