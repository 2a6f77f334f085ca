export type { PrintCustomerReceipt } from './customer-receipt';
export * from './delivery-breakdown';
export { receiptSurroundings, templatePayload } from './receipt-paper';
export {
  prepareHostedReceiptDocument,
  printCustomerReceipt,
  printHostedCustomerReceipt,
  printRenderedBridgeReceipt,
  printSampleCustomerReceipt,
  runConfiguredReceiptPrint,
} from './receipt-printing';
export type * from './request.types';
