export { CartAllLabelsModal, type CartAllLabelsModalProps } from './all-labels/cart-all-labels-modal';
export { bagWeightOf } from './sheet-parts/label-choices';
export { CartLabelPrintModal, type CartLabelPrintModalProps } from './line-label/cart-label-print-modal';
