import { createListeners } from '../listeners';
import { toError } from '../unknown';
import type { CardAnswer, CardError, CardReader, CardReaderNotice, CardReaderSettings, KeyedCard } from './cards.types';
import type { CallCounter } from './counter-protocol';
import { lookUpCharge, type Step, unlessCharged } from './lost-charge';

const RETRY_MS = 1000;

const asAnswer = (code: string) => (failure: unknown) => ({ error: { code, message: toError(failure).message } });
const unreachable = asAnswer('ReaderCommunicationError');

/** The stand-in reader that the device host was told about. `isLeft` ends the listening for its notices. */
export function createCounterCardReader(call: CallCounter, isLeft = () => false): CardReader {
  const notices = createListeners<CardReaderNotice>();
  let settings: CardReaderSettings | null = null;
  let isInitialized = false;

  async function listen(after: number): Promise<void> {
    for (let lastNotice = after; !isLeft();) {
      // A reader that is switched off has no news, and tells what it missed when it is back.
      const news = await call('notices', { after: lastNotice }).catch(() => null);
      if (!news) await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
      lastNotice = news?.lastNotice ?? lastNotice;
      // Each by itself, so that one listener's fault doesn't end the listening.
      for (const notice of news?.notices ?? []) queueMicrotask(() => notices.emit(notice));
    }
  }

  async function initialize(): Promise<{ error?: CardError }> {
    let token: string;
    try {
      if (!settings) throw new Error('The card reader has no connection token provider.');
      token = await settings.tokenProvider();
    } catch (failure) {
      return asAnswer('CONNECTION_TOKEN_PROVIDER_ERROR')(failure);
    }
    return call('initialize', { token }).then(({ error, lastNotice = 0 }) => {
      if (error) return { error };
      if (!isInitialized) void listen(lastNotice);
      isInitialized = true;
      return {};
    }, unreachable);
  }

  return {
    isAvailable: true,
    configure(given) {
      settings = given;
    },
    readerHostTokenProvider: async () => null,
    initialize,
    isInitialized: () => isInitialized,
    subscribe: notices.subscribe,
    discoverReaders: (params) =>
      call('discoverReaders', params).then(({ error, readers = [] }) => {
        if (!error) notices.emit({ type: 'readersDiscovered', readers });
        return { error };
      }, unreachable),
    cancelDiscovering: () => call('cancelDiscovering', {}).catch(unreachable),
    connectReader: (params) => call('connectReader', params).catch(unreachable),
    // A reader that can't be reached is not connected.
    getConnectedReader: async () => (await call('getConnectedReader', {}).catch(() => null))?.reader ?? null,
    disconnectReader: () => call('disconnectReader', {}).catch(unreachable),
    // It knows tokens only from the beginning of a session.
    clearCredentials: initialize,
    async getOfflineStatus() {
      const { status, error } = await call('getOfflineStatus', {});
      if (!status) throw new Error(error?.message ?? 'The card reader did not tell what it holds offline.');
      return status;
    },
    createPaymentIntent: (params) => call('createPaymentIntent', params).catch(unreachable),
    retrievePaymentIntent: (clientSecret) => call('retrievePaymentIntent', { clientSecret }).catch(unreachable),
    collectPaymentMethod: (paymentIntent) => call('collectPaymentMethod', { paymentIntent }).catch(unreachable),
    confirmPaymentIntent: (paymentIntent) => call('confirmPaymentIntent', { paymentIntent }).catch(unreachable),
    cancelCollectPaymentMethod: () => call('cancelCollectPaymentMethod', {}).catch(unreachable),
    cancelConfirmPaymentIntent: () => call('cancelConfirmPaymentIntent', {}).catch(unreachable),
  };
}

export function createCounterKeyedCard(call: CallCounter): KeyedCard {
  let clientSecret: string | null = null;
  const paymentOf = (ownSecret: string) => async () =>
    (await call('retrievePaymentIntent', { clientSecret: ownSecret })).paymentIntent;
  // The secret is given, since the next sheet may be open by the time of the answer.
  const settled = async (ownSecret: string, answer: Promise<CardAnswer>, step: Step) =>
    unlessCharged(await answer.catch(unreachable), paymentOf(ownSecret), step);
  const ask = async (name: 'presentKeyedCard' | 'confirmKeyedCard', step: Step) =>
    clientSecret === null
      ? { error: { code: 'Failed', message: 'The card form has not been prepared.' } }
      : settled(clientSecret, call(name, { clientSecret }), step);
  return {
    isAvailable: true,
    init(settings) {
      clientSecret = settings.paymentIntentClientSecret;
      return settled(clientSecret, call('initKeyedCard', settings), 'before the charge');
    },
    present: () => ask('presentKeyedCard', 'before the charge'),
    confirm: () => ask('confirmKeyedCard', 'charge'),
    lookUp: (payment) => lookUpCharge(paymentOf(payment.clientSecret), payment.mayBeCharging),
  };
}
