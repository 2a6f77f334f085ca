import { EventEmitter, once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { json } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import { asRecord, type UnknownRecord } from '@brivel/core/values';
import type { CardAnswer, CardReaderNotice, CounterCalls, Reader } from '@brivel/device';
import { type Card, createCardPayments, type FindIssuedIntent } from './card-payments';
import { LOOPBACK, startSwitchedServer } from './switched-server';
import type { CounterWords } from './words';

export interface CardReaderState {
  /** Leaving "storesOffline" forwards what was stored. */
  readonly card: Card;
  /** "cut" charges the card and hangs up in place of the answer. */
  readonly fault: 'none' | 'cut';
  /** How long each answer takes. */
  readonly delayMs: number;
}

type Calls = {
  [Name in keyof CounterCalls]: (
    params: UnknownRecord,
    givenUp: AbortSignal,
  ) => ReturnType<CounterCalls[Name]> | Promise<ReturnType<CounterCalls[Name]>>;
};

export type CounterCardReader = Awaited<ReturnType<typeof startCardReader>>;

const SMART_READER: Reader = {
  id: 'tmr_test_counter',
  label: 'Test counter',
  deviceType: 'wisePosE',
  serialNumber: 'COUNTER-1',
  status: 'online',
};
const NOTICE_WAIT_MS = 25_000;
const CHARGING_CALLS = ['confirmPaymentIntent', 'confirmKeyedCard'];

const refusal = (code: string, message: string) => ({ error: { code, message } });
const CANCELED = refusal('CANCELED', 'The command was canceled.');
const NOT_CONNECTED = refusal('NOT_CONNECTED_TO_READER', 'No reader is connected.');

/** A smart reader and the form for typed cards, behind the protocol that the device host speaks. */
export async function startCardReader(findIssued: FindIssuedIntent, words: CounterWords, port = 0) {
  const changes = new EventEmitter();
  const notices: CardReaderNotice[] = [];
  const payments = createCardPayments(findIssued, (notice) => {
    notices.push(notice);
    changes.emit('notice');
  });
  let state: CardReaderState = { card: 'approves', fault: 'none', delayMs: 0 };
  let noticesHeard = 0;
  let isConnected = false;
  let waitingForCard: AbortController | null = null;

  /** `take` runs once a card is there. The wait ends with a cancellation, or with its caller's connection. */
  async function withCard<Answer>(givenUp: AbortSignal, take: () => Answer): Promise<Answer | CardAnswer> {
    if (waitingForCard) return refusal('READER_BUSY', 'The reader is waiting for another card.');
    waitingForCard = new AbortController();
    const signal = AbortSignal.any([givenUp, waitingForCard.signal]);
    // Rejects only when the wait is ended, which the signal tells.
    while (state.card === 'hangs' && !signal.aborted) await once(changes, 'set', { signal }).catch(() => {});
    waitingForCard = null;
    return signal.aborted ? CANCELED : take();
  }

  function disconnect(): CardAnswer {
    waitingForCard?.abort();
    isConnected = false;
    return {};
  }

  const calls: Calls = {
    initialize({ token }) {
      if (!token) return refusal('CONNECTION_TOKEN_PROVIDER_ERROR', 'No connection token was given.');
      // A payment that was forwarded while no register listened is told to the next one.
      return { ...disconnect(), lastNotice: noticesHeard };
    },
    async notices({ after }, givenUp) {
      noticesHeard = Number(after);
      if (notices.length <= noticesHeard) {
        const signal = AbortSignal.any([givenUp, AbortSignal.timeout(NOTICE_WAIT_MS)]);
        // No news is an answer too.
        await once(changes, 'notice', { signal }).catch(() => {});
      }
      return { notices: notices.slice(Number(after)), lastNotice: notices.length };
    },
    discoverReaders: ({ discoveryMethod }) => ({ readers: discoveryMethod === 'internet' ? [SMART_READER] : [] }),
    cancelDiscovering: () => ({}),
    connectReader({ reader }) {
      if (asRecord(reader).serialNumber !== SMART_READER.serialNumber) return refusal('NotFound', 'No such reader.');
      if (isConnected) return refusal('ALREADY_CONNECTED_TO_READER', 'A reader is already connected.');
      isConnected = true;
      return { reader: SMART_READER };
    },
    getConnectedReader: () => ({ reader: isConnected ? SMART_READER : null }),
    disconnectReader: disconnect,
    getOfflineStatus: () => ({ status: payments.offlineStatus() }),
    createPaymentIntent: (params) => payments.create(params, state.card),
    retrievePaymentIntent: ({ clientSecret }) => payments.retrieve(clientSecret),
    collectPaymentMethod: ({ paymentIntent }, givenUp) =>
      isConnected ? withCard(givenUp, () => payments.readCard(paymentIntent)) : NOT_CONNECTED,
    confirmPaymentIntent: ({ paymentIntent }) =>
      isConnected ? payments.confirm(paymentIntent, state.card) : NOT_CONNECTED,
    cancelCollectPaymentMethod() {
      waitingForCard?.abort();
      return {};
    },
    // A confirmation that is under way goes through.
    cancelConfirmPaymentIntent: () => ({}),
    initKeyedCard: ({ paymentIntentClientSecret }) => ({ error: payments.retrieve(paymentIntentClientSecret).error }),
    presentKeyedCard: (_, givenUp) => withCard(givenUp, () => ({})),
    confirmKeyedCard: ({ clientSecret }) => ({ error: payments.chargeKeyed(clientSecret, state.card).error }),
  };

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [name, call] = Object.entries(calls).find(([known]) => request.url === `/reader/${known}`) ?? [];
    if (!name || !call || request.method !== 'POST') return void response.writeHead(404).end();
    const givenUp = new AbortController();
    response.on('close', () => givenUp.abort());

    const answer = await call(asRecord(await json(request)), givenUp.signal);
    if (state.fault === 'cut' && CHARGING_CALLS.includes(name)) return void response.destroy();
    await pause(state.delayMs, undefined, { signal: givenUp.signal });
    response.writeHead(200, { 'Content-Type': 'application/json' }).end(JSON.stringify(words.cardAnswer(name, answer)));
  }

  // A register may hang up in the middle of its call.
  const server = createServer((request, response) => void serve(request, response).catch(() => response.destroy()));
  server.on('close', disconnect);
  const { power, status, port: takenPort } = await startSwitchedServer(server, LOOPBACK, port);

  return {
    ...power,
    /** For BRIVEL_HOST_CARD_READER, or the `cardReader` of `startApp`. */
    url: `http://${LOOPBACK}:${takenPort}/reader`,
    /** Each time that a customer paid, online or offline. `amount` is in cents. */
    charged: payments.charged,
    getState: () => ({
      ...state,
      isOn: status().isOn,
      isConnected,
      isWaitingForCard: waitingForCard !== null,
      storedOffline: payments.stored.length,
    }),
    set(change: Partial<CardReaderState>): void {
      state = { ...state, ...change };
      if (state.card !== 'storesOffline') payments.forwardStored();
      changes.emit('set');
    },
  };
}
