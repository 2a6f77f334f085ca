export {
  mobileProductMatchesSearch,
  mobileProductSearchTexts,
  mobileRldBrowseDetails,
  mobileRldBrowseMetaLines,
  mobileRldProductSetupRequirement,
  type RldBrowseDetails,
  type RldBrowseProduct,
} from './browse-details';
export {
  resolveRldProductCardPrice,
  rldTierPriceLabel,
  rldTierPriceSource,
  type RldProductCardPrice,
  type RldProductCardPriceInput,
} from './card-price';
export { formatCannabisProductType, resolveCannabisProductType } from './inventory-type';
export {
  isRldPlaceholderName,
  rldProductDescription,
  rldProductName,
  rldProductNeedsCashierName,
  suggestedRldBulkProductName,
} from './product-name';
export {
  hasRldDisplayValue,
  isRldCannabisRecord,
  rldProductBarcode,
  cannabisContentUnit,
  withRldCannabisAliases,
} from './rld-record';
export { rldProductSearchText } from './search-text';
