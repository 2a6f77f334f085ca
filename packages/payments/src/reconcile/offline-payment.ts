import { asRecord, isRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CardPaymentMode } from '../checkout/checkout.types';

export type StripePaymentMetadata = {
  /** Empty for an order that the service doesn't have. */
  readonly brivel_order_id: string;
  readonly brivel_store_id: string;
  readonly brivel_terminal_mode: CardPaymentMode;
  readonly brivel_offline_behavior?: 'require_online' | 'prefer_online';
  readonly brivel_offline_correlation_id?: string;
};

export const FEE_SNAPSHOT_FIELDS = [
  'feeQuoteId',
  'offlineFeePolicySnapshotId',
  'feePolicyVersion',
  'feeRuleVersion',
  'feeBasisCents',
  'processingFeeCents',
  'platformFeeExpectedCents',
  'customerChargeTotalCents',
  'feeConfidence',
] as const;

type FeeSnapshot = { readonly [Field in (typeof FEE_SNAPSHOT_FIELDS)[number]]?: string | number | null };

/** A card that was taken. */
export interface TakenCardPayment extends FeeSnapshot {
  readonly orderId: number | null;
  /** The correlation id, until Stripe has given the payment an id. */
  readonly localPaymentIntentId: string;
  readonly amountCents: number;
  /** Lower case. */
  readonly currency: string;
  readonly metadata: StripePaymentMetadata;
}

/**
 * "approved" is left to the sheet that took the card. "pending" is still on the reader, "forwarded" is with Stripe,
 * "reconciled" is on its order, "failed" is tried again.
 */
export type OfflinePaymentStatus = 'approved' | 'pending' | 'forwarded' | 'reconciled' | 'failed';

/** Times are epoch milliseconds. */
export interface StripeOfflinePayment extends TakenCardPayment {
  localPaymentIntentId: string;
  readonly ownerKey: string;
  readonly storedAt: number;
  forwardedAt: number | null;
  /** When the last submission ended, recorded or not. */
  reconciledAt: number | null;
  status: OfflinePaymentStatus;
  /** A request to record it failed, or the app ended under it. Only the order tells whether it has the payment. */
  inDoubt?: boolean;
}

export function isOfflinePayment(value: unknown): value is StripeOfflinePayment {
  const { localPaymentIntentId, status, metadata } = asRecord(value);
  return typeof localPaymentIntentId === 'string' && typeof status === 'string' && isRecord(metadata);
}

/** Names a payment that the reader stores before Stripe has given it an id. */
export const createStripeOfflineCorrelationId = (): string => device.randomUUID();
