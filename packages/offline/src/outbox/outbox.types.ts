import type { UnknownRecord } from '@brivel/core/values';

export type OfflineOperationType =
  | 'ORDER_SAVE'
  | 'ORDER_CHECKOUT'
  | 'ORDER_PAYMENT_CAPTURE'
  | 'ORDER_UPDATE'
  | 'INVENTORY_MUTATION'
  | 'RECEIPT_SNAPSHOT';

export type OfflineOperationStatus = 'pending' | 'syncing' | 'synced' | 'failed';

/** One request that the service is still to get. */
export interface OfflineQueueOperation {
  /** Whose it is: this cashier's, at this station and drawer. `maySend` tells who else replays it. */
  readonly ownerKey: string;
  readonly id: string;
  readonly type: OfflineOperationType;
  readonly status: OfflineOperationStatus;
  readonly payload: UnknownRecord;
  readonly localOrderId: number;
  readonly serverOrderId: number | null;
  /** Made once and sent with every replay, so that the service counts them as one. */
  readonly idempotencyKey: string;
  readonly createdAt: number;
  readonly lastAttemptAt: number | null;
  readonly attemptCount: number;
  readonly error: string | null;
}

/** "save" is a ticket without payment. */
export type OfflinePaymentType = 'save' | 'cash';

export interface OfflinePaymentDetails {
  /** These three are dollars. */
  readonly cashTendered?: number;
  readonly changeDue?: number;
  readonly tipAmount?: number;
  readonly feeQuoteId?: string | null;
  readonly offlineFeePolicySnapshotId?: string | null;
  readonly feePolicyVersion?: string | null;
  readonly feeRuleVersion?: string | null;
  readonly feeBasisCents?: number | null;
  readonly processingFeeCents?: number | null;
  readonly platformFeeExpectedCents?: number | null;
  readonly customerChargeTotalCents?: number | null;
  readonly feeConfidence?: string;
  /** A cannabis sale of an older version. Its payment is never replayed. */
  readonly biotrackSalePayload?: unknown;
}

export interface OfflineOrder extends OfflinePaymentDetails {
  /** On a sale of the cash ledger, which the outbox lists but never stores. */
  readonly storageEngine?: 'native_cash';
  readonly ownerKey: string;
  readonly localId: number;
  readonly serverId: number | null;
  readonly syncStatus: 'pending' | 'synced';
  readonly idempotencyKey: string;
  readonly orderPayload: UnknownRecord;
  readonly paymentType: OfflinePaymentType;
  readonly createdAt: number;
  readonly syncedAt: number | null;
}
