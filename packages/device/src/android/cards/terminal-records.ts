import type * as Library from '@stripe/stripe-terminal-react-native';
import type {
  ConnectReaderParams,
  DiscoverReadersParams,
  PaymentIntentAnswer,
  Reader,
  ReaderPaymentIntent,
} from '../../cards/cards.types';
import { toCardError } from './card-errors';

/** A reader is connected by the very record that the library gave. */
const originals = new WeakMap<Reader, Library.Reader.Type>();

export function toReader(original: Library.Reader.Type): Reader {
  const reader = { ...original, serialNumber: original.serialNumber ?? '' };
  originals.set(reader, original);
  return reader;
}

export function toDiscoverParams(params: DiscoverReadersParams): Library.DiscoverReadersParams {
  const { discoveryMethod, simulated, locationId } = params;
  if (discoveryMethod === 'appsOnDevices') return { discoveryMethod };
  return discoveryMethod === 'internet' ? { discoveryMethod, simulated, locationId } : { discoveryMethod, simulated };
}

export function toConnectParams(params: ConnectReaderParams): Library.ConnectReaderParams {
  const { discoveryMethod, reader: given, locationId, ...options } = params;
  const reader = originals.get(given);
  if (!reader) throw new Error('Search for the card reader again before connecting it.');
  if (discoveryMethod === 'appsOnDevices' || discoveryMethod === 'internet') return { discoveryMethod, reader };
  if (!locationId) throw new Error('This store has no Stripe Terminal location, which this card reader needs.');
  return { ...options, discoveryMethod, reader, locationId };
}

const isLibraryIntent = (intent: ReaderPaymentIntent): intent is Library.PaymentIntent.Type => 'sdkUuid' in intent;

export function toLibraryIntent(intent: ReaderPaymentIntent): Library.PaymentIntent.Type {
  if (!isLibraryIntent(intent)) throw new Error('The card reader does not know this payment.');
  return intent;
}

export const toIntentAnswer = ({ paymentIntent, error }: Library.PaymentIntentResultType): PaymentIntentAnswer =>
  error ? { error: toCardError(error) } : { paymentIntent };
