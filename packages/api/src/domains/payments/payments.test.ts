/*
 * Runs the whole payments domain against a scripted service and checks both the results and the
 * requests that were sent. Replies are scripted by method and path, and each test sets up a
 * service of its own, so counts and generated keys start afresh.
 */
import { expect, test, vi } from 'vitest';
import { failure, inTurn, type Script, scriptedService } from '../../testing';
import { createPaymentsDomain } from '.';

const STRIPE = 'payment-gateway/client/stripe';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { ...service, payments: createPaymentsDomain(service.client) };
}

test('every reader connection gets a token of its own', async () => {
  const { payments, requests } = setUp({
    [`GET ${STRIPE}/connection_token/5`]: inTurn({ secret: 'a' }, { secret: 'b' }, { secret: 5 }),
  });
  // Each call takes the next scripted reply, so a cached or shared answer would show up as a wrong
  // value.
  const secret = () => payments.fetchStripeConnectionSecret(5);
  // The two calls start together, which also proves that requests in flight aren't merged.
  expect(await Promise.all([secret(), secret()])).toEqual(['a', 'b']);
  await expect(secret()).rejects.toThrow('Unexpected connection_token response.');

  for (const _ of [1, 2]) {
    await payments.fetchStripeConnectionTokenPlatform(5);
    await payments.fetchStripeConnectionTokenBrivel();
  }
  // Three secrets, then two rounds of two tokens: 3 + 2 * 2 = 7. Any reuse would make it fewer.
  expect(requests).toHaveLength(7);
});

test('a client secret may be null, but not missing', async () => {
  const { payments } = setUp({
    [`POST ${STRIPE}/client_secret/5`]: inTurn({ clientSecret: 'cs' }, { clientSecret: null }, 'cs'),
  });
  const secret = () => payments.fetchPaymentIntentClientSecret(5, { amount: 100 });
  // The array awaits its calls one after the other, so the scripted replies arrive in order. The
  // third reply is bare text, not a record, and must be refused.
  expect([await secret(), await secret()]).toEqual(['cs', null]);
  await expect(secret()).rejects.toThrow('Unexpected client_secret response.');
});

// A null member passes the turn to the next name, but a blank one ends the search, so 'later' is
// not reached. A failed request counts as no key.
test.each([
  [{ publishableKey: null, publicKey: ' x ' }, 'x'],
  [{ publicKey: '  ', key: 'later' }, null],
  [{ key: 5 }, null],
  [failure(500), null],
])('the publishable key of %j', async (reply, key) => {
  const { payments } = setUp({ [`GET ${STRIPE}/publishable-key`]: reply });
  expect(await payments.fetchStripePlatformPublishableKey()).toBe(key);
});

test("a payment's key is the caller's, else the body's, else a fresh one", async () => {
  const { payments, requests } = setUp();
  await payments.createPaymentSession({ amount: 1, idempotencyKey: 'body' }, { idempotencyKey: 'caller' });
  await payments.createPaymentSession({ amount: 1, idempotencyKey: 'body' });
  await payments.createPaymentSession({ amount: 1 });
  await payments.createTerminalPaymentAttempt({ amount: 1, clientAttemptId: 'attempt' });
  await payments.reconcileOfflineTerminalAttempt({ clientAttemptId: 'stored' });

  expect(requests.map(({ headers }) => headers['x-idempotency-key'])).toEqual([
    'caller',
    'body',
    'generated-1',
    'attempt',
    'stored',
  ]);
});

test("a promo code is asked for at the register's time", async () => {
  // Months count from 0 in Date.UTC, so this is 2 January.
  vi.useFakeTimers({ now: Date.UTC(2026, 0, 2, 3, 4, 5) });
  const { payments, sent } = setUp();
  await payments.fetchPromoByStoreAndCode(5, '10% off');
  // The percent sign of the code is itself encoded, so '10% off' travels as 10%25%20off.
  expect(sent()).toEqual(['GET promo-code/cashier/5/10%25%20off?currDate=2026-01-02T03%3A04%3A05.000Z']);
});
