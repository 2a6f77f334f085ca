import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import { json } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { connectPage, startTestHost } from '../testing/host-page';
import { createLatch, listenForTest } from '../testing/peers';
import { createCounterCardReader, createCounterKeyedCard } from './counter-cards';

const SHEET = {
  publishableKey: 'pk',
  merchantDisplayName: 'Brivel',
  allowsDelayedPaymentMethods: false,
  returnURL: '',
};

/** A counter with the given routes; any other call stays unanswered. */
async function readerWith(routes: Record<string, (body: unknown, response: ServerResponse) => unknown>) {
  const server = createServer((request, response) => {
    void json(request).then((body) => routes[request.url?.replace('/reader/', '') ?? '']?.(body, response));
  });
  const page = connectPage(
    await startTestHost({ cardReaderUrl: `http://127.0.0.1:${await listenForTest(server)}/reader` }),
  );
  let isOver = false;
  onTestFinished(() => void (isOver = true));
  return { page, reader: createCounterCardReader(page.callCounter, () => isOver) };
}

test('starts with a token, and hears each notice once, also after the counter was away', async () => {
  const asked: unknown[] = [];
  const notice = { type: 'paymentForwarded', paymentIntent: { id: 'pi_1' } };
  const { reader } = await readerWith({
    initialize: (body, response) => asked.push(body) && response.end('{"lastNotice":4}'),
    notices(body, response) {
      const count = asked.push(body);
      if (count === 2) response.destroy();
      if (count === 3) response.end(JSON.stringify({ notices: [notice], lastNotice: 5 }));
    },
  });
  const listener = vi.fn();
  reader.subscribe(listener);

  reader.configure({ tokenProvider: () => Promise.reject(new Error('No store selected.')), logLevel: 'error' });
  expect([(await reader.initialize()).error?.message, reader.isInitialized()]).toEqual(['No store selected.', false]);
  reader.configure({ tokenProvider: async () => 'pst_1', logLevel: 'error' });
  expect(await reader.initialize()).toEqual({});

  await expect
    .poll(() => asked, { timeout: 10_000 })
    .toEqual([{ token: 'pst_1' }, { after: 4 }, { after: 4 }, { after: 5 }]);
  expect(listener.mock.calls).toEqual([[notice]]);
});

test.each<[string, (response: ServerResponse) => unknown]>([
  ['an error status', (response) => response.writeHead(404).end('{}')],
  ['no record', (response) => response.end('null')],
  ['a cut reply', (response) => response.write('{', () => response.destroy())],
])('%s is no approved card and no empty offline store', async (_, reply) => {
  const route = (_body: unknown, response: ServerResponse) => reply(response);
  const { page, reader } = await readerWith({
    initKeyedCard: route,
    confirmKeyedCard: route,
    retrievePaymentIntent: route,
    getOfflineStatus: route,
  });
  const keyed = createCounterKeyedCard(page.callCounter);
  await keyed.init({ ...SHEET, paymentIntentClientSecret: 'pi_1_secret_2' });
  expect((await keyed.confirm()).error?.code).toBe('ReaderCommunicationError');
  await expect(reader.getOfflineStatus()).rejects.toThrow();
});

test('a declined typed card is declined at once, and not in doubt', async () => {
  const error = { code: 'DECLINED_BY_STRIPE_API', message: 'No funds.', apiError: { code: 'card_declined' } };
  const { page } = await readerWith({
    initKeyedCard: (_, response) => response.end('{}'),
    confirmKeyedCard: (_, response) => response.end(JSON.stringify({ error })),
    retrievePaymentIntent: (_, response) => response.end('{"paymentIntent":{"status":"requiresPaymentMethod"}}'),
  });
  const keyed = createCounterKeyedCard(page.callCounter);
  await keyed.init({ ...SHEET, paymentIntentClientSecret: 'pi_1_secret_2' });
  expect(await keyed.confirm()).toEqual({ error });
});

test('a page that goes away gives up its wait for a card', async () => {
  const waiting = createLatch<ServerResponse>();
  const { page, reader } = await readerWith({ collectPaymentMethod: (_, response) => waiting.open(response) });
  const collecting = reader.collectPaymentMethod({ id: 'pi_1' });
  const ended = once(await waiting.opened, 'close');
  page.goAway();
  await ended;
  expect((await collecting).error).toBeDefined();
});
