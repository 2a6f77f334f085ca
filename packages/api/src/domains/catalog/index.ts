export { CATALOG_BULK_EDIT_DEFAULT_REASON } from './audit-reason';
export {
  buildBulkModifyProductPriceRequest,
  bulkProductPriceConfirmationMessage,
  normalizeBulkProductPriceChange,
  type BulkModifyProductPriceRequest,
  type BulkProductPriceChange,
} from './bulk-price';
export {
  buildBulkCannabisProductUpdatePayload,
  CANNABIS_BULK_EDITABLE_FIELDS,
  normalizeBulkUpdateCannabisProductsRequest,
  normalizeCannabisQuantityUpdateRequest,
  type BulkCannabisCompliancePatch,
  type BulkUpdateCannabisProductsRequest,
  type CannabisQuantityUpdateRequest,
} from './cannabis-requests';
export type { BulkCannabisUpdateFailure, BulkCannabisUpdateResult } from './cannabis-updates';
export { createCatalogDomain, type CatalogDomain } from './catalog';
export type { CategoryListOptions } from './categories';
export {
  buildCatalogCategoryAdminPayload,
  catalogCategoryHasChildren,
  catalogCategoryParentCandidates,
  type CategoryEditorInput,
  type CategoryPayload,
  type CategoryPayloadResult,
} from './category-admin';
export {
  CATEGORY_AVAILABILITY_ALL_DAY,
  CATEGORY_AVAILABILITY_COPY,
  CATEGORY_AVAILABILITY_TIME_OPTIONS,
} from './category-availability';
export { CATEGORY_ADMIN_COPY } from './category-copy';
export {
  CATEGORY_WEEKDAYS,
  categoryDayNamesForEveryDay,
  categoryDayNamesUseOneName,
  categoryWeekdayLabel,
  normalizeCategoryDayNameOverrides,
  type CategoryDayNameOverrides,
  type CategoryWeekday,
} from './category-day-names';
export { categoryDisplayName, populatedCatalogCategories, type CatalogCategory } from './category-display';
export type {
  BundleSelection,
  CatalogPageRequest,
  VariantFilter,
  VariantMappingOptions,
  VariantPageRequest,
} from './modifiers';
export {
  productPriceTierId,
  productPriceTierUpdate,
  productReleaseStatusForEditor,
  toggleCatalogIdSelection,
  type ProductReleaseStatus,
} from './product-editor';
export type {
  BoughtTogetherQuery,
  MostPopularQuery,
  ProductPageRequest,
  RegisterProductPageRequest,
} from './product-queries';
export { serializeCatalogProductUpdatePayload, withCannabisFields } from './product-update-payload';
export type { PosCatalogOptions, ProductTagDefinition } from './products';
export { sharedToppingAddCopy, sharedToppingAddSuccessMessage, type SharedToppingCounts } from './shared-topping-copy';
export { tenantDateKey } from './tenant-date-key';
