import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { createReaderAttempts } from './reader-attempts';

const KEY = 'brivel:stripe-terminal-attempts:v1';
const attempt = (orderId: number, id: string, totalCents = 500) => ({
  orderId,
  storeId: 3,
  totalCents,
  clientSecret: ` ${id}_secret_x `,
});

beforeEach(resetCoreState);

test.each([true, false])(
  'one for each order, none lost and none in plain storage (secure store: %s)',
  async (hasSecureStore) => {
    testDevice.hasSecureStore = hasSecureStore;
    const attempts = createReaderAttempts();
    const find = async (orderId: number, cents = 500) =>
      (await attempts.findReusableStripeTerminalAttempt(orderId, 3, cents))?.paymentIntentId;
    await Promise.all(
      [attempt(1, 'pi_1'), attempt(2, 'pi_2'), attempt(1, 'pi_3', 600)].map(attempts.saveStripeTerminalAttempt),
    );
    await expect(attempts.saveStripeTerminalAttempt({ ...attempt(2, ''), clientSecret: '_secret_x' })).rejects.toThrow(
      'valid PaymentIntent',
    );
    expect([await find(1), await find(1, 600), await find(2)]).toEqual([undefined, 'pi_3', 'pi_2']);
    await attempts.removeStripeTerminalAttempt('pi_2');
    expect([await find(2), testDevice.stored.has(KEY)]).toEqual([undefined, false]);
  },
);

test("a removal that can't read the list keeps the other orders' attempts", async () => {
  const attempts = createReaderAttempts();
  await attempts.saveStripeTerminalAttempt(attempt(1, 'pi_1'));
  vi.spyOn(device.secrets!, 'getItem').mockRejectedValueOnce(new Error('The key store is locked.'));
  await attempts.removeStripeTerminalAttempt('pi_2');
  expect(await attempts.findReusableStripeTerminalAttempt(1, 3, 500)).not.toBeNull();
});

test('a device that takes no secret says so in words', async () => {
  vi.spyOn(device.secrets!, 'setItem').mockRejectedValueOnce(new Error('javax.crypto.BadPaddingException'));
  await expect(createReaderAttempts().saveStripeTerminalAttempt(attempt(1, 'pi_1'))).rejects.toThrow(/no card can be/);
});

test('an older list moves into the secure store', async () => {
  const old = { ...attempt(1, 'pi_1'), paymentIntentId: 'pi_1', createdAt: '2026-01-01T00:00:00Z' };
  await device.storage.setItem(KEY, JSON.stringify([{ orderId: '1' }, old]));
  expect(await createReaderAttempts().findReusableStripeTerminalAttempt(1, 3, 500)).toEqual(old);
  expect([testDevice.stored.has(KEY), testDevice.secrets.get(KEY)]).toEqual([false, JSON.stringify([old])]);
});

test('each business has its own, though they count their orders alike', async () => {
  const attempts = createReaderAttempts();
  const find = async () => (await attempts.findReusableStripeTerminalAttempt(1, 3, 500))?.paymentIntentId;
  await signInForTest({ tenant: 'acme' });
  await attempts.saveStripeTerminalAttempt(attempt(1, 'pi_1'));
  await signInForTest({ tenant: 'other' });
  expect(await find()).toBeUndefined();
  await attempts.saveStripeTerminalAttempt(attempt(1, 'pi_2'));
  await signInForTest({ tenant: 'acme' });
  expect(await find()).toBe('pi_1');
});
