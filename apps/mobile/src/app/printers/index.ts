export { ReceiptPrinterHelp, type ReceiptPrinterHelpProps } from './receipt-help/receipt-printer-help';
export { PrinterDiagnosticsScreen } from './diagnostics/printer-diagnostics-screen';
export { PreprintedLabelStockSettings } from './preprinted-label-stock-settings';
export { PrintersScreen } from './settings/printers-screen';
export { PrintTemplateModeCard } from './template-mode/print-template-mode-card';
