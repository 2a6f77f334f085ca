import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test } from 'vitest';
import { ordersRepository, paymentRepository } from '.';
import { failure, scriptAppService } from '../testing';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

const charge = { storeId: 3, orderId: 41, totalCents: 1250 };

test("the store's publishable key outranks the build's, and without either there is none", async () => {
  scriptAppService({ 'GET store/stripe/3': { publicKey: ' pk_store ' }, 'GET store/stripe/4': failure(403) });
  await expect(paymentRepository.getPublishableKey(4)).rejects.toThrow('No Stripe publishable key is configured');
  testDevice.buildConfig.STRIPE_PUBLISHABLE_KEY = 'pk_build';
  expect(await paymentRepository.getPublishableKey(4)).toBe('pk_build');
  expect(await paymentRepository.getPublishableKey(3)).toBe('pk_store');
});

test.each([
  ['a bare text', 'cs_1', 'cs_1'],
  ['the older member', { clientSecret: null, secret: 'cs_2' }, 'cs_2'],
  ['a blank secret', { clientSecret: ' ', secret: 'cs_2' }, 'Stripe did not return a PaymentIntent client secret.'],
])('the client secret of %s', async (_, reply, outcome) => {
  scriptAppService({ 'POST payments/sessions': reply });
  expect(await paymentRepository.createManualCardClientSecret(charge).catch((error: Error) => error.message)).toBe(
    outcome,
  );
});

test('card requests carry cents, their fee quote and a key of their own', async () => {
  const service = scriptAppService({ 'POST payment-gateway/client/stripe/client_secret/3': { clientSecret: 'cs' } });
  await paymentRepository.createManualCardPaymentSession({ ...charge, customerId: null, feeQuoteId: 42 });
  expect(await paymentRepository.createTerminalClientSecret({ ...charge, email: '' })).toBe('cs');

  const [session, terminal] = service.requests;
  expect(session?.body).toEqual({
    storeId: 3,
    orderId: 41,
    channel: 'mobile',
    paymentMethodFamily: 'card',
    paymentMethodType: 'card',
    amountCents: 1250,
    currency: 'USD',
    idempotencyKey: session?.headers['x-idempotency-key'],
    description: 'feeQuoteId:42',
  });
  expect(terminal?.body).toEqual({
    totalAmount: 1250,
    platformFee: 0,
    orderId: 41,
    idempotencyKey: expect.any(String),
  });
});

test('only usable reader locations count', async () => {
  scriptAppService({
    'GET payment-gateway/client/stripe/location/3': [{}, { id: 7 }, { locationId: '', id: 'tml_2' }],
  });
  expect(await paymentRepository.getDefaultStripeLocationId(3)).toBe('tml_2');
  await expect(paymentRepository.getDefaultStripeLocationId(4)).rejects.toThrow('No Stripe Terminal location');
});

test.each([
  [{ id: 0, orderId: '77' }, { id: 41 }, 77],
  [{}, { id: 41 }, 41],
  [undefined, {}, 0],
])('a card-reader checkout answered %j for the order %j is order %i', async (reply, payload, orderId) => {
  scriptAppService({ 'POST order/kiosk/card-reader/Reader/pi_1': reply });
  expect(await ordersRepository.createCardReaderCheckout('Reader', 'pi_1', payload)).toMatchObject({ orderId });
});

test("a new order travels under the ticket's key, and a deletion without the right is not sent", async () => {
  const service = scriptAppService();
  await ordersRepository.saveRunningOrder({}, { idempotencyKey: 'pos:1:save' });
  await ordersRepository.createCashierCheckout({}, { idempotencyKey: 'pos:1:checkout' });
  await expect(ordersRepository.deleteOrder(41)).rejects.toThrow('Only an active manager, owner, or admin');
  expect(service.requests.map(({ headers }) => headers['x-idempotency-key'])).toEqual(['pos:1:save', 'pos:1:checkout']);
});
