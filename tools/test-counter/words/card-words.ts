import { asRecord, isRecord, type UnknownRecord } from '@brivel/core/values';
import type { CardReader } from '@brivel/device';
import { type Choice, inForms } from './form';

const INTENTS: readonly Choice<UnknownRecord>[] = [
  {
    'counter-card-nulls': (intent) => ({
      offlineDetails: null,
      lastPaymentError: null,
      nextAction: null,
      latestCharge: null,
      ...intent,
    }),
    'counter-card-more': (intent) => ({ ...intent, sdkUuid: 'A1', amountTip: 0, livemode: false }),
  },
  { 'counter-card-stripeId': ({ id, ...intent }) => ({ stripeId: id, ...intent }) },
  {
    'counter-card-requiresCapture': (intent) =>
      intent.status === 'succeeded' ? { ...intent, status: 'requiresCapture' } : intent,
  },
];

const REFUSALS: readonly Choice<UnknownRecord>[] = [
  {
    'counter-card-bare-decline': ({ paymentIntent: _, ...error }) => error,
    'counter-card-payment_intent': ({ paymentIntent, ...error }) => ({ ...error, payment_intent: paymentIntent }),
    'counter-card-declined-by-reader': ({ apiError: _, paymentIntent: __, ...error }) => ({
      ...error,
      code: 'DECLINED_BY_READER',
    }),
    'counter-card-declined-offline': ({ apiError: _, paymentIntent: __, ...error }) => ({
      ...error,
      code: 'OFFLINE_TRANSACTION_DECLINED',
    }),
  },
];

/** A charge whose answer was lost on its way from the card provider. The reader tells of it in an error. */
const lost =
  (status?: string) =>
  ({ paymentIntent }: UnknownRecord): UnknownRecord => ({
    error: {
      code: 'STRIPE_API_ERROR',
      message: 'The PaymentIntent was confirmed before.',
      paymentIntent: isRecord(paymentIntent) && status ? { ...paymentIntent, status } : paymentIntent,
    },
  });

const CHARGES: readonly Choice<UnknownRecord>[] = [
  { 'counter-card-named-approved': lost(), 'counter-card-named-processing': lost('processing') },
];

export const cardChoices = [...INTENTS, ...REFUSALS, ...CHARGES];

function worded(value: unknown, names: readonly string[]): unknown {
  if (Array.isArray(value)) return value.map((one) => worded(one, names));
  if (!isRecord(value)) return value;
  const record = Object.fromEntries(Object.entries(value).map(([name, member]) => [name, worded(member, names)]));
  if ('amount' in record && 'status' in record) return inForms(record, INTENTS, names);
  return 'apiError' in record ? inForms(record, REFUSALS, names) : record;
}

/** A card reader's answer, as a reader with these forms gives it. */
export function cardAnswer(call: string, answer: object, names: readonly string[]): UnknownRecord {
  const said = asRecord(worded(answer, names));
  const isCharged = call === 'confirmPaymentIntent' && isRecord(said.paymentIntent);
  return isCharged ? inForms(said, CHARGES, names) : said;
}

/** The same for a played reader, which stays the one that it was. */
export function wordReader<Reader extends CardReader>(reader: Reader, names: readonly string[]): Reader {
  const { createPaymentIntent, retrievePaymentIntent, collectPaymentMethod, confirmPaymentIntent } = reader;
  const said = async (call: string, answer: Promise<object>) => cardAnswer(call, await answer, names);
  const worded: Partial<CardReader> = {
    createPaymentIntent: (params) => said('createPaymentIntent', createPaymentIntent(params)),
    retrievePaymentIntent: (secret) => said('retrievePaymentIntent', retrievePaymentIntent(secret)),
    collectPaymentMethod: (intent) => said('collectPaymentMethod', collectPaymentMethod(intent)),
    confirmPaymentIntent: (intent) => said('confirmPaymentIntent', confirmPaymentIntent(intent)),
  };
  return Object.assign(reader, worded);
}
