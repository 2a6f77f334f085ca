export { createOfflineOrderQueue, offlineOrderQueue, type OfflineOrderQueue } from './order-outbox';
export type {
  OfflineOperationStatus,
  OfflineOperationType,
  OfflineOrder,
  OfflinePaymentDetails,
  OfflinePaymentType,
  OfflineQueueOperation,
} from './outbox.types';
export { createSentLines, sentLines } from './sent-lines';
