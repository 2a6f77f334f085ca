// Labels as text for a printer. Nothing here reads a setting, or sends or stores anything. The fitted layout, the
// bitmaps and the logos are not offered: within this package, import them by file.

export { appendCorbelleElmCoveBranding } from './cannabis/brandings';
export {
  cannabinoidLines,
  cannabisLicenseText,
  cannabisLotValue,
  cannabisValue,
  cannabisWeightValue,
  valueOrBlank,
} from './cannabis/field-texts';
export { createFittedCannabisZpl } from './cannabis/fitted-cannabis';
export { createBarcodeZPLData, createZPLDataRaw } from './cannabis/fixed-cannabis';
export { buildStarLabelDocument } from './cannabis/star-cannabis-label';
export { createSmallCannabisLabelSet } from './cannabis/sticker-set';
export { materializeUniversalSymbol, renderUniversalSymbol, rotateUniversalSymbol } from './cannabis/symbol-drawing';
export {
  DEFAULT_UNIVERSAL_SYMBOL_PLACEMENT,
  hasUniversalSymbolMarker,
  universalSymbolMarker,
  universalSymbolPlacementForJob,
  universalSymbolSize,
  uprightUniversalSymbolSlot,
  type UniversalSymbolPlacement,
} from './cannabis/universal-symbol';
export { addCannabisComplianceBlock } from './cannabis/warnings';
export { createGoDexDt2xCannabisZpl, createWideCannabisZpl } from './cannabis/wide-cannabis';
export { CANNABIS_COMPLIANCE_LINES, type ComplianceLine } from './compliance-lines';
export * from './jobs/cannabis-defaults';
export * from './jobs/cart-labels';
export * from './jobs/food-prep';
export * from './jobs/label-jobs';
export { formatLabelDate } from './label-date';
export { isCannabisLabelJob, labelOf } from './label-kind';
export {
  goDexPrintHeadWidthDots,
  hasTwoInchZebraHead,
  isGoDexDt2x,
  isGoDexLabelPrinter,
  isSupportedZplLabelPrinter,
  labelPrinterName,
  labelPrintHeadWidthDots,
  resolveLabelPrinterDpi,
  type LabelPrinterDpi,
} from './label-printer';
export type * from './label.types';
export { validateStarLabelDocument, type StarLabelDocument, type StarLabelOperation } from './star-label-document';
export { fourInchStockWidthDots, isLabelSize } from './stock/label-stock';
export * from './stock/stock-profile';
export * from './stock/tenant-rules';
export { createCouponZpl } from './text/coupon';
export { createRestaurantFoodPrepZPLData } from './text/fixed-food-prep';
export { createPlainTextZPLData, createRestaurantZPLData } from './text/fixed-text';
export { createLandscapeTextZpl } from './text/landscape-text';
export { getToppings } from './text/text-rows';
export { buildZplFromJob, buildZplFromJobRaw } from './zpl-by-size';
export { buildZplForPrinter } from './zpl-for-printer';
export { dt2xCode128Barcode } from './zpl/code128';
export { repeatZpl } from './zpl/fields';
export { labelDpiScale, scaleZplForDpi } from './zpl/resolution';
export { labelTextScale, scaledFont } from './zpl/text-size';
export { rotateLandscapeZplForGoDex } from './zpl/turning';
export { wrapCorbelleLabelText } from './zpl/word-wrap';
