export { CartAllLabelsModal, type CartAllLabelsModalProps } from './all-labels/cart-all-labels-modal';
export { CartLabelPrintModal, type CartLabelPrintModalProps } from './line-label/cart-label-print-modal';
