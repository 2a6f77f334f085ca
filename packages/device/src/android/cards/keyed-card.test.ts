import { expect, onTestFinished, test, vi } from 'vitest';
import { createLatch } from '../../testing/peers';
import { keyedCard } from './keyed-card';

const sheet = vi.hoisted(() => ({
  presentPaymentSheet: vi.fn<() => unknown>(),
  confirmPaymentSheetPayment: vi.fn<() => unknown>(),
  initStripe: vi.fn<() => unknown>(),
  initPaymentSheet: vi.fn<() => unknown>(),
  retrievePaymentIntent: vi.fn<(clientSecret: string) => unknown>(),
}));
vi.mock('@stripe/stripe-react-native', () => sheet);

test.each([
  ['was filled in', { paymentOption: { label: '4242' }, didCancel: false }, undefined],
  ['was closed', { error: { code: 'Canceled', message: 'Canceled.' } }, 'Canceled'],
  ['was closed over the card of an earlier try', { paymentOption: { label: '4242' }, didCancel: true }, 'Canceled'],
])('a card is charged only if its form was filled in: it %s', async (_, answer, code) => {
  sheet.presentPaymentSheet.mockReturnValue(answer);
  expect((await keyedCard.present()).error?.code).toBe(code);
});

const LOST = { code: 'Failed', message: 'The connection was lost.' };
const DECLINED = { ...LOST, declineCode: 'insufficient_funds' };
const BUSY = { ...LOST, stripeErrorCode: 'lock_timeout' };
const NO_CARD = { status: 'RequiresPaymentMethod' };
const inDoubt = { error: { ...LOST, isInDoubt: true } };

test.each([
  ['charged', LOST, [{ status: 'Succeeded' }], {}],
  ['declined', DECLINED, [NO_CARD], { error: DECLINED }],
  // It stays with the payment until the next card has its answer.
  ['still at work after another card was declined', LOST, [{ ...NO_CARD, lastPaymentError: DECLINED }], inDoubt],
  ['charged only after the first look', LOST, [NO_CARD, { status: 'Succeeded' }], {}],
  ['never seen at the card', LOST, [NO_CARD], inDoubt],
  ['refused only because an earlier charge is under way', BUSY, [NO_CARD], { error: { ...BUSY, isInDoubt: true } }],
  ['still at work', LOST, [{ status: 'Processing' }], inDoubt],
  ['out of reach', LOST, [undefined], inDoubt],
])('a charge without an approval is looked up: %s', async (_, error, found, answer) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  sheet.confirmPaymentSheetPayment.mockReturnValue({ error });
  sheet.retrievePaymentIntent.mockReturnValue({ paymentIntent: found.at(-1) });
  sheet.retrievePaymentIntent.mockReturnValueOnce({ paymentIntent: found[0] });
  const confirmed = keyedCard.confirm();
  await vi.advanceTimersByTimeAsync(11_000);
  expect(await confirmed).toEqual(answer);
});

test('after a restart a charge is looked up with its own key', async () => {
  const lookUp = () =>
    keyedCard.lookUp({ publishableKey: 'pk_2', clientSecret: 'pi_1_secret_a', mayBeCharging: false });
  sheet.retrievePaymentIntent.mockReturnValue({ paymentIntent: { status: 'Succeeded' } });
  expect(await lookUp()).toBe('approved');
  expect(sheet.initStripe).toHaveBeenCalledWith({ publishableKey: 'pk_2' });
  sheet.retrievePaymentIntent.mockReturnValue({ error: { code: 'Unknown', message: 'No connection.' } });
  expect(await lookUp()).toBe('unknown');
});

test('a charge that outlives its sheet is looked up as itself, not as the payment of the next sheet', async () => {
  const open = (paymentIntentClientSecret: string) =>
    keyedCard.init({
      publishableKey: 'pk',
      merchantDisplayName: 'Brivel',
      allowsDelayedPaymentMethods: false,
      returnURL: 'brivel://stripe-redirect',
      paymentIntentClientSecret,
    });
  sheet.initPaymentSheet.mockReturnValue({});
  sheet.retrievePaymentIntent.mockImplementation((clientSecret) => ({
    paymentIntent: { status: clientSecret === 'pi_1_secret_a' ? 'RequiresPaymentMethod' : 'Succeeded' },
  }));
  const answer = createLatch<unknown>();
  sheet.confirmPaymentSheetPayment.mockReturnValue(answer.opened);

  await open('pi_1_secret_a');
  const confirmed = keyedCard.confirm();
  await open('pi_2_secret_b');
  answer.open({ error: DECLINED });
  expect(await confirmed).toEqual({ error: DECLINED });
});
