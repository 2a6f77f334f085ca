export type { StopStarScanner } from './scanner-session';
export {
  describeNativePrintFailure,
  nativePrinterSdkError,
  StarLanPrintError,
  type NativePrinterSdkError,
  type PrintDiagnostic,
} from './star-errors';
export {
  openStarLanDrawer,
  printStarLabelDocument,
  printStarLanCannabisLabel,
  printStarLanRawData,
  printStarLanReceipt,
  probeStarLanPrinter,
  sendStarLanRawDataOrTcp,
  startStarLanBarcodeScanner,
} from './star-lan';
export type * from './star.types';
