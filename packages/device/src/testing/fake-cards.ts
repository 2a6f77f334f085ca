/*
 * Plays a card reader and a typed-card sheet in memory, steered by fields that a test sets. Reader
 * commands that return a `CardAnswer` go through `answer`, which records the call, lets `before`
 * hold or fail it, and refuses work until `initialize` has succeeded. A payment is then created,
 * collected and confirmed, and each step makes a new object instead of changing the old one.
 * Payments taken offline wait in `stored` until `forwardStored` gives them ids and reports them.
 */
import type {
  CardAnswer,
  CardError,
  CardReader,
  CardReaderNotice,
  CardReaderSettings,
  ConnectionTokenProvider,
  KeyedCard,
  KeyedCardSettings,
  LookedUpCharge,
  Reader,
  ReaderOfflineStatus,
  ReaderPaymentIntent,
} from '../cards/cards.types';
import { createListeners } from '../listeners';
import { toError } from '../unknown';

export const DECLINED_CARD: CardError = {
  code: 'DECLINED_BY_STRIPE_API',
  message: 'Your card has insufficient funds.',
  apiError: { code: 'card_declined', declineCode: 'insufficient_funds', message: 'Your card has insufficient funds.' },
};

const CANCELED: CardError = { code: 'CANCELED', message: 'The command was canceled.' };
const NOT_CONNECTED: CardError = { code: 'NOT_CONNECTED_TO_READER', message: 'No reader is connected.' };
const BUSY: CardError = { code: 'READER_BUSY', message: 'The reader is busy with another command.' };
const NO_INTERNET: CardError = {
  code: 'NOT_CONNECTED_TO_INTERNET_AND_REQUIRE_ONLINE_SET',
  message: 'The reader is offline.',
};

export interface FakeCardReader extends CardReader {
  /** What the next card does. One that "hangs" is never presented: only a cancellation ends the wait. */
  card: 'approves' | 'declines' | 'hangs' | 'storesOffline';
  /** What every discovery finds. */
  readers: Reader[];
  connected: Reader | null;
  settings: CardReaderSettings | null;
  hostTokenProvider: ConnectionTokenProvider | null;
  /** By id. `retrievePaymentIntent` finds the one whose id stands before "_secret_". */
  readonly intents: Map<string, ReaderPaymentIntent>;
  /** Taken offline and not yet forwarded. */
  readonly stored: ReaderPaymentIntent[];
  /** Each time that a customer paid, online or offline. */
  readonly charged: ReaderPaymentIntent[];
  /**
   * Commands are listed as they begin, including those that are then refused. Plain getters,
   * `configure` and `subscribe` leave no entry.
   */
  readonly calls: { name: keyof CardReader; params?: unknown }[];
  /** Runs at the start of each call: an error becomes its answer, and a promise holds it. */
  before: (name: keyof CardReader) => CardError | void | Promise<CardError | void>;
  notify(notice: CardReaderNotice): void;
  /** The connection is back: every stored payment gets its id and is reported as forwarded. */
  forwardStored(): void;
}

export function createFakeCardReader(): FakeCardReader {
  const notices = createListeners<CardReaderNotice>();
  // Payments created with "require_online". Membership goes by object identity, so a spread copy
  // isn't a member until `keep` adds it.
  const needOnline = new WeakSet<object>();
  let isInitialized = false;
  let hasToken = false;
  // Set only while a collection waits on a card that "hangs"; it doubles as the sign that the
  // reader is busy.
  let cancelCollection: (() => void) | null = null;
  let lastId = 0;

  // The order matters: the call is recorded first, then `before` may refuse it, and only then is
  // initialization checked. An error from `before` therefore shows even on a reader that isn't
  // initialized.
  async function answer<Answer extends CardAnswer>(
    name: keyof CardReader,
    params: unknown,
    work: () => Answer | Promise<Answer>,
  ): Promise<Answer | { error: CardError }> {
    fake.calls.push({ name, params });
    const error = await fake.before(name);
    if (error) return { error };
    if (name === 'initialize' || isInitialized) return work();
    return { error: { code: 'NotInitialized', message: 'First initialize the card reader.' } };
  }

  // Files the newest copy of a payment under its id, replacing the one before. A payment without
  // an id is returned but can't be retrieved. Pass `before` when the copy can still be confirmed,
  // or its online requirement is lost.
  function keep(paymentIntent: ReaderPaymentIntent, before?: ReaderPaymentIntent) {
    if (paymentIntent.id) fake.intents.set(paymentIntent.id, paymentIntent);
    if (before && needOnline.has(before)) needOnline.add(paymentIntent);
    return { paymentIntent };
  }

  // The token itself is dropped; only a failing provider counts, and its error becomes an answer
  // instead of a rejection. Without settings there is nothing to ask, and that passes as success.
  async function askForToken(): Promise<CardAnswer> {
    try {
      await fake.settings?.tokenProvider();
    } catch (error) {
      return { error: { code: 'CONNECTION_TOKEN_PROVIDER_ERROR', message: toError(error).message } };
    }
    hasToken = true;
    return {};
  }

  function offlineStatus(): ReaderOfflineStatus {
    const amounts: Record<string, number> = {};
    // Stored payments of 500 usd, 250 usd and 100 eur give { usd: 750, eur: 100 }. A missing
    // currency counts as usd and a missing amount as 0.
    for (const { currency = 'usd', amount = 0 } of fake.stored) amounts[currency] = (amounts[currency] ?? 0) + amount;
    return { sdk: { offlinePaymentAmountsByCurrency: amounts } };
  }

  function confirm(intent: ReaderPaymentIntent) {
    // Only a collected payment has this status, so confirming twice or skipping the collection
    // ends here.
    if (intent.status !== 'requiresConfirmation')
      return { error: { code: 'CONFIRM_INVALID_PAYMENT_INTENT', message: 'No card was read.' } };
    if (fake.card === 'declines') {
      // The error carries the payment, set back to the status before collection, so that the same
      // payment can be tried with another card.
      return { error: { ...DECLINED_CARD, ...keep({ ...intent, status: 'requiresPaymentMethod' }, intent) } };
    }
    const isOffline = fake.card === 'storesOffline';
    // Creation already refuses this when offline; the check here covers a `card` that was switched
    // to "storesOffline" afterwards.
    if (isOffline && needOnline.has(intent)) return { error: NO_INTERNET };
    const paid = { ...intent, status: 'succeeded', ...(isOffline && { offlineDetails: { requiresUpload: true } }) };
    fake.charged.push(paid);
    if (isOffline) {
      // Stored before the notice goes out, so that the reported amounts include this payment.
      fake.stored.push(paid);
      notices.emit({ type: 'offlineStatusChanged', status: offlineStatus() });
    }
    return keep(paid);
  }

  const fake: FakeCardReader = {
    card: 'approves',
    readers: [{ id: 'tmr_1', label: 'Front counter', deviceType: 'stripeM2', serialNumber: 'M2-1', status: 'online' }],
    connected: null,
    settings: null,
    hostTokenProvider: null,
    intents: new Map(),
    stored: [],
    charged: [],
    calls: [],
    before: () => undefined,
    notify: notices.emit,
    forwardStored() {
      // The list is emptied before the first notice, so the status sent at the end no longer
      // counts these payments. `charged` isn't touched, as each was entered there when the
      // customer paid.
      for (const intent of fake.stored.splice(0)) {
        // A payment created online but paid offline already has an id and keeps it. Others take
        // the next number: after "pi_2" comes "pi_3".
        const id = intent.id ?? `pi_${++lastId}`;
        notices.emit({
          type: 'paymentForwarded',
          ...keep({ ...intent, id, offlineDetails: { requiresUpload: false } }),
        });
      }
      notices.emit({ type: 'offlineStatusChanged', status: offlineStatus() });
    },

    isAvailable: true,
    configure(settings) {
      fake.settings = settings;
    },
    readerHostTokenProvider: async () => fake.hostTokenProvider,
    initialize: () =>
      answer('initialize', undefined, async () => {
        const refused = await askForToken();
        // A later `initialize` that fails doesn't undo an earlier success.
        isInitialized ||= !refused.error;
        return refused;
      }),
    isInitialized: () => isInitialized,
    subscribe: notices.subscribe,
    discoverReaders: (params) =>
      answer('discoverReaders', params, () => {
        notices.emit({ type: 'readersDiscovered', readers: fake.readers });
        return {};
      }),
    cancelDiscovering: () => answer('cancelDiscovering', undefined, () => ({})),
    connectReader: (params) =>
      answer('connectReader', params, async () => {
        // Asks for a token only when none is held, as after `clearCredentials`, which leaves the
        // reader initialized. A refusal leaves `connected` as it was.
        const refused = hasToken ? {} : await askForToken();
        if (refused.error) return refused;
        fake.connected = params.reader;
        return { reader: params.reader, error: undefined };
      }),
    getConnectedReader: async () => fake.connected,
    disconnectReader: () =>
      answer('disconnectReader', undefined, () => {
        fake.connected = null;
        return {};
      }),
    clearCredentials: () =>
      answer('clearCredentials', undefined, () => {
        fake.connected = null;
        hasToken = false;
        return {};
      }),
    getOfflineStatus: async () => offlineStatus(),
    createPaymentIntent: (params) =>
      answer('createPaymentIntent', params, () => {
        const { amount, currency, metadata, offlineBehavior } = params;
        const isOffline = fake.card === 'storesOffline';
        // Refused before an id is used up, so the next payment's number doesn't skip.
        if (isOffline && offlineBehavior === 'require_online') return { error: NO_INTERNET };
        // Offline there is no id yet, so `keep` doesn't file the payment; `forwardStored` does
        // that later.
        const id = isOffline ? null : `pi_${++lastId}`;
        const intent = { id, status: 'requiresPaymentMethod', amount, currency, metadata };
        // Marked before `keep` and any later copy, since the mark is handed on from one object to
        // the next.
        if (offlineBehavior === 'require_online') needOnline.add(intent);
        return { ...keep(intent), error: undefined };
      }),
    retrievePaymentIntent: (clientSecret) =>
      answer('retrievePaymentIntent', clientSecret, () => {
        // For "pi_1_secret_abc" the part in front is "pi_1". A bare id works too, as splitting
        // leaves it whole.
        const paymentIntent = fake.intents.get(clientSecret.split('_secret_')[0] ?? '');
        return paymentIntent ? { paymentIntent } : { error: { code: 'NotFound', message: 'No such payment.' } };
      }),
    collectPaymentMethod: (intent) =>
      answer('collectPaymentMethod', intent, async () => {
        if (!fake.connected) return { error: NOT_CONNECTED };
        // A second collection is refused while one waits, as it would overwrite the only way to
        // end the first.
        if (cancelCollection) return { error: BUSY };
        if (fake.card !== 'hangs')
          return { ...keep({ ...intent, status: 'requiresConfirmation' }, intent), error: undefined };
        // Waits until `cancelCollectPaymentMethod` calls the stored resolver. Changing `card`
        // meanwhile doesn't end the wait.
        await new Promise<void>((resolve) => (cancelCollection = resolve));
        cancelCollection = null;
        return { error: CANCELED };
      }),
    // `error` stands first so that one from `confirm` replaces it; on success it stays undefined.
    confirmPaymentIntent: (intent) =>
      answer('confirmPaymentIntent', intent, () => ({ error: undefined, ...confirm(intent) })),
    cancelCollectPaymentMethod: () =>
      answer('cancelCollectPaymentMethod', undefined, () => {
        // With no collection waiting this does nothing and still answers without an error.
        cancelCollection?.();
        return {};
      }),
    cancelConfirmPaymentIntent: () => answer('cancelConfirmPaymentIntent', undefined, () => ({})),
  };
  return fake;
}

export interface FakeKeyedCard extends KeyedCard {
  readonly initialised: KeyedCardSettings[];
  /** How often the sheet came up. */
  presented: number;
  /** How often a typed card was to be charged. */
  confirmed: number;
  /** What the next calls answer; a promise holds them. */
  initAnswer: CardAnswer | Promise<CardAnswer>;
  confirmAnswer: CardAnswer | Promise<CardAnswer>;
  lookedUp: LookedUpCharge;
}

export function createFakeKeyedCard(): FakeKeyedCard {
  const fake: FakeKeyedCard = {
    initialised: [],
    presented: 0,
    confirmed: 0,
    initAnswer: {},
    confirmAnswer: {},
    lookedUp: 'unknown',
    isAvailable: true,
    // Returning the field from an async function makes a promise in it hold the call, while the
    // settings are already recorded. `confirm` counts in the same way before it waits.
    async init(settings) {
      fake.initialised.push(settings);
      return fake.initAnswer;
    },
    async present() {
      fake.presented += 1;
      return {};
    },
    async confirm() {
      fake.confirmed += 1;
      return fake.confirmAnswer;
    },
    lookUp: async () => fake.lookedUp,
  };
  return fake;
}
