// The room's views, apart from its index so that a sale can use scales and licences without loading a screen.
export { BarcodeScannerView, type BarcodeScannerViewProps } from './camera/barcode-scanner-view';
