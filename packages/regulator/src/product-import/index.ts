export { importKey as rldImportKey } from './import-scope';
export { rldImportError } from './import-words';
export type {
  RldImportFailure,
  RldImportJob,
  RldImportReview,
  RldImportSelection,
  RldProductImporterHooks,
} from './import.types';
export { mobileRldImportName, needsRldProfileRepair, rldProductsAwaitingImport } from './pending-rows';
export { createRldProductImporter, isRldImportRunning, type RldProductImporter } from './product-importer';
export {
  discoverMobileRldImports,
  getMobileRldImportScope,
  mobileRldProductImporter,
  mobileRldReviewStore,
  removeMobileRldReviewRow,
  setMobileRldReviewOpen,
  startMobileRldImport,
} from './rld-imports';
