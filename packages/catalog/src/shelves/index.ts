export {
  type AddedDateGroup,
  catalogAddedAt,
  formatCatalogAddedDate,
  groupCatalogProductsByAddedDate,
} from './added-date';
export {
  applyCompletedSaleToCatalogProducts,
  isCatalogProductOutOfStock,
  mobileCartLocalStockViolation,
} from './local-stock';
export { sortCatalogProducts } from './name-order';
export {
  hasNativeProductsNeedingPrice,
  productNeedsPrice,
  productsNeedingPrice,
  resetEmptyNeedsPriceCategory,
} from './needs-price';
export { type CatalogPageOptions, filterAndPageCatalogProducts } from './product-page';
