export type { ProductBrowserItem, ProductBrowserProps } from './browser/browser-props';
export { ProductBrowser } from './browser/product-browser';
export { RldProductSetupModal } from './cannabis-setup/rld-product-setup-modal';
export { ManufacturerManager, type ManufacturerManagerProps } from './manufacturers/manufacturer-manager';
export { formatProductPrice } from './price-label';
export { ProductDetailModal } from './product-sheet/product-detail-modal';
export type { ProductDetailModalProps } from './product-sheet/sheet-props';
