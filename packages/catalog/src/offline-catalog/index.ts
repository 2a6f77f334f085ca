export type { CatalogSyncResult } from './catalog-pass';
export { catalogSyncService } from './catalog-sync-service';
export { type CatalogUpdatedEvent, notifyCatalogUpdated, onCatalogUpdated } from './catalog-updates';
export type { ProductDetailSyncResult } from './product-details';
export type { CachedCatalogCategory, CachedCatalogProduct, CatalogCacheMeta } from './stored-catalog';
