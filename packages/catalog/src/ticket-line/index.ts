export { buildCartLineFromDetail, type LineConfiguration, restrictionOf } from './build-line';
export { type LineQuantityChange, repriceCannabisLineForQuantity } from './reprice-line';
