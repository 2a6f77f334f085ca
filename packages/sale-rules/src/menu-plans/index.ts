export {
  canCopyCombinationPlate,
  combinationPlatePlan,
  combinationPlateReady,
  copyCombinationPlate,
  plateOptionName,
  selectCombinationPlateOption,
  type CombinationPlatePlan,
} from './combination-plates';
export { applyFriesSideUpgrade, parseFriesSideUpgrade, type FriesSideUpgrade } from './fries-upgrade';
export {
  restaurantMenuProductCopy,
  type MenuCopyOptions,
  type MenuCopyProduct,
  type MenuProductCopy,
} from './menu-copy';
export type { PlanProduct } from './plan-options';
export { tacoPackagePlan, tacoPackagePlatePlan, type TacoPackagePlan } from './taco-package';
export {
  copyTacoPackagePlate,
  setTacoPackageCounts,
  tacoPackageCounts,
  tacoPackageReady,
  type TacoChoiceKind,
  type TacoCounts,
} from './taco-selection';
export { velmarPosCatalogProducts, type TenantMenuPlanConfig } from './tenant-menus';
