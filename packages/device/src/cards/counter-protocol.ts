import type {
  CardAnswer,
  CardReaderNotice,
  ConnectReaderParams,
  CreatePaymentIntentParams,
  DiscoverReadersParams,
  KeyedCardSettings,
  PaymentIntentAnswer,
  Reader,
  ReaderOfflineStatus,
  ReaderPaymentIntent,
} from './cards.types';

type Nothing = Record<string, never>;

/**
 * How the device host speaks to a stand-in card reader: POST to its address followed by "/" and the call's name, with
 * the argument as JSON. The reply is 200 with the answer as JSON, also when that is an error. A reply may take as long
 * as the customer does; a call whose connection ends has been given up.
 */
export interface CounterCalls {
  /** Begins a session, with no reader connected. `lastNotice` is the number of the last notice that it need not hear. */
  initialize(params: { token: string }): CardAnswer & { lastNotice?: number };
  /** Answers once there are notices with a number above `after`, or with none after a while. */
  notices(params: { after: number }): { notices: CardReaderNotice[]; lastNotice: number };
  /** The answer holds what was found. */
  discoverReaders(params: DiscoverReadersParams): CardAnswer & { readers?: Reader[] };
  cancelDiscovering(params: Nothing): CardAnswer;
  connectReader(params: ConnectReaderParams): CardAnswer & { reader?: Reader };
  getConnectedReader(params: Nothing): CardAnswer & { reader?: Reader | null };
  disconnectReader(params: Nothing): CardAnswer;
  getOfflineStatus(params: Nothing): CardAnswer & { status?: ReaderOfflineStatus };
  createPaymentIntent(params: CreatePaymentIntentParams): PaymentIntentAnswer;
  retrievePaymentIntent(params: { clientSecret: string }): PaymentIntentAnswer;
  collectPaymentMethod(params: { paymentIntent: ReaderPaymentIntent }): PaymentIntentAnswer;
  confirmPaymentIntent(params: { paymentIntent: ReaderPaymentIntent }): PaymentIntentAnswer;
  cancelCollectPaymentMethod(params: Nothing): CardAnswer;
  cancelConfirmPaymentIntent(params: Nothing): CardAnswer;
  initKeyedCard(params: KeyedCardSettings): CardAnswer;
  presentKeyedCard(params: { clientSecret: string }): CardAnswer;
  confirmKeyedCard(params: { clientSecret: string }): CardAnswer;
}

export type CounterCallName = keyof CounterCalls;

export type CallCounter = <Name extends CounterCallName>(
  name: Name,
  params: Parameters<CounterCalls[Name]>[0],
) => Promise<ReturnType<CounterCalls[Name]>>;
