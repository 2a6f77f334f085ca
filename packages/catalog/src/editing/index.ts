export { catalogEditRepository } from './catalog-edit-repository';
export { canEditCatalog, type CatalogEditorRoles } from './edit-permission';
export {
  type CatalogMenu,
  type EditorCategory,
  normalizeAddOnGroups,
  normalizeAddOns,
  normalizeBundles,
  normalizeCategories,
  normalizeMenus,
  normalizePriceTiers,
  normalizeProducts,
  normalizeVariantGroups,
  normalizeVariants,
} from './editor-lists';
export type { EditorProductOptions } from './editor-products';
export type { ManagerPriceApproval } from './product-saves';
