export { formatPackageContent } from './package-content';
export { type CannabisProduct, productCannabisRecord, productMenuId, requireProduct } from './product-facts';
export { readReviewedRestaurantMenuMetadata } from './reviewed-metadata';
