import { randomUUID } from 'node:crypto';
import { asRecord, isPositiveId, textOf, type UnknownRecord } from '@brivel/core/values';
import type { CardError, CardReaderNotice, PaymentIntentAnswer, ReaderPaymentIntent } from '@brivel/device';

/** What the next card does. One that "hangs" is not presented until another is chosen. */
export type Card = 'approves' | 'declines' | 'hangs' | 'storesOffline';

/** The PaymentIntent that the service issued under this client secret. */
export type FindIssuedIntent = (clientSecret: string) => { id: string; amountCents: number } | undefined;

interface Intent extends ReaderPaymentIntent {
  /** By this the reader knows an intent, also one that has no id yet. */
  readonly readerKey: string;
  readonly needsInternet?: boolean;
}

const NO_FUNDS = 'Your card has insufficient funds.';
const DECLINED: CardError = {
  code: 'DECLINED_BY_STRIPE_API',
  message: NO_FUNDS,
  apiError: { code: 'card_declined', declineCode: 'insufficient_funds', message: NO_FUNDS },
};
const NO_INTERNET: CardError = {
  code: 'NOT_CONNECTED_TO_INTERNET_AND_REQUIRE_ONLINE_SET',
  message: 'The reader is offline.',
};
const UNKNOWN: CardError = { code: 'STRIPE_API_ERROR', message: 'No such PaymentIntent.' };
const wrongState = ({ status }: Intent): CardError => ({
  code: 'CONFIRM_INVALID_PAYMENT_INTENT',
  message: `The PaymentIntent has the status ${status}.`,
});

const newId = () => `pi_${randomUUID().replaceAll('-', '')}`;

/** The card provider's books. They decide by their own copy of an intent, so none is ever charged twice. */
export function createCardPayments(findIssued: FindIssuedIntent, notify: (notice: CardReaderNotice) => void) {
  const intents = new Map<string, Intent>();
  const charged: ReaderPaymentIntent[] = [];
  const stored: Intent[] = [];

  function keep(paymentIntent: Intent) {
    intents.set(paymentIntent.readerKey, paymentIntent);
    return { paymentIntent };
  }

  function issuedIntent(clientSecret: unknown): Intent | undefined {
    const issued = findIssued(textOf(clientSecret));
    if (!issued) return undefined;
    const { id, amountCents: amount } = issued;
    const fresh = { readerKey: id, id, amount, currency: 'usd', status: 'requiresPaymentMethod' };
    return intents.get(id) ?? keep(fresh).paymentIntent;
  }

  function offlineStatus() {
    const amounts: Record<string, number> = {};
    for (const { currency = 'usd', amount = 0 } of stored) amounts[currency] = (amounts[currency] ?? 0) + amount;
    return { sdk: { offlinePaymentAmountsByCurrency: amounts } };
  }

  function charge(intent: Intent, card: Card): PaymentIntentAnswer {
    if (card === 'declines') return { error: { ...DECLINED, ...keep({ ...intent, status: 'requiresPaymentMethod' }) } };
    const isOffline = card === 'storesOffline';
    if (isOffline && intent.needsInternet) return { error: NO_INTERNET };
    const paid = { ...intent, status: 'succeeded', ...(isOffline && { offlineDetails: { requiresUpload: true } }) };
    charged.push(paid);
    if (isOffline) {
      stored.push(paid);
      notify({ type: 'offlineStatusChanged', status: offlineStatus() });
    }
    return keep(paid);
  }

  function advance(intent: Intent | undefined, from: string, step: (intent: Intent) => PaymentIntentAnswer) {
    if (!intent) return { error: UNKNOWN };
    return intent.status === from ? step(intent) : { error: wrongState(intent) };
  }

  const known = (handedBack: unknown) => intents.get(textOf(asRecord(handedBack).readerKey));

  return {
    charged,
    stored,
    offlineStatus,

    create({ amount, currency, metadata, offlineBehavior }: UnknownRecord, card: Card): PaymentIntentAnswer {
      if (!isPositiveId(amount) || amount < 50) {
        return { error: { code: 'STRIPE_API_ERROR', message: 'The amount must be at least 50 cents.' } };
      }
      const needsInternet = offlineBehavior === 'require_online';
      if (card === 'storesOffline' && needsInternet) return { error: NO_INTERNET };
      return keep({
        readerKey: randomUUID(),
        id: card === 'storesOffline' ? null : newId(),
        status: 'requiresPaymentMethod',
        amount,
        currency: textOf(currency),
        metadata: Object.fromEntries(Object.entries(asRecord(metadata)).map(([key, value]) => [key, textOf(value)])),
        needsInternet,
      });
    },

    retrieve(clientSecret: unknown): PaymentIntentAnswer {
      const paymentIntent = issuedIntent(clientSecret);
      return paymentIntent ? { paymentIntent } : { error: UNKNOWN };
    },

    readCard: (handedBack: unknown) =>
      advance(known(handedBack), 'requiresPaymentMethod', (intent) =>
        keep({ ...intent, status: 'requiresConfirmation' }),
      ),

    confirm: (handedBack: unknown, card: Card) =>
      advance(known(handedBack), 'requiresConfirmation', (intent) => charge(intent, card)),

    /** A typed card is never stored offline. */
    chargeKeyed: (clientSecret: unknown, card: Card) =>
      advance(issuedIntent(clientSecret), 'requiresPaymentMethod', (intent) =>
        charge({ ...intent, needsInternet: true }, card),
      ),

    forwardStored(): void {
      if (stored.length === 0) return;
      for (const intent of stored.splice(0)) {
        const forwarded = { ...intent, id: intent.id ?? newId(), offlineDetails: { requiresUpload: false } };
        notify({ type: 'paymentForwarded', ...keep(forwarded) });
      }
      notify({ type: 'offlineStatusChanged', status: offlineStatus() });
    },
  };
}
