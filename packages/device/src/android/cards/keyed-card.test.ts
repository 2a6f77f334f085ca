import { expect, test, vi } from 'vitest';
import { keyedCard } from './keyed-card';

const sheet = vi.hoisted(() => ({
  presentPaymentSheet: vi.fn<() => unknown>(),
  confirmPaymentSheetPayment: vi.fn<() => unknown>(),
  retrievePaymentIntent: vi.fn<() => unknown>(),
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

test.each([
  ['charged', { paymentIntent: { status: 'Succeeded' } }, {}],
  ['not charged', { paymentIntent: { status: 'RequiresPaymentMethod' } }, { error: LOST }],
  ['out of reach', { error: { code: 'Failed' } }, { error: { ...LOST, isInDoubt: true } }],
])('a charge without an answer is looked up: %s', async (_, found, answer) => {
  sheet.confirmPaymentSheetPayment.mockReturnValue({ error: LOST });
  sheet.retrievePaymentIntent.mockReturnValue(found);
  expect(await keyedCard.confirm()).toEqual(answer);
});
