export { loadNativeHistoryProduct } from './history-product';
export { createNativeCustomerHistoryReorder, type CustomerHistoryReorderOptions } from './history-reorder';
export { nativeHistoryBarcode, prepareNativeHistoryReorder, type HistoryReorderPlan } from './reorder-plan';
