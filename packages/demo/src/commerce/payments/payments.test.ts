/*
 * Checks what the demo answers to quotes, charges, payment sessions and the till policy. Each test
 * starts with its own demo business, so a switched policy or an open session doesn't reach another
 * test.
 */
import { expect, test } from 'vitest';
import { demoBusiness } from '../../testing/demo-business';

// The fee quote adds up 1000 + 83 + 150 - 100 = 1133, and unreadable cents count as zero. A rate
// of 1250 is 12.5%, so 2000 gives 250. A quote without a type is answered as FIXED but still
// reckoned by its rate.
test.each([
  [
    'payment/fees/quote',
    { subtotalCents: 1000, taxCents: 83, tipCents: 150, discountCents: 100 },
    { customerChargeTotalCents: 1133, processingFeeCents: 0 },
  ],
  ['payment/fees/validate', { subtotalCents: 'x' }, { customerChargeTotalCents: 0 }],
  [
    'pos/discounts/quote',
    { discountType: 'PERCENT', subtotalCents: 2000, requestedRateBps: 1250 },
    { discountCents: 250 },
  ],
  [
    'pos/discounts/quote',
    { discountType: 'FIXED', requestedAmountCents: 300, requestedRateBps: 1 },
    { discountCents: 300 },
  ],
  [
    'pos/discounts/quote',
    { subtotalCents: 2000, requestedRateBps: 500 },
    { discountType: 'FIXED', discountCents: 100 },
  ],
  ['payment-gateway/client/stripe/1/charge', { amount: '12.5' }, { status: 'succeeded', amountReceived: 12.5 }],
  ['loyalty/redemptions/9/commit', {}, { status: 'COMPLETED', pointsEarned: 0 }],
])('%s of %j', (path, body, expected) => {
  expect(demoBusiness('restaurant').ask(`POST ${path}`, body)).toMatchObject(expected);
});

test('a payment session is kept, and cancelled in place', () => {
  const { ask, record } = demoBusiness('restaurant');
  const session = record('POST payments/sessions', { orderId: 1007, amountCents: 1775 });
  const path = `payments/sessions/${Number(session.id)}`;
  ask(`POST ${path}/cancel`);
  // The session must equal the opened one in all but its status, so cancelling may neither remove
  // nor rebuild it.
  expect(ask(`GET ${path}`)).toEqual({ ...session, status: 'CANCELLED' });
  expect(() => ask('GET payments/sessions/5')).toThrow('Local demo payment session was not found.');
});

test('only a true boolean in a PUT switches the opening till count', () => {
  const { ask } = demoBusiness('restaurant');
  // The first request has the right method but a text, the second a boolean but the wrong method.
  // Neither may switch the setting.
  ask('PUT pos/policy', { requireOpeningTillCount: 'true' });
  ask('POST pos/policy', { requireOpeningTillCount: true });
  expect(ask('GET pos/policy')).toMatchObject({ security: { requireOpeningTillCount: false } });
  ask('PUT pos/policy', { requireOpeningTillCount: true });
  expect(ask('GET pos/policy?storeId=1')).toMatchObject({ security: { requireOpeningTillCount: true } });
});
