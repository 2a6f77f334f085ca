import type { NativeCardEvidence, OfflineSalePayload } from '@brivel/api';
import { isRecord, positiveIdOf } from '@brivel/core/values';
import { cardLocalId } from './ids';
import { type SqlRow, storedRecord, storedState, storedText } from './stored-columns';

/**
 * In the order a sale passes them. "COLLECTING" means that the reader's outcome is not known, "DECLINED" that Stripe turned
 * the stored card down: its sale is unpaid, and the row's error says why.
 */
const CARD_STATES = ['PREPARED', 'COLLECTING', 'STORED', 'DECLINED', 'FORWARDED', 'RECONCILED'] as const;

export type NativeCardState = (typeof CARD_STATES)[number];

/** The facts of one offline card sale, fixed before the card is read. */
export interface NativeCardIntent {
  readonly id: string;
  readonly clientOrderKey: string;
  /** Also in the PaymentIntent's metadata, so that a forwarded payment finds its sale. */
  readonly correlationId: string;
  readonly storeId: number;
  readonly cashierId: number;
  readonly capturedAt: number;
  readonly amountCents: number;
  /** In upper case. */
  readonly currency: string;
  readonly payload: OfflineSalePayload;
  readonly evidence: NativeCardEvidence;
}

export interface NativeCardRow {
  readonly intent: NativeCardIntent;
  readonly state: NativeCardState;
  readonly localId: number;
  readonly paymentIntentId: string | null;
  /** The service's, once it has recorded the sale. */
  readonly orderId: number | null;
  readonly error: string | null;
}

const isCardIntent = (value: unknown): value is NativeCardIntent =>
  isRecord(value) && typeof value.id === 'string' && isRecord(value.payload) && isRecord(value.evidence);

/** A payment that the reader has only stored may carry an id of the reader's own. */
export const isPaymentIntentId = (id: unknown): id is string => typeof id === 'string' && id.startsWith('pi_');

export const cardRow = (row: SqlRow): NativeCardRow => ({
  intent: storedRecord(row.payload, isCardIntent),
  state: storedState(row.state, CARD_STATES),
  localId: cardLocalId(Number(row.local_id)),
  paymentIntentId: storedText(row.payment_id),
  orderId: positiveIdOf(row.order_id),
  error: storedText(row.error),
});
