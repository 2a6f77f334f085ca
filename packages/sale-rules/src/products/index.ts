export {
  filterMenuBoardProductsForBusiness,
  isMenuBoardLocationEligible,
  isMenuBoardProductEligible,
  type MenuBoardProduct,
} from './menu-board';
export { enrichProductPayload } from './menu-options';
export { resolveProductCardImageSrc } from './product-image';
export {
  extractVariantOptions,
  parseProductDetail,
  type ParsedAddon,
  type ParsedAddonGroup,
  type ParsedProductDetail,
  type ParsedVariant,
  type ParsedVariantGroup,
  type VariantOption,
} from './product-detail';
export {
  restoreHistorySelections,
  type RestoredAddon,
  type RestoredHistoryLine,
  type RestoredVariant,
} from './reorder';
export {
  createScheduleEvaluation,
  isCategoryAvailableNow,
  isProductAvailableOnDay,
  storeTimeZoneOrDefault,
  type Scheduled,
  type ScheduleEvaluation,
  type WorkingDayModel,
  type WorkingHoursModel,
} from './schedules';
export {
  canMixVariantQuantities,
  variantQuantityPlans,
  variantQuantityTotal,
  type MixableGroup,
  type VariantQuantities,
  type VariantQuantityPlan,
} from './variant-quantities';
export {
  buildInitialVariantSelection,
  computeWebLineUnitPrice,
  getChild,
  selectedVariantCharges,
  validateVariantSelection,
  type VariantCharge,
  type VariantSelection,
} from './variant-selection';
export {
  filterProductsForPos,
  isProductPosVisible,
  productVisibility,
  resolveGroupCategoryIdForAllView,
  type CategorizedProduct,
  type ListedProduct,
  type PosVisibilityOptions,
  type ScheduledCategory,
} from './visibility';
export {
  WEIGHT_PRICE_STEPS,
  weightTierForQuantity,
  weightTierGramsPerUnit,
  weightTierSaleUnit,
  weightTierSteps,
  withWeightTierScale,
  type PriceTierRecord,
  type WeightPriceStep,
  type WeightSaleUnit,
  type WeightTier,
} from './weight-tiers';
export {
  CANNABIS_EFFECTS,
  CANNABIS_TERPENES,
  cannabisProductProfile,
  cannabisProductProfileError,
  cannabisProductProfilePayload,
  TERPENE_UNITS,
  type CannabisProductProfile,
  type CannabisProductProfilePayload,
} from './cannabis-product-profile';
export {
  isVirtualPosCategory,
  POS_CATEGORY_NEEDS_PRICE,
  POS_VIRTUAL_CATEGORY_KEYPAD,
  POS_VIRTUAL_CATEGORY_PACK_DEALS,
} from './register-categories';
