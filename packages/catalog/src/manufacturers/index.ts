export {
  formatManufacturerName,
  groupProductsByManufacturer,
  MANUFACTURER_ACRONYMS,
  type ManufacturerGroup,
  manufacturerNameKey,
} from './names';
export {
  type ManufacturerChange,
  manufacturerOptions,
  productManufacturer,
  validateManufacturerChanges,
} from './change-plan';
export { type ManufacturerSaveResult, saveManufacturerChanges } from './save-changes';
