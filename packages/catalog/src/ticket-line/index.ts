export { buildCartLineFromDetail, type LineConfiguration } from './build-line';
export { type LineQuantityChange, repriceCannabisLineForQuantity } from './reprice-line';
