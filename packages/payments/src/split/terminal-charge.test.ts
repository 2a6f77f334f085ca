/*
 * Drives the terminal charge of a split check against a scripted service, and checks both its
 * result and the requests it sends. `terminal` builds a charge in which each step succeeds, and a
 * test replaces single routes to make one step go wrong. The answers to the dialog go in through
 * `charge`, and `bodies` reads back what was sent to one route. The charge takes its station from
 * the cashier's session, so that is set up again before each test.
 */
import { Endpoint } from '@brivel/api';
import { failure, inTurn, type Script, scriptAppService } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs } from '@brivel/offline/testing';
import { buildAmountCheckPayload } from '@brivel/sale-rules';
import { beforeEach, expect, test, vi } from 'vitest';
import { createSplitTerminalCharge, type SplitChargeRequest } from '.';

// Polling waits two seconds between reads; without that wait a checkout that never settles runs
// through its 90 steps at once.
vi.mock(import('@brivel/core'), async (original) => ({ ...(await original()), pause: async () => undefined }));

/**
 * `bodies` compares these keys with method and path as whole strings, so each must match a sent
 * request exactly.
 */
const METHODS = 'GET payment-gateway/client/3/cashier';
const DEVICES = `GET ${Endpoint.SQUARE_TERMINAL_DEVICES(3)}`;
const QUOTE = 'POST payment/fees/quote';
const VALIDATE = 'POST order/44/split-checks/validate';
const CREATE = 'POST order/44/split-checks';
const ATTEMPT = `POST ${Endpoint.SQUARE_PAYMENT_ATTEMPTS(3)}`;
const OPEN = `POST ${Endpoint.SQUARE_TERMINAL_CHECKOUTS(3)}`;
const READ = `GET ${Endpoint.SQUARE_TERMINAL_CHECKOUT(3, 'c1')}`;
const CANCEL = `POST ${Endpoint.SQUARE_TERMINAL_CHECKOUT_CANCEL(3, 'c1')}`;

/**
 * The check comes to 10.00, so a quote is accepted only with a basis of 1000; with 30 of fees the
 * guest pays 1030.
 */
const FEES = {
  quoteId: 'q1',
  currency: 'USD',
  feeBasisCents: 1000,
  processingFeeCents: 30,
  customerChargeTotalCents: 1030,
};
const checkout = (status: string, message?: string) => ({ checkoutId: 'c1', status, message });

function terminal(script: Script = {}, fields: Partial<SplitChargeRequest> = {}) {
  // The other station's terminal is listed first, so taking simply the first paired one would fail
  // the test. `script` is spread last and overrides these answers.
  const service = scriptAppService({
    [METHODS]: [{ id: 2, name: 'Square Terminal', title: 'Square Terminal', type: 'CARD', active: true }],
    [DEVICES]: [
      { deviceId: 'other', stationId: 6, status: 'PAIRED' },
      { deviceId: 'mine', stationId: 5, status: 'PAIRED' },
    ],
    [QUOTE]: FEES,
    [CREATE]: { id: 71 },
    [ATTEMPT]: { paymentAttemptId: 'a1' },
    [OPEN]: checkout('PENDING'),
    [READ]: checkout('COMPLETED'),
    ...script,
  });
  const collect = createSplitTerminalCharge();
  // The check takes 10 of an order of 30, so a third of tax and tip goes with it: 0.80 and 1.00,
  // which leaves a subtotal of 8.20.
  const payload = buildAmountCheckPayload({ totalAmount: 30, tax: 2.4, tips: 3 }, 10);
  const start = () => collect({ orderId: 44, storeId: 3, payload, ...fields });

  /** The charge's result, or its error. */
  const charge = (...answers: Parameters<typeof answeringDialogs>[1][]) =>
    answeringDialogs(
      start().catch((error: unknown) => error),
      ...answers,
    );
  const bodies = (line: string) =>
    service.requests.filter(({ method, path }) => `${method} ${path}` === line).map(({ body }) => body);
  return { start, charge, bodies };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 2, stationId: 5 });
});

test('a check is quoted, confirmed, saved with its fees and paid, and meanwhile nothing else charges its order', async () => {
  const onSplitCheckSaved = vi.fn();
  const onReaderActive = vi.fn();
  const { start, charge, bodies } = terminal({}, { onSplitCheckSaved, onReaderActive });
  // This answer runs while the dialog is open and the first charge holds order 44. The second one
  // is refused before it asks for a quote.
  const outcome = await charge(async () => {
    expect(testDevice.dialogs[0]?.message).toBe('Charge 10.30 USD on this station’s Square Terminal?');
    await expect(start()).rejects.toThrow('A Square payment is already in progress for this order.');
    return 'Pay';
  });

  expect(outcome).toBe('completed');
  expect(bodies(QUOTE)).toMatchObject([
    { subtotalCents: 820, taxCents: 80, tipCents: 100, quoteScope: 'REQUESTED_AMOUNT' },
  ]);
  expect(bodies(CREATE)).toMatchObject([{ subtotalAmount: 8.2, totalAmount: 10, processingFeeAmount: 0.3 }]);
  // The tip is sent apart from the amount: 1000 - 100 = 900.
  expect(bodies(ATTEMPT)).toMatchObject([
    { splitCheckId: 71, channel: 'TERMINAL', amountCents: 900, tipCents: 100, feeQuoteId: 'q1' },
  ]);
  expect(bodies(OPEN)).toEqual([{ paymentAttemptId: 'a1', deviceId: 'mine' }]);
  expect(onSplitCheckSaved).toHaveBeenCalledWith(71);
  // The first call hands over the stop function, the last one, without an argument, reports the
  // end.
  expect(onReaderActive.mock.calls).toEqual([[expect.any(Function)], []]);
  // Reaching the dialog again proves that the order was released. Declining stops before
  // validation, so the count stays at one.
  expect(await charge('Cancel')).toBe('canceled');
  expect(bodies(VALIDATE)).toHaveLength(1);
});

// Rows without an answer end before the dialog; the last two are confirmed and then fail while the
// check is validated or saved.
test.each<[string, Script, string[], unknown]>([
  ['a store without Square', { [METHODS]: [] }, [], 'not-square'],
  [
    'no terminal at this station',
    { [DEVICES]: [] },
    [],
    { message: expect.stringContaining('No paired Square Terminal') },
  ],
  [
    'a quote that is a cent off',
    { [QUOTE]: { ...FEES, feeBasisCents: 1001 } },
    [],
    { message: expect.stringContaining('totals changed') },
  ],
  ['a refused check', { [VALIDATE]: () => failure(400, 'Too much.') }, ['Pay'], { message: 'Too much.' }],
  [
    'a check without an id',
    { [CREATE]: {} },
    ['Pay'],
    { message: 'The split check could not be saved before payment.' },
  ],
])('%s never reaches the terminal', async (_, script, answers, outcome) => {
  const { charge, bodies } = terminal(script);
  // The wrapping object lets one matcher compare a plain string as well as an error.
  expect({ outcome: await charge(...answers) }).toMatchObject({ outcome });
  expect(bodies(ATTEMPT)).toEqual([]);
});

const unpaid = (reason: string) => ({
  retryAllowed: true,
  message: expect.stringContaining(`${reason} The order remains unpaid.`),
});
const doubtful = { message: expect.stringMatching(/^Gone\. Check the Terminal/) };
const gone = () => failure(400, 'Gone.');

// In the decline, FAILED alone offers no retry: polling goes on after the cancel until CANCELED
// arrives, and its message becomes the reason.
test.each<[string, Script, boolean, unknown]>([
  [
    'a decline',
    {
      [READ]: inTurn(checkout('FAILED'), checkout('FAILED'), checkout('CANCELED', 'No funds.')),
      [CANCEL]: checkout('FAILED'),
    },
    false,
    unpaid('No funds.'),
  ],
  ['a stop', { [CANCEL]: checkout('cancelled') }, true, unpaid('Square payment declined or canceled.')],
  ['a stop that comes too late', { [CANCEL]: checkout('COMPLETED') }, true, 'completed'],
  [
    'a stop that is never confirmed',
    { [READ]: checkout('PENDING'), [CANCEL]: checkout('PENDING') },
    true,
    { retryAllowed: false },
  ],
  ['a failed read of a paid checkout', { [READ]: gone, [CANCEL]: checkout('COMPLETED') }, false, 'completed'],
  ['a failed read and a failed cancel', { [READ]: gone, [CANCEL]: gone }, false, doubtful],
])('%s sends one cancel', async (_, script, stops, outcome) => {
  // A stop is asked for as soon as it is handed over, before the first poll, so the cancel goes
  // out ahead of any read.
  const { charge, bodies } = terminal(script, { splitCheckId: 70, onReaderActive: (stop) => stops && stop?.() });
  expect({ outcome: await charge('Pay') }).toMatchObject({ outcome });
  expect(bodies(CANCEL)).toHaveLength(1);
  // A polling step reads at most once, and the stop that is never confirmed uses up its 90 steps.
  expect(bodies(READ).length).toBeLessThanOrEqual(90);
  expect(bodies(CREATE)).toEqual([]);
});
