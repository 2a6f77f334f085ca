export { finalizeRldProductForCart, hasAuthoritativeProfile, type RldCartOverrides } from './finalize-for-cart';
export {
  applyCannabisDraftToModel,
  cannabisDraftFromModel,
  cannabisDraftIsComplete,
  cannabisDraftIsDirty,
  type CannabisProductDraft,
} from './product-draft';
export { isRldTypeMappingError, rldCartSetupError } from './setup-errors';
export { rldProductSetupMetadata, type RldSetupMetadata } from './setup-metadata';
export { rldTypeCategoryAutoPromptKey, shouldPromptForRldTypeCategories } from './type-category-prompt';
export { type CannabisUomOption, DEFAULT_CANNABIS_UOM_OPTIONS, mergeCannabisUomOptions } from './unit-choices';
