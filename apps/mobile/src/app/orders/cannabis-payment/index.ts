export { recordSavedCannabisCashPayment } from './cash-payment';
export {
  preflightSavedCannabisOrderPayment,
  prepareCannabisOrderPayment,
  type CannabisPaymentOutcome,
} from './preflight';
export { buildSavedCannabisQuantityUpdate, type CannabisQuantityChange } from './quantity-update';
