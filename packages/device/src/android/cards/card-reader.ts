import type { CardAnswer, CardReader, DiscoverReadersParams, ReaderDiscoveryMethod } from '../../cards/cards.types';
import type { Log, PermissionName, Permissions } from '../../device.types';
import { asAnswer, toCardAnswer, toCardError } from './card-errors';
import type { Terminal, TerminalLink } from './terminal-link';
import { toConnectParams, toDiscoverParams, toIntentAnswer, toLibraryIntent, toReader } from './terminal-records';

/** How long a search may find nothing before it counts as begun. One for Bluetooth readers never ends by itself. */
const SEARCH_MS: Record<ReaderDiscoveryMethod, number> = {
  bluetoothScan: 5000,
  internet: 20_000,
  tapToPay: 20_000,
  appsOnDevices: 20_000,
};

export interface CardReaderParts {
  readonly link: TerminalLink;
  readonly permissions: Permissions;
  readonly log: Log;
  readonly readerHostTokenProvider: CardReader['readerHostTokenProvider'];
}

export function createTerminalCardReader({ link, permissions, log, ...parts }: CardReaderParts): CardReader {
  // A kept result's `isInitialized` goes stale.
  const initialized = () => (link.current()?.getIsInitialized() ? link.current() : null);

  function required(): Terminal {
    const terminal = initialized();
    if (!terminal) throw new Error('The card reader has not been started.');
    return terminal;
  }

  const call = <Answer>(work: (terminal: Terminal) => Promise<Answer>) => asAnswer(async () => work(required()));
  const plainCall = (work: (terminal: Terminal) => Promise<{ error?: unknown } | undefined>) =>
    call(async (terminal) => toCardAnswer((await work(terminal)) ?? {}));
  const cancelDiscovering = () => plainCall((terminal) => terminal.cancelDiscovering());

  /** A refusal is left to the library, whose error names what is missing. */
  async function askPermissions(method: ReaderDiscoveryMethod): Promise<void> {
    const nearby: PermissionName[] = method === 'bluetoothScan' ? ['bluetoothScan', 'bluetoothConnect'] : [];
    for (const name of ['location' as const, ...nearby]) {
      if (!(await permissions.check(name))) await permissions.request(name);
    }
  }

  /** The library answers only when the search is over, and its callers wait for the answer before they end it. */
  async function discover(terminal: Terminal, params: DiscoverReadersParams): Promise<CardAnswer> {
    await askPermissions(params.discoveryMethod);
    return new Promise((resolve) => {
      let isAnswered = false;
      const timer = setTimeout(() => answer({}), SEARCH_MS[params.discoveryMethod]);
      const stop = link.notices.subscribe((notice) => {
        if (notice.type === 'readersDiscovered' && notice.readers.length > 0) answer({});
      });
      function answer(result: CardAnswer): void {
        if (isAnswered && result.error) log.info('The search for card readers ended.', result.error.code);
        isAnswered = true;
        clearTimeout(timer);
        stop();
        resolve(result);
      }
      void asAnswer(async () => toCardAnswer(await terminal.discoverReaders(toDiscoverParams(params)))).then(answer);
    });
  }

  return {
    isAvailable: true,
    configure: link.configure,
    readerHostTokenProvider: parts.readerHostTokenProvider,
    initialize: () => asAnswer(async () => toCardAnswer(await (await link.whenReady()).initialize())),
    isInitialized: () => initialized() !== null,
    subscribe: link.notices.subscribe,

    discoverReaders: (params) => call((terminal) => discover(terminal, params)),
    cancelDiscovering,
    async connectReader(params) {
      const answer = await call(async (terminal) => {
        const { reader, error } = await terminal.connectReader(toConnectParams(params));
        return error ? { error: toCardError(error) } : { reader: toReader(reader) };
      });
      // Only a connection ends the search. Left running, it would have the next one refused as "busy".
      if (answer.error) await cancelDiscovering();
      return answer;
    },
    async getConnectedReader() {
      // One that can't be asked is of no use; the search that follows tells what is wrong.
      const reader = await initialized()
        ?.getConnectedReader()
        .catch((error: unknown) => log.warn('The connected card reader could not be read.', error));
      return reader ? toReader(reader) : null;
    },
    disconnectReader: () => plainCall((terminal) => terminal.disconnectReader()),
    clearCredentials: () =>
      plainCall(async (terminal) => {
        // Until then the library keeps them, and says nothing of it.
        if ((await terminal.getConnectionStatus()) !== 'notConnected') {
          const disconnected = await terminal.disconnectReader();
          if (disconnected?.error) return disconnected;
        }
        return terminal.clearCachedCredentials();
      }),
    getOfflineStatus: async () => required().getOfflineStatus(),

    createPaymentIntent: (params) => call((terminal) => terminal.createPaymentIntent(params).then(toIntentAnswer)),
    retrievePaymentIntent: (secret) => call((terminal) => terminal.retrievePaymentIntent(secret).then(toIntentAnswer)),
    collectPaymentMethod: (intent) =>
      call((terminal) =>
        terminal.collectPaymentMethod({ paymentIntent: toLibraryIntent(intent) }).then(toIntentAnswer),
      ),
    confirmPaymentIntent: (intent) =>
      call((terminal) =>
        terminal.confirmPaymentIntent({ paymentIntent: toLibraryIntent(intent) }).then(toIntentAnswer),
      ),
    cancelCollectPaymentMethod: () => plainCall((terminal) => terminal.cancelCollectPaymentMethod()),
    cancelConfirmPaymentIntent: () => plainCall((terminal) => terminal.cancelConfirmPaymentIntent()),
  };
}
