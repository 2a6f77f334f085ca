export {
  buildBundleChoiceRows,
  bundleNeedsPicker,
  bundleQuoteSelections,
  bundleSelectionsAreComplete,
  type BundleChoice,
  type BundleChoiceRow,
  type BundleItem,
  type BundlePicks,
} from './bundle-picker';
export { getEligibleProductsForBundle, type BundleProduct, type BundleRules } from './bundle-products';
export { parseBundleRow, type ParsedBundle, type ParsedBundleProductRule } from './bundle-row';
export { BUNDLE_PICKER_COPY, bundleChoiceDetail, bundlePricingLabel, type BundlePricing } from './bundle-texts';
export { quoteBundleOffline, type BundleQuote } from './offline-quote';
export {
  assertBundlePickerBudget,
  MAX_BUNDLE_PICKER_CHOICES,
  MAX_BUNDLE_PICKER_ROWS,
  type BundleCounts,
} from './picker-budget';
