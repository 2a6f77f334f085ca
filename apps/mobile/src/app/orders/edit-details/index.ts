export type { OrderCheckoutFieldsModalProps } from './details-flow';
export { OrderCheckoutFieldsModal } from './order-checkout-fields-modal';
