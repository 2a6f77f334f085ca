export { OrderPriceCorrection } from './order-price-correction';
export { RldComplianceSummary } from './rld-compliance-summary';
export { RldSaleVoidModal, type RldSaleVoidModalProps } from './rld-sale-void-modal';
