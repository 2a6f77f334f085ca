/*
 * Turns loosely shaped replies about fees, payment sessions and card holders into records with
 * fixed fields, and declares what a checkout sends. Each reader takes the reply as unknown and
 * picks out its fields one by one, so an absent text or number reaches callers as null, not
 * undefined. Names ending in Cents hold cents, unlike the dollar amounts in an order's payment
 * models: $12.50 is 1250 here and 12.5 there.
 */
import { asRecord, statedNumber, textOf, trimmedText } from '@brivel/core/values';
import type { CardRecognition } from '@brivel/records';

export interface FeeQuoteRequest {
  readonly storeId: number;
  readonly orderId?: number;
  readonly subtotalCents: number;
  readonly taxCents?: number;
  readonly tipCents?: number;
  readonly discountCents?: number;
  readonly currency?: string;
  readonly paymentMethodType?: string;
  readonly paymentMethodLabel?: string;
  readonly paymentProvider?: string;
  readonly useConnectedAccount?: boolean;
  readonly restaurantName?: string | null;
  readonly businessType?: string | null;
  /** Quotes the amounts as they are sent, not the order's balance. */
  readonly quoteScope?: 'REQUESTED_AMOUNT';
}

/**
 * Null means that the reply didn't state the value, so a null fee must not be shown or added up as
 * a fee of 0.
 */
export interface FeeQuote {
  readonly quoteId: string | number | null;
  readonly currency: string | null;
  /** Fees included. */
  readonly customerChargeTotalCents: number | null;
  /** The amount on which the fees were worked out. */
  readonly feeBasisCents: number | null;
  readonly processingFeeCents: number | null;
  readonly platformFeeExpectedCents: number | null;
}

/**
 * A numeric id is kept as it is, even 0, because its type is tested before the fallback. Text that
 * comes out empty becomes null. The amounts have no such fallback, so a fee of 0 isn't lost.
 */
export function readFeeQuote(reply: unknown): FeeQuote {
  const { quoteId, currency, customerChargeTotalCents, ...fees } = asRecord(reply);
  return {
    quoteId: typeof quoteId === 'number' ? quoteId : textOf(quoteId) || null,
    currency: textOf(currency) || null,
    customerChargeTotalCents: statedNumber(customerChargeTotalCents),
    feeBasisCents: statedNumber(fees.feeBasisCents),
    processingFeeCents: statedNumber(fees.processingFeeCents),
    platformFeeExpectedCents: statedNumber(fees.platformFeeExpectedCents),
  };
}

export interface PaymentSession {
  readonly clientSecret: string | null;
  /** Of the account that owns the payment, where that isn't the store's. */
  readonly publishableKey: string | null;
}

/**
 * Both values are trimmed before the test for emptiness, so text made up of spaces counts as
 * absent and gives null.
 */
export function readPaymentSession(reply: unknown): PaymentSession {
  const { clientSecret, publishableKey } = asRecord(reply);
  return { clientSecret: trimmedText(clientSecret) || null, publishableKey: trimmedText(publishableKey) || null };
}

/** Null where the store doesn't recognise card holders. */
export function readCardRecognition(reply: unknown): CardRecognition | null {
  const check = asRecord(reply);
  // Tested before the rest is read, so a result that isn't null can state enabled as the literal
  // true.
  if (!check.enabled) return null;
  return {
    enabled: true,
    knownEmail: textOf(check.knownEmail) || null,
    knownName: textOf(check.knownName) || null,
    visitCount: statedNumber(check.visitCount),
    needEmail: Boolean(check.needEmail),
    needPhone: Boolean(check.needPhone),
  };
}

export interface CardCustomerContact {
  readonly paymentIntentId: string;
  readonly email: string | null;
  readonly phone: string | null;
  readonly consent: boolean;
}

/**
 * No field may be left out: a detail that isn't known has to be written as null.
 */
export interface StripeDeclineRecord {
  /** The service counts a decline once by this. At most 191 characters. */
  readonly eventKey: string;
  readonly source: string;
  readonly orderId: number | null;
  readonly storeId: number | null;
  readonly paymentIntentId: string | null;
  readonly code: string | null;
  readonly declineCode: string | null;
  readonly adviceCode: string | null;
  readonly networkDeclineCode: string | null;
  readonly networkAdviceCode: string | null;
  readonly isSoft: boolean | null;
  readonly logLevel: 'info' | 'warn' | null;
  readonly outcomeType: string | null;
  readonly outcomeReason: string | null;
  readonly riskLevel: string | null;
  readonly networkStatus: string | null;
}
