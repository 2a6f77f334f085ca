export {
  type CatalogPageQuery,
  getCatalogStateForOffline,
  loadSnapshotForOffline,
  type OfflineCatalogState,
} from './catalog-pages';
export { catalogRepository } from './catalog-repository';
