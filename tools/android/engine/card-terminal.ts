import { asRecord } from '@brivel/core/values';
import { createCounterCalls, outOfReach } from './counter-calls';
import type { Raise } from './engine';

const MODULE = 'StripeTerminalReactNative';
const EVENTS = {
  FETCH_TOKEN_PROVIDER: 'onFetchTokenProviderListener',
  UPDATE_DISCOVERED_READERS: 'didUpdateDiscoveredReaders',
};

/** The native half of the card reader's library, in front of the test counter's reader. */
export function createCardTerminal(readerUrl: string | undefined, raise: Raise) {
  const callCounter = createCounterCalls(readerUrl);
  let takeToken: ((token: unknown) => void) | null = null;
  let isInitialized = false;

  async function ask(name: string, params?: object) {
    if (!isInitialized) throw new Error(`${name} came before the card reader's library was started.`);
    const { paymentIntent, ...answer } = asRecord(await callCounter(name, params).catch(outOfReach));
    // By this name the library's script finds a payment again.
    const sdkUuid = asRecord(paymentIntent).readerKey;
    return paymentIntent ? { ...answer, paymentIntent: { ...asRecord(paymentIntent), sdkUuid } } : answer;
  }
  const passOn = (name: string) => [name, (params?: object) => ask(name, params)];

  return {
    getConstants: EVENTS,
    addListener: () => undefined,
    removeListeners: () => undefined,
    initialize() {
      isInitialized = true;
      return {};
    },
    setConnectionToken({ token }: { token?: string }) {
      takeToken?.(token);
      return {};
    },
    /** The library asks for its token when it first needs one. */
    async discoverReaders({ discoveryMethod }: { discoveryMethod: string }) {
      const token = await new Promise((resolve) => {
        takeToken = resolve;
        raise(MODULE, EVENTS.FETCH_TOKEN_PROVIDER);
      });
      await ask('initialize', { token });
      const { readers } = await ask('discoverReaders', { discoveryMethod });
      raise(MODULE, EVENTS.UPDATE_DISCOVERED_READERS, { readers });
      return {};
    },
    retrievePaymentIntent: (clientSecret: string) => ask('retrievePaymentIntent', { clientSecret }),
    getOfflineStatus: async () => (await ask('getOfflineStatus')).status,
    getConnectionStatus: async () => ((await ask('getConnectedReader')).reader ? 'connected' : 'notConnected'),
    clearCachedCredentials: async () => ({}),
    ...Object.fromEntries(
      [
        'cancelDiscovering',
        'connectReader',
        'getConnectedReader',
        'disconnectReader',
        'collectPaymentMethod',
        'confirmPaymentIntent',
        'cancelCollectPaymentMethod',
        'cancelConfirmPaymentIntent',
      ].map(passOn),
    ),
  };
}
