export {
  ensureAndroidBluetoothPrintPermission,
  ensureUsbPrinterPermission,
  USB_PERMISSION_DENIED_MESSAGE,
} from './attached-printers';
export type { PrintDiagnosticEvent, PrintObserver, PrintPhase } from './diagnostics';
export * from './ios-printing';
export { decodePrintBase64 } from './print-base64';
export { brivelPrinterEvents, getBrivelEscPosPrinter } from './printer-module';
export { sendTcpBuffer } from './raw-tcp';
export { transportEscPosReceipt, transportEscPosToAllByteTargets } from './receipt-transport';
export { createReceiptPrintRetryTarget } from './retry-target';
export { chooseTransport, selectReceiptTransport } from './transport-choice';
export type * from './transport.types';
