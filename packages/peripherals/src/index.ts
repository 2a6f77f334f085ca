// Scanners, licences, scales. The camera's view is in `@brivel/peripherals/views`.
export type { BarcodeFormat, BarcodeScan } from './camera/barcode-scan';
export * from './licenses';
export * from './scales';
export * from './wedge';
