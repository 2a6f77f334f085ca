import { isRecord, textOf } from '@brivel/core/values';
import type { CardError, PaymentIntentAnswer, ReaderPaymentIntent } from '@brivel/device';
import { normalizeStripePaymentIssue, type StripePaymentIssue } from '../issues';
import { idOf, isApproved, lacksCard } from '../terminal/intent-status';

/** What has become of a charge. After "unknown" the customer may have paid all the same. */
export type ChargeReading =
  | {
      readonly outcome: 'approved' | 'stored';
      readonly paymentIntentId: string | null;
      readonly paid: ReaderPaymentIntent;
    }
  | { readonly outcome: 'turned down' | 'unknown'; readonly issue: StripePaymentIssue };

export const isStoredOffline = (paid: ReaderPaymentIntent) => paid.offlineDetails?.requiresUpload === true;

const approved = (paid: ReaderPaymentIntent): ChargeReading => ({
  outcome: isStoredOffline(paid) ? 'stored' : 'approved',
  paymentIntentId: idOf(paid),
  paid,
});

/** Without what it tells of earlier cards, which would pass for the decline of this one. */
const bare = (intent: ReaderPaymentIntent) => ({ id: idOf(intent), amount: intent.amount, currency: intent.currency });

// The reader says "requiresCapture", and the card provider "requires_capture".
const asReaderSays = (status: string) => status.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase());
const asProviderSays = (status: string) => status.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

/** How the payment stands by the error itself: a charge whose answer was lost is refused the second time, as done. */
function intentNamedBy({ payment_intent, paymentIntent }: CardError): ReaderPaymentIntent | undefined {
  const named = [payment_intent, paymentIntent].find(isRecord);
  return named && { ...named, status: asReaderSays(textOf(named.status)) };
}

const isUnpaid = (intent: ReaderPaymentIntent) => lacksCard(intent) || intent.status === 'canceled';

function wasTurnedDown(error: CardError, named: ReaderPaymentIntent | undefined): boolean {
  if (named && isUnpaid(named)) return true;
  if (error.code === 'OFFLINE_TRANSACTION_DECLINED' || (error.code === 'CANCELED' && !named)) return true;
  return normalizeStripePaymentIssue(error, { fallbackMessage: '' }).kind === 'declined';
}

/**
 * Reads the reader's answer to a charge, once for all who go by it: the sheet, the card's record and the offline ledger.
 * `sent` is the intent that was to be charged.
 */
export function readCharge({ error, paymentIntent }: PaymentIntentAnswer, sent: ReaderPaymentIntent): ChargeReading {
  const intent = error ? intentNamedBy(error) : paymentIntent;
  if (intent && isApproved(intent))
    return approved(error ? { ...sent, ...intent, id: idOf(intent) ?? idOf(sent) } : intent);

  if (intent && (!error || intent.status === 'processing')) {
    const { status } = intent;
    const fallbackMessage = `Stripe returned an unexpected payment status: ${status}.`;
    const options = { fallbackMessage, paymentIntent: { ...bare(sent), status } };
    const failure = { code: 'unexpected_payment_intent_status' };
    const outcome = isUnpaid(intent) ? 'turned down' : 'unknown';
    return { outcome, issue: normalizeStripePaymentIssue(failure, options) };
  }

  const options = { fallbackMessage: 'Could not confirm payment.', paymentIntent: bare(sent) };
  if (!error || !wasTurnedDown(error, intent)) {
    return { outcome: 'unknown', issue: normalizeStripePaymentIssue(error, options) };
  }
  const status = asProviderSays(intent?.status || 'requiresPaymentMethod');
  const refusal = { ...error, payment_intent: { ...bare(sent), ...intent, status } };
  return { outcome: 'turned down', issue: normalizeStripePaymentIssue(refusal, options) };
}
