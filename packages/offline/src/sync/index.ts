export { synchronizeNativeCards } from './card-sync';
export { type CashSyncResult, synchronizeNativeCash } from './cash-sync';
export { awaitOrder, isAmbiguousOrderCreation, type KdsOrderSyncRecord, lookUpOrder, readOrder } from './find-order';
export { NativeOfflineSync } from './native-offline-sync';
export type { ReplayPrinting } from './replay';
export { replayQueuedOrder } from './order-replay';
export { createSyncProcessor, syncProcessor, type SyncResult } from './sync-processor';
