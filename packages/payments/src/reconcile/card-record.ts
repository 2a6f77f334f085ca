import { asRecord, isRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { CardPaymentMode } from '../checkout/checkout.types';
import { TERMINAL_OFFLINE_LIMITS } from '../terminal/terminal-service';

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

/** A card, as it is asked for. */
export interface TakenCardPayment extends FeeSnapshot {
  readonly orderId: number | null;
  /** The correlation id, until Stripe has given the payment an id. */
  readonly localPaymentIntentId: string;
  readonly amountCents: number;
  /** How much of it is tip. Unknown, the service takes the order's whole tip. */
  readonly tipCents?: number;
  /** How many card payments its order listed before, when the hosted page asked for it. */
  readonly earlierCards?: number;
  /** Lower case. */
  readonly currency: string;
  readonly metadata: StripePaymentMetadata;
}

/**
 * What is known of a card; README.md tells its life.
 * - "asked": it was handed to Stripe, which has yet to say what became of it.
 * - "pending": the reader has stored it, and uploads it later. "declined": Stripe then turned it down.
 * - "forwarded": Stripe has the money, and the order hasn't been told.
 * - "failed": the order has been told, and hasn't said yes. Without a `reason` it may have the payment all the same.
 * - "reconciled": it is on its order. With a `reason`, that is still open.
 * - "told": the hosted page was told of it, and records it.
 */
export type OfflinePaymentStatus = 'asked' | 'pending' | 'declined' | 'forwarded' | 'failed' | 'reconciled' | 'told';

/** The one record of a card. Times are epoch milliseconds. */
export interface StripeOfflinePayment extends TakenCardPayment {
  /** Null also until the service has made an order for the payment. */
  orderId: number | null;
  localPaymentIntentId: string;
  /** Service, business, account, store, cashier, station and drawer. */
  readonly ownerKey: string;
  storedAt: number;
  forwardedAt: number | null;
  /** When it was last sent to its order, or else came to its end. */
  reconciledAt: number | null;
  status: OfflinePaymentStatus;
  /** Why Stripe declined it, the service refused it, or its order is still open. */
  reason?: string;
  /** The guest's reward is taken once, however often the payment has to be sent. */
  rewardTaken?: boolean;
  /** Who is at it now, in this process. Everybody else leaves it alone. */
  inHandOf?: 'reader' | 'sheet' | 'request';
}

export function isOfflinePayment(value: unknown): value is StripeOfflinePayment {
  const { localPaymentIntentId, status, metadata } = asRecord(value);
  return typeof localPaymentIntentId === 'string' && typeof status === 'string' && isRecord(metadata);
}

/** Names a payment that the reader stores before Stripe has given it an id. */
export const createStripeOfflineCorrelationId = (): string => device.randomUUID();

/** Whoever sends a card to its order, and however late an earlier request arrives, the service counts it once. */
export const recordingKey = ({ orderId, localPaymentIntentId }: TakenCardPayment): string =>
  `card:${orderId}:${localPaymentIntentId}`;

/** By then the service has long heard from Stripe, and a reader that can't ask any more must not bar the order for good. */
const ANSWER_DUE_MS = 24 * 3_600_000;
const UPLOAD_DUE_MS = TERMINAL_OFFLINE_LIMITS.maxDurationHours * 3_600_000;
const KEPT_MS = 7 * 24 * 3_600_000;
/** By then its customer has left, and can't be asked to pay again. */
const TOLD_KEPT_MS = 3_600_000;

/** Until a charge is over, its payment is as if no card had been read. */
export const LONGEST_CHARGE_MS = 120_000;

const isOlderThan = (time: number | null, milliseconds: number) => (time ?? 0) <= device.clock.now() - milliseconds;

/** Stripe is to be asked what became of it. "Not charged" isn't final when it was said during the charge. */
export const isUndecided = ({ status, storedAt, reconciledAt }: StripeOfflinePayment): boolean =>
  status === 'asked' || (status === 'declined' && (reconciledAt ?? 0) < storedAt + LONGEST_CHARGE_MS);

/** Its customer has paid, or may have, and its order doesn't say so. */
export function isUnrecorded({ status, storedAt }: StripeOfflinePayment): boolean {
  if (status === 'asked') return !isOlderThan(storedAt, ANSWER_DUE_MS);
  // What a reader couldn't upload for so long is lost, and the order is owed again.
  if (status === 'pending') return !isOlderThan(storedAt, UPLOAD_DUE_MS);
  return status === 'forwarded' || status === 'failed';
}

/** Stripe has its money, whatever its order knows. */
export const wasApproved = ({ status }: StripeOfflinePayment): boolean =>
  status === 'forwarded' || status === 'failed' || status === 'reconciled' || status === 'told';

/** Its order may have it. */
export const isInDoubt = ({ status, reason }: StripeOfflinePayment): boolean => status === 'failed' && !reason;

export function isForgettable(card: StripeOfflinePayment): boolean {
  if (card.status === 'asked') return isOlderThan(card.storedAt, KEPT_MS);
  if (card.status === 'told') return isOlderThan(card.reconciledAt, TOLD_KEPT_MS);
  return (card.status === 'reconciled' || card.status === 'declined') && isOlderThan(card.reconciledAt, KEPT_MS);
}

function move(card: StripeOfflinePayment, status: OfflinePaymentStatus, reason?: string): void {
  card.status = status;
  card.reason = reason;
  if (status === 'asked') card.storedAt = device.clock.now();
  else if (status === 'forwarded') card.forwardedAt = device.clock.now();
  else if (status !== 'pending') card.reconciledAt = device.clock.now();
}

/** Every way in which a card gets from one status to the next. */
export const cardMoves = {
  ask: (card: StripeOfflinePayment) => move(card, 'asked'),
  store: (card: StripeOfflinePayment) => move(card, 'pending'),
  /** What is known of its order stays known. The hosted page may have recorded a card that it was told of. */
  approve(card: StripeOfflinePayment): void {
    if (card.status === 'told') move(card, 'failed');
    else if (card.status !== 'failed' && card.status !== 'reconciled') move(card, 'forwarded');
  },
  decline: (card: StripeOfflinePayment, reason: string) => move(card, 'declined', reason),
  doubt: (card: StripeOfflinePayment) => move(card, 'failed'),
  refuse: (card: StripeOfflinePayment, reason: string) => move(card, 'failed', reason),
  record: (card: StripeOfflinePayment, reason?: string) => move(card, 'reconciled', reason),
  tell: (card: StripeOfflinePayment) => move(card, 'told'),
};
