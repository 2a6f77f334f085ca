import { scriptAppService, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { STRIPE_RADAR_BLOCK_POLICY, STRIPE_UNKNOWN_DECLINE_POLICY } from '@brivel/ui/messages';
import { expect, test } from 'vitest';
import {
  formatStripePaymentIssueDiagnostics,
  logStripePaymentIssue,
  normalizeStripePaymentIssue,
  stripeDeclineAttemptLabel,
} from '.';

const issueOf = (raw: unknown, clientSecret?: string) =>
  normalizeStripePaymentIssue(raw, { fallbackMessage: 'Failed.', clientSecret });

const DECLINE = {
  error: {
    code: 'X',
    apiError: { code: 'card_declined', decline_code: 'insufficient_funds' },
    payment_intent: {
      id: 'pi_1',
      client_secret: 'pi_1_secret_hush',
      amount: 1,
      charges: {
        data: [
          {
            amount: 1250,
            currency: 'usd',
            outcome: { type: 'issuer_declined', networkStatus: ' declined_by_network ', network_decline_code: '51' },
            paymentMethodDetails: {
              cardPresent: { brand: 'AMERICAN_express', funding: 'credit', last4: '0005', cardholderName: 'ANA RUIZ' },
            },
          },
        ],
      },
    },
  },
};

test.each<[unknown, object]>([
  [undefined, { kind: 'payment_error', title: 'Payment Failed', message: 'Failed.', detail: null }],
  [new Error('Boom'), { kind: 'payment_error', message: 'Boom', detail: null, advice: null }],
  [{ code: 'DECLINED_BY_READER' }, { kind: 'declined', message: STRIPE_UNKNOWN_DECLINE_POLICY.userMessage }],
  [{ code: 'expired_card' }, { kind: 'declined', declineCode: 'expired_card' }],
  [
    { outcome: { reason: 'highest_risk_level' }, adviceCode: 'try_again_later' },
    { kind: 'declined', advice: STRIPE_RADAR_BLOCK_POLICY.suggestedAction },
  ],
  [{ paymentIntent: { status: 'requires_payment_method' } }, { kind: 'declined' }],
  [
    { code: 'CANCELED', paymentIntent: { status: 'requires_payment_method' } },
    { kind: 'payment_error', detail: 'Terminal SDK: CANCELED | Payment status: requires_payment_method' },
  ],
  [{ code: 'READER_DISCONNECTED' }, { kind: 'reader_error' }],
  [{ code: 'NOT_CONNECTED_TO_READER' }, { kind: 'payment_error' }],
  [
    { message: 'No.', advice_code: 'do_not_try_again' },
    { message: 'No.', advice: 'Please ask the customer for a different payment method.' },
  ],
  [
    DECLINE,
    {
      kind: 'declined',
      code: 'card_declined',
      declineCode: 'insufficient_funds',
      networkDeclineCode: '51',
      paymentIntentId: 'pi_1',
    },
  ],
])('failure %#', (raw, expected) => {
  const issue = issueOf(raw);
  expect(issue).toMatchObject(expected);
  expect(issueOf(issue)).toBe(issue);
});

test('the attempt is named by what is known of it', () => {
  expect(stripeDeclineAttemptLabel(issueOf(DECLINE), 999)).toBe('USD $12.50 - American Express Credit ending 0005');
  // As Android's reader spells it.
  const latestCharge = { paymentMethodDetails: { cardPresentDetails: { brand: 'visa', last4: '4242' } } };
  expect(stripeDeclineAttemptLabel(issueOf({ paymentIntent: { latestCharge } }))).toBe('Visa ending 4242');
  expect([999, null].map((cents) => stripeDeclineAttemptLabel(issueOf({}), cents))).toEqual([
    'USD $9.99 - Card',
    'Card',
  ]);
});

test('a decline is counted, anything else is reported, and no secret or name leaves', async () => {
  resetCoreState();
  await signInForTest();
  const service = scriptAppService();
  const ids = { brivel_order_id: 44, storeId: '3' };
  const fault = issueOf({ code: 'BUSY', message: 'The reader is busy.', token: 'hush' }, 'pi_2_secret_hush');
  logStripePaymentIssue('card_present checkout', issueOf(DECLINE), ids);
  logStripePaymentIssue('card_present checkout', fault, ids);
  await settle();

  expect(service.requests).toMatchObject([
    {
      path: 'payments/stripe/declines',
      body: {
        eventKey: 'client:pi_1:card_present checkout:insufficient_funds',
        orderId: 44,
        storeId: null,
        networkStatus: 'declined_by_network',
      },
    },
    { path: 'printer/failure-report', body: { reason: 'BUSY', message: 'The reader is busy. | Terminal SDK: BUSY' } },
  ]);
  const diagnostics = formatStripePaymentIssueDiagnostics('scope', fault, ids);
  expect(diagnostics).toContain('Order: 44\nStore: 3\nPaymentIntent: pi_2\n\nStack trace:\n(The native SDK');
  expect(JSON.stringify([service.requests, testDevice.logged, diagnostics])).not.toMatch(/hush|RUIZ/);
});
