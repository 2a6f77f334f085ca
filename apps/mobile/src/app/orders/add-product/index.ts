export type { AddProductToOrderModalProps } from './add-product-flow';
export { AddProductToOrderModal } from './add-product-to-order-modal';
export { OrderProductSheet } from './order-product-sheet';
