/** A dispensary's catalog as the regulator's inventory allows it, in the service's records. */
export interface LiveCatalog {
  readonly categories?: readonly unknown[] | null;
  readonly products: readonly unknown[];
}

export interface LiveCatalogSource<Catalog extends LiveCatalog = LiveCatalog> {
  /** Null for a store that isn't live on the regulator's system. */
  load(storeId: number, menuId: number, options: { refresh: true; assertScope: () => void }): Promise<Catalog | null>;
  canReplaceVisibleProducts(catalog: Catalog): boolean;
}

let source: LiveCatalogSource | null = null;

/** For the app's entry. Without a source, every store's catalog is the service's menu. */
export function registerLiveCatalogSource<Catalog extends LiveCatalog>(given: LiveCatalogSource<Catalog> | null): void {
  source = given;
}

/** The live catalog, when there is one and it may stand in for the menu. */
export async function loadUsableLiveCatalog(
  storeId: number,
  menuId: number,
  assertScope: () => void,
): Promise<LiveCatalog | null> {
  const live = source;
  if (!live) return null;
  // While the regulator can't be reached, the store goes on with the service's menu.
  const catalog = await live.load(storeId, menuId, { refresh: true, assertScope }).catch(() => null);
  return catalog && live.canReplaceVisibleProducts(catalog) ? catalog : null;
}
