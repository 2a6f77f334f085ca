import { heldReply, settle } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { createFakeCardReader, type FakeCardReader, testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { startApp } from '../testing/start-app';
import { createReaderOwnership } from './reader-owner';

let reader: FakeCardReader;
const tokenProvider = vi.fn(async () => 'pst_1');

async function connect(): Promise<void> {
  const [found] = reader.readers;
  if (found) await reader.connectReader({ discoveryMethod: 'internet', reader: found });
}
const callsOf = () => reader.calls.map(({ name }) => name);

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  reader = testDevice.cardReader = createFakeCardReader();
  reader.configure({ tokenProvider, logLevel: 'error' });
  await reader.initialize();
  reader.calls.length = 0;
  tokenProvider.mockClear();
});

test.each([
  ['the same store', 'acme', 3, 1, 0],
  ['another store', 'acme', 4, 2, 1],
  ['another business', 'other', 3, 2, 1],
])('the reader stays connected for %s or is connected anew', async (_, tenant, storeId, connections, tokens) => {
  await createReaderOwnership().whileOwned(connect);
  await signInForTest({ tenant, storeId });
  // Also after a restart.
  await createReaderOwnership().whileOwned(async () => {
    if (!reader.connected) await connect();
  });
  expect(callsOf().filter((name) => name === 'connectReader')).toHaveLength(connections);
  expect(tokenProvider).toHaveBeenCalledTimes(tokens);
});

test('a reader that holds offline payments keeps their credentials, and takes no card for another store', async () => {
  const ownership = createReaderOwnership();
  await ownership.whileOwned(connect);
  reader.stored.push({ id: 'pi_1', status: 'succeeded', amount: 1500, currency: 'usd' });
  const pay = vi.fn(async () => 'paid');
  await authStore.setStoreId(4);
  await expect(ownership.whileOwned(pay)).rejects.toThrow('still holds offline payments');
  expect([pay.mock.calls, callsOf()]).toEqual([[], ['connectReader']]);
  await authStore.setStoreId(3);
  expect(await ownership.whileOwned(pay)).toBe('paid');

  reader.forwardStored();
  await authStore.setStoreId(4);
  expect(await ownership.whileOwned(pay)).toBe('paid');
});

test('no reader is taken away during a payment, and none is given on a failed call', async () => {
  const ownership = createReaderOwnership();
  const payment = heldReply();
  const running = ownership.whileOwned(async () => {
    await connect();
    await payment.reply();
  });
  await settle();
  await authStore.setStoreId(4);
  const other = vi.fn(async () => undefined);
  await expect(ownership.whileOwned(other)).rejects.toThrow('still busy');
  await payment.release();
  await running;

  reader.before = (name) => (name === 'clearCredentials' ? { code: 'X', message: 'No.' } : undefined);
  await expect(ownership.whileOwned(other)).rejects.toThrow('No.');
  vi.spyOn(device.cardReader, 'getOfflineStatus').mockRejectedValueOnce(new Error('Unread.'));
  await expect(ownership.whileOwned(other)).rejects.toThrow('Unread.');
  expect(other).not.toHaveBeenCalled();
});

test('after a restart the reader gets no token of another store until what it holds is uploaded', async () => {
  const { terminal, stop, reader: held } = await startApp();
  await terminal.ensureStripeTerminalInitialized();
  reader = held;
  await createReaderOwnership().whileOwned(connect);
  held.stored.push({ id: 'pi_1', status: 'succeeded', amount: 1500, currency: 'usd' });
  held.notify({ type: 'offlineStatusChanged', status: await held.getOfflineStatus() });
  await settle();
  stop();

  async function startAt(storeId: number) {
    await authStore.setStoreId(storeId);
    const app = await startApp({ 'GET payment-gateway/client/stripe/connection_token/4': { secret: 'pst_4' } });
    const start = app.terminal.ensureStripeTerminalInitialized();
    await start.finally(settle).finally(app.stop);
  }
  await expect(startAt(4)).rejects.toThrow('still holds offline payments');
  // Its own may start it, and by now it holds none.
  await startAt(3);
  await startAt(4);
});
