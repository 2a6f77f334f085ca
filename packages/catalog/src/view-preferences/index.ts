export {
  type CannabisCatalogView,
  CATALOG_VIEW_CACHE_MS,
  CATALOG_VIEW_SETTLE_TIMEOUT_MS,
  type CatalogViewer,
  type CatalogViewFlow,
  createCatalogViewFlow,
} from './catalog-view-flow';
export type { CatalogViewStorage } from './stored-view';
export { useCannabisCatalogView } from './use-cannabis-catalog-view';
export {
  CANNABIS_CARD_CATEGORY_NAVIGATION,
  CANNABIS_CATALOG_ALPHABETICAL,
  CANNABIS_CATALOG_VIEW,
  type CardCategoryNavigation,
  catalogPreferenceKey,
  type CatalogViewApi,
  type CatalogViewMode,
  type CatalogViewPreference,
  resolveCatalogView,
} from './view-settings';
