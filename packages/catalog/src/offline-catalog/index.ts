export type { CatalogSyncResult } from './catalog-pass';
export { catalogSyncService, type ProductDetailSyncResult } from './catalog-sync-service';
export {
  type CatalogUpdatedEvent,
  notifyCatalogUpdated,
  notifyProductsEdited,
  onCatalogUpdated,
  onProductsEdited,
  type ProductsEditedEvent,
} from './catalog-updates';
export { keptOptions } from './complete-detail';
export { changedProducts } from './product-change';
export { type OfflineBootstrapRecord, savedStartData } from './saved-start-data';
export type { CachedCatalogCategory, CachedCatalogProduct, CatalogCacheMeta } from './stored-catalog';
