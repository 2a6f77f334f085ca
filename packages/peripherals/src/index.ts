// Scanners, licences, scales. The camera's view is in `@brivel/peripherals/views`.
export type { BarcodeFormat, BarcodeScan } from './camera/barcode-scan';
export * from './inventory';
export * from './licenses';
export * from './printer-scanner';
export * from './scales';
export * from './setup';
export * from './wedge';
