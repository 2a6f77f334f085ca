export { createOfflineOrderQueue, offlineOrderQueue, type OfflineOrderQueue } from './order-outbox';
export type {
  OfflineOperationStatus,
  OfflineOperationType,
  OfflineOrder,
  OfflinePaymentDetails,
  OfflinePaymentType,
  OfflineQueueOperation,
} from './outbox.types';
export { sendCreation } from './creation';
export { sellerHeaders } from './operations';
export {
  type Creation,
  type CreationRoute,
  createSentLines,
  creationKey,
  hasPayment,
  isSameSale,
  sentLines,
} from './sent-lines';
