/*
 * Checks the words and policies around card payments: what a decline tells the cashier and whether
 * it is soft, which accounts count as approved, and how a refusal is dug out of a checkout
 * failure.
 */
import { expect, test } from 'vitest';
import {
  DEFAULT_CHECKOUT_ERROR_MESSAGE,
  isKnownStripeDeclineCode,
  isStripeConnectApproved,
  normalizeStripeApprovalStatus,
  parseCheckoutError,
  stripeDeclinePolicy,
} from '../messages';
import { ADVICE } from './decline-table';

const NO_FUNDS = 'The card has insufficient funds.';
const SAYS_NOTHING = { isSoft: false, sensitive: true, userMessage: 'The card could not be approved.' };

// Advice can turn a decline soft or hard, but 'stolen_card' and a radar block stay hard and say
// nothing specific. 'constructor' is a name that every plain object inherits, so it must be
// treated like an unknown code.
test.each([
  [' INSUFFICIENT_FUNDS ', {}, { isSoft: true, userMessage: NO_FUNDS, logLevel: 'info' }],
  [
    'insufficient_funds',
    { adviceCode: 'DO_NOT_TRY_AGAIN' },
    { isSoft: false, userMessage: NO_FUNDS, logLevel: 'warn' },
  ],
  ['do_not_honor', { adviceCode: 'try_again_later' }, { isSoft: true, suggestedAction: ADVICE.retry }],
  ['expired_card', { adviceCode: 'confirm_card_data' }, { isSoft: true, logLevel: 'warn' }],
  ['stolen_card', { adviceCode: 'try_again_later' }, SAYS_NOTHING],
  ['insufficient_funds', { radarBlocked: true }, SAYS_NOTHING],
  ['constructor', { adviceCode: 'try_again_later' }, SAYS_NOTHING],
  [null, {}, SAYS_NOTHING],
])('the decline "%s" with %j', (code, options, policy) => {
  expect(stripeDeclinePolicy(code, options)).toMatchObject(policy);
});

test('a decline code is known only as it was received', () => {
  // Unlike the policy lookup, this check doesn't fold case, so 'LOST_CARD' is unknown here.
  expect(['lost_card', 'LOST_CARD', 'toString', null].map(isKnownStripeDeclineCode)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('only an approved account may process cards', () => {
  expect(normalizeStripeApprovalStatus('paused')).toBe('NOT_REQUESTED');
  const accounts = [{ stripeApprovalStatus: 'approved' }, { stripeApprovalStatus: 'PENDING' }, {}, null];
  expect(accounts.map(isStripeConnectApproved)).toEqual([true, false, false, false]);
});

const MISPLACED = 'barcode 123 is not currently located in location 7';

// The list is cut out from the first opening bracket to the last closing one, so the words and the
// (400) around it do no harm. A bare object is not a list, and a text without a closing bracket
// can't be cut, so both get the default message.
test.each([
  [
    new Error(`Refused: [\n{"Error":"${MISPLACED}"}\n] (400)`),
    `${MISPLACED} Please check the Biotrack system directly to verify the item's location.`,
    'long15',
  ],
  ['[{"Error":"Over the limit"}]', 'Over the limit', 'short'],
  [{ message: '{"Error":"Not a list"}' }, DEFAULT_CHECKOUT_ERROR_MESSAGE, 'short'],
  ['[{"Error":', DEFAULT_CHECKOUT_ERROR_MESSAGE, 'short'],
  [null, DEFAULT_CHECKOUT_ERROR_MESSAGE, 'short'],
])('the checkout failure %o', (error, message, kind) => {
  expect(parseCheckoutError(error)).toEqual({ message, kind });
});
