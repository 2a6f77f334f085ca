export {
  type CatalogPageQuery,
  getCatalogStateForOffline,
  loadSnapshotForOffline,
  type OfflineCatalogState,
} from './catalog-pages';
export { catalogRepository, type CatalogRepository } from './catalog-repository';
