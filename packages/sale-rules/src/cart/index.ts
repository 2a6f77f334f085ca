export { addonCountIn, countedAddonName } from './addon-name';
export {
  allocateBundleUnitPrices,
  buildBundleParentChildLines,
  bundlePerUnitPrice,
  type BundleChild,
} from './bundle-lines';
export {
  addConfiguredCartLine,
  addProductToCart,
  computeCartItemCount,
  removeCartLine,
  replaceConfiguredCartLine,
  updateCartLineDiscount,
  updateCartLineQuantity,
} from './cart-changes';
export { newLineId, randomCharacters, type LineIdSource } from './line-id';
export {
  calculateCartLinePricing,
  computeCartLineGrossSubtotal,
  computeCartLineSubtotal,
  computeCartLineUnitPrice,
  PENNY_PRICE_LABEL,
  pennyPriceDiscount,
  resolveCartLineDiscount,
  type LinePricing,
  type LinePricingInput,
  type PricedCartLine,
} from './line-pricing';
export { createCartLineItem, createCustomKeypadLine, deepCopyCartLineItem, type CartProduct } from './new-lines';
export { keepPennyMinimums, withPennyMinimum } from './penny-minimum';
