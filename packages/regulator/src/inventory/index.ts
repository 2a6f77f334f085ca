export {
  assertRldImportedProductsVisible,
  formatRldUnmappedProductDeactivationNotice,
  type RldImportedProduct,
} from './import-checks';
export { applyRldLocalStock, recordRldLocalSale, type RldLocalStock, type RldSoldLine } from './local-stock';
export {
  countDistinctLiveRldInventoryProducts,
  scopeProductsForMobileRldInventory,
  selectCatalogProductsForLiveRldInventory,
  selectRldCatalogProductsForAdministration,
} from './matching';
export {
  hasExplicitRldInventoryMapping,
  hasLiveRldInventoryMapping,
  isRldCatalogProductAvailable,
  type RldCatalogProduct,
} from './product-stock';
