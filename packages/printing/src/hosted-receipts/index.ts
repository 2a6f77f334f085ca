export { validateRenderedReceipt, type RenderedBridgeReceipt } from './bridge-receipt';
export { validateHostedCustomerReceipt, type HostedReceiptDocument } from './hosted-document';
export type { HostedCustomerReceiptRequest, SampleReceiptRequest } from './hosted-receipts';
export type { PreparedHostedReceipt } from './prepare-document';
