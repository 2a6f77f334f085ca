export type { PrintCustomerReceipt } from './customer-receipt';
export * from './delivery-breakdown';
export {
  prepareHostedReceiptDocument,
  printCustomerReceipt,
  printHostedCustomerReceipt,
  printRenderedBridgeReceipt,
  printSampleCustomerReceipt,
  runConfiguredReceiptPrint,
} from './receipt-printing';
export type * from './request.types';
