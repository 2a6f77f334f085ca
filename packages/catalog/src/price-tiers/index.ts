export { outletCatalogApi } from './outlet-catalog-api';
export { embeddedProductPriceTier, loadProductPriceTierForRecord, type ProductPriceTier } from './product-tier';
export { createPriceTierFollower, type PriceTierLoad, priceTierStatus, type PriceTierStatus } from './tier-follower';
export { useProductPriceTier } from './use-product-price-tier';
