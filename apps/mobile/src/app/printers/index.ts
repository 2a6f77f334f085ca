export { ReceiptPrinterHelp, type ReceiptPrinterHelpProps } from './receipt-help/receipt-printer-help';
