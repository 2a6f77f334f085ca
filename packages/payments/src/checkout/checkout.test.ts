/*
 * Runs the checkout repository against a scripted app service and checks both what it answers and
 * which requests it sends, often in their exact order. A script maps a request line to a reply,
 * and the same line is later used to find the request among those sent. The sale helper sets up a
 * snapshot, a ticket and a service that knows order 44; dispensedSale builds on it for a cannabis
 * order that was dispensed earlier. Cashier session and reconcile queue live outside these
 * helpers, so they are set anew before each test.
 */
import { failure, heldReply, inTurn, type Script, scriptAppService, settle } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakeCardReader, testDevice } from '@brivel/device/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { beforeEach, describe, expect, test } from 'vitest';
import { createCheckoutRepository } from '.';
import { getStripeOfflineReconcileService } from '../reconcile';
import { takenPayment } from '../taking-cards';
import { saveStripeTerminalAttempt } from '../terminal';
import { cardTerminal } from '../terminal/card-terminal';
import { adultGuest, cartLine, paymentCapability, storeSnapshot, ticketWith } from '../testing';
import { buildCashierCheckoutPayload } from '../ticket';

/**
 * The key is the URL-encoded form of pos:test. Checkout asks for it before making an order, so a
 * script that answers with an order here stands for an earlier try that got through.
 */
const LOOKUP = 'GET kds/orders/sync?storeId=3&clientOrderKey=pos%3Atest';
const SAVE = 'POST order/kiosk/save';
const ORDER = 'GET order/admin/44';
const CASH = 'POST order/paid/cash/44';
const COMPENSATE = 'POST cannabis-compliance/orders/44/compensate-payment-failure';
const RESERVE = 'POST loyalty/redemptions/reserve';
const KEYED = 'POST order/payment/partial-pay/manual-card/44';
const READER = 'POST order/payment/paid/card-reader/44/pi_1';
const STRIPE = 'payment-gateway/client/stripe';
/**
 * Two off the price for 100 points. The reward's id and its points both return in the reservation
 * key, as in mobile-pos-44-6-100.
 */
const REWARD = { rewardId: 6, rewardName: 'Two off', discountAmount: 2, pointsRequired: 100 };
const CARDS = { supportsCardPresent: true, supportsManualCard: true };

/** The service makes order 44, which owes the ticket's total. */
function sale(fields: Partial<RestaurantPosTicket> = {}, script: Script = {}, businessType = 'restaurant') {
  // Capability 2 is picked by the Square tests through selectedPaymentCapabilityId. Its title
  // matters too, as the test on stores without mobile Square payments shows.
  const paymentCapabilities = [paymentCapability(1, 'Card', CARDS), paymentCapability(2, 'Square Reader', CARDS)];
  const bootstrap = storeSnapshot({ businessType, paymentCapabilities });
  const ticket = ticketWith(fields);
  // The total of order 44 comes from the same builder that checkout uses, so the saved order and
  // the ticket agree unless a test says otherwise. The test's own script is spread last and
  // therefore replaces a default reply for the same line.
  const service = scriptAppService({
    'POST order/cashier/checkout': { id: 44 },
    [SAVE]: { id: 44 },
    [ORDER]: { id: 44, paid: false, totalAmount: buildCashierCheckoutPayload(bootstrap, ticket).totalAmount },
    [RESERVE]: { redemptionId: 8 },
    'GET loyalty/program?storeId=3': { enabled: true, pointsPerDollar: 2 },
    ...script,
  });
  // Matches the whole line, query included, so a request with another id or parameter is not
  // counted.
  const requestsTo = (line: string) => service.requests.filter(({ method, path }) => `${method} ${path}` === line);
  const bodies = (line: string) => requestsTo(line).map(({ body }) => body);
  return {
    checkout: createCheckoutRepository(),
    request: { bootstrap, ticket },
    bootstrap,
    ticket,
    service,
    requestsTo,
    bodies,
  };
}

/**
 * Goes into the ticket and into the saved order alike, so that both carry the same quote id and
 * cart hash.
 */
const QUOTED = { selectedGuest: adultGuest(), cannabisQuoteId: 'q', cannabisCartHash: 'h' };
/**
 * The 10.8 is written out and has to equal the total of the ticket in dispensedSale: 10 for the
 * line and 0.8 tax, with no tip.
 */
const UNPAID = { id: 44, ...QUOTED, totalAmount: 10.8 };

/** A dispensary's order 44, which an earlier try has dispensed. */
function dispensedSale(script: Script) {
  // The lookup finds order 44 and the compliance status is already complete, so checkout reuses
  // that dispense and sends none of its own. Tests override the status, the cash reply or the
  // order to choose what goes wrong afterwards.
  const cart = [cartLine({ productCannabisModel: { barcodeId: 'B' } })];
  const found = {
    [LOOKUP]: { found: true, orderId: 44 },
    [ORDER]: UNPAID,
    'GET cannabis-compliance/orders/44/status': { orderId: 44, status: 'COMPLETE', retailDispenseTicketId: 881 },
  };
  return sale({ ...QUOTED, cart }, { ...found, ...script }, 'cannabis');
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  // Both ids come back in requests: cashier 2 as the actor of a loyalty reservation, station 5 in
  // a Square payment attempt.
  setActiveCashierSession({ cashierId: 2, stationId: 5 });
  // It outlives a test.
  await getStripeOfflineReconcileService().clear();
});

describe('cash', () => {
  test('a full sale, step by step', async () => {
    // The total is 10 less the reward of 2, plus 0.8 tax and a tip of 1, which makes 9.8. The tip
    // is 10 percent of the 10 before the reward, not of the 8 after it.
    const { checkout, bootstrap, ticket, service, bodies } = sale({
      selectedTableId: 5,
      selectedTipPercent: 10,
      selectedGuest: adultGuest(),
      loyaltyRedemption: REWARD,
    });
    expect(await checkout.submitCashCheckout(bootstrap, ticket, { cashTendered: 20 })).toEqual({
      orderId: 44,
      paymentIntentId: null,
      status: 'paid',
      message: 'Cash order created and marked paid.',
    });
    // The order is the point here. The ticket's context is written before the order is read back
    // for its total, the reward is committed before cash is recorded, and tip and points come
    // after the payment. A reward that fails therefore stops the sale while no cash has been sent.
    expect(service.sent()).toEqual([
      LOOKUP,
      'POST order/cashier/checkout',
      'PATCH order/44/orderType/1',
      'PATCH order/44/checkout-data',
      'PATCH order/44/tableNumber/12',
      'PATCH order/44/customer/9',
      ORDER,
      RESERVE,
      'POST loyalty/redemptions/8/commit',
      CASH,
      'PATCH order/44/tip/1',
      'GET loyalty/program?storeId=3',
      expect.stringMatching(/^PUT loyalty/),
      'POST loyalty/points/earn',
    ]);
    expect(bodies(RESERVE)).toMatchObject([{ reservationKey: 'mobile-pos-44-6-100', actorUserId: 2, storeId: 3 }]);
    // Change is 20 less 9.8, so 10.2, and it goes out under both change and changes. The amount is
    // what the guest handed over, not what the sale costs.
    expect(bodies(CASH)).toEqual([
      {
        totalAmount: 9.8,
        amount: 20,
        paymentType: 'cash',
        tips: 1,
        tipAmount: 1,
        tipSource: 'cash',
        tax: 0.8,
        change: 10.2,
        changes: 10.2,
      },
    ]);
    // Points are given on 8, the 10 of goods less the reward, without tax or tip. At 2 points a
    // dollar that makes 16.
    expect(bodies('POST loyalty/points/earn')).toMatchObject([
      { eligibleSpend: 8, pointsEarned: 16, idempotencyKey: 'mobile-pos:44:earn' },
    ]);
  });

  test.each<[string, Partial<RestaurantPosTicket>, string[]]>([
    [
      'a gift is redeemed and not reserved',
      { loyaltyRedemption: { ...REWARD, assignmentId: 31 } },
      ['POST customer-growth/offers/31/redeem'],
    ],
    [
      'so is one that only its row names',
      { loyaltyRedemption: { ...REWARD, pointsRequired: 0 }, checkoutFieldValues: { loyaltyOfferAssignmentId: '32' } },
      ['POST customer-growth/offers/32/redeem'],
    ],
    ['test mode takes and gives nothing', { loyaltyRedemption: REWARD, testMode: true }, []],
  ])('%s', async (_, fields, sent) => {
    // A loyalty program that answers 404 keeps points for the sale out of the expected lists,
    // which then hold just what was taken for the reward. It also shows that a missing program
    // does not fail a paid sale.
    const { checkout, bootstrap, ticket, service } = sale(
      { selectedGuest: adultGuest(), ...fields },
      { 'GET loyalty/program?storeId=3': failure(404) },
    );
    await checkout.submitCashCheckout(bootstrap, ticket);
    expect(service.sent().filter((line) => /^POST (loyalty|customer-growth)/.test(line))).toEqual(sent);
    expect(service.sent()).toContain(CASH);
  });

  // The tip is sent after the cash is recorded and outside the block that handles payment
  // failures, so its error reaches the caller as it is. Loyalty is handed the same promise and
  // gives nothing once that is rejected.
  test('a tip that is refused fails the sale, which then gives no points', async () => {
    const { checkout, bootstrap, ticket, bodies } = sale(
      { selectedGuest: adultGuest(), selectedTipPercent: 10 },
      { 'PATCH order/44/tip/1': failure(409, 'No tips.') },
    );
    await expect(checkout.submitCashCheckout(bootstrap, ticket)).rejects.toThrow('No tips.');
    // Checkout rejects as soon as the tip does, while the loyalty work may still be running.
    // Without this wait, points sent a moment later would go unnoticed.
    await settle();
    expect(bodies('POST loyalty/points/earn')).toEqual([]);
  });

  test('the debit reader is named, and closes no free order as cash does', async () => {
    const debit = { selectedPaymentCapabilityId: DEBIT_READER_CAPABILITY_ID };
    const pay = ({ checkout, bootstrap, ticket }: ReturnType<typeof sale>) =>
      checkout.submitCashCheckout(bootstrap, ticket);
    const named = sale(debit);
    await pay(named);
    // With no tender given, the amount is the full 10.8 and the change is 0. The reader's name
    // stands in both the payment type and the tip source.
    expect(named.bodies(CASH)).toMatchObject([
      { paymentType: 'DEBIT_READER', tipSource: 'DEBIT_READER', amount: 10.8, change: 0 },
    ]);

    // A zero total may be closed by cash alone, as validation allows it just for that payment
    // type. The debit sale fails after its order was made, so the error carries the order's id for
    // the register to go on with.
    const cart = [cartLine({ unitPrice: 0 })];
    await expect(pay(sale({ ...debit, cart }))).rejects.toMatchObject({ savedCheckoutOrderId: 44 });
    await expect(pay(sale({ cart }))).resolves.toMatchObject({ status: 'paid' });
  });

  // A voided dispense leaves the cashier with the plain payment error and an unlocked cart. If the
  // void answers anything else, or fails, the message names the order to reconcile and the cart
  // stays locked to it. The titles use the case's index because the rows have no names.
  test.each([
    [{ status: 'VOIDED' }, /^The drawer is closed\.$/, null],
    [
      { status: 'FAILED' },
      /Compensation is NM RLD compensation is FAILED; reconcile order #44 before retrying\. Original payment error: The drawer is closed\.$/,
      44,
    ],
    [failure(400, 'down'), /^Cash payment failed after NM RLD dispense\. Compensation is down;/, 44],
  ])('a payment that fails after a dispense has it voided, or locks the cart (%#)', async (reply, message, locked) => {
    // This 409 counts as a refusal, so the cash is known not to be recorded and a void may be
    // tried. The same status with Duplicate request is treated as a lost answer in the tests
    // further down.
    const { checkout, bootstrap, ticket, service } = dispensedSale({
      [COMPENSATE]: reply,
      [CASH]: failure(409, 'The drawer is closed.'),
    });
    await expect(checkout.submitCashCheckout(bootstrap, ticket)).rejects.toMatchObject({
      message: expect.stringMatching(message),
      rldCheckoutLockedOrderId: locked,
    });
    // One compensation and no new dispense: the earlier one is reused, and the void is not
    // repeated.
    expect(service.sent().filter((line) => /dispense|compensate/.test(line))).toEqual([COMPENSATE]);
  });

  test('a payment that fails after a dispense in the store’s own records leaves it to the next try', async () => {
    // A dispense captured locally is not one that the state's system holds, so there is nothing to
    // void there. It still stands for this order, which is why the error locks the ticket.
    const { checkout, bootstrap, ticket, service } = dispensedSale({
      'GET cannabis-compliance/orders/44/status': { orderId: 44, status: 'COMPLETE', captureMode: 'LOCAL_ONLY' },
      [CASH]: failure(409, 'The drawer is closed.'),
    });
    // Unlocked, the ticket could get another cart or tip, and then neither be paid nor changed back.
    await expect(checkout.submitCashCheckout(bootstrap, ticket)).rejects.toMatchObject({
      message: 'The drawer is closed.',
      rldCheckoutLockedOrderId: 44,
    });
    expect(service.sent()).not.toContain(COMPENSATE);
  });
});

describe('cash whose answer is lost', () => {
  // The cash entry covers the whole 10.8, which is what lets a lost answer be taken for a recorded
  // payment.
  const paid = { ...UNPAID, paid: true, orderPaymentModelList: [{ amount: 10.8, paymentType: 'cash' }] };

  test.each([
    ['is recorded when the order has it', paid, { status: 'paid' }, 0],
    // It may yet arrive, and the state must then have the sale.
    ['leaves the dispense alone while the order lacks it', UNPAID, /Compensation is unconfirmed/, 0],
    ['leaves the dispense alone when nobody can say', failure(409, 'down'), /Compensation is unconfirmed/, 0],
  ])('%s', async (_, orderAfterwards, outcome, voids) => {
    // The first two reads of the order come before the cash is sent and must show it unpaid. The
    // third is the question asked after the lost answer, and it alone differs between the cases.
    const { checkout, bootstrap, ticket, service } = dispensedSale({
      [ORDER]: inTurn(UNPAID, UNPAID, orderAfterwards),
      [COMPENSATE]: { status: 'VOIDED' },
      [CASH]: failure(409, 'Duplicate request'),
    });
    const paying = checkout.submitCashCheckout(bootstrap, ticket);
    if (typeof outcome === 'string' || outcome instanceof RegExp) await expect(paying).rejects.toThrow(outcome);
    else await expect(paying).resolves.toMatchObject(outcome);
    // The void is scripted to succeed, so a void sent by mistake would do its harm quietly.
    // Counting the requests is what shows that none went out.
    expect(service.sent().filter((line) => line === COMPENSATE)).toHaveLength(voids);
  });

  test("voids nothing in the next cashier's name, and locks the cart", async () => {
    // The cashier changes while the cash request is under way, so the owner captured before the
    // payment is no longer current when the failure is handled.
    const { checkout, bootstrap, ticket, service } = dispensedSale({
      [CASH]: () => setActiveCashierSession({ cashierId: 7 }),
    });
    await expect(checkout.submitCashCheckout(bootstrap, ticket)).rejects.toMatchObject({
      message: expect.stringContaining('session changed'),
      rldCheckoutLockedOrderId: 44,
    });
    // Nothing follows the cash, not even a read of the order: the check for a recorded payment is
    // skipped as well once the session belongs to somebody else.
    expect(service.sent().at(-1)).toBe(CASH);
  });
});

test('nothing is written to an order that is found paid', async () => {
  const { checkout, bootstrap, ticket, request, service } = sale(
    {},
    { [LOOKUP]: { found: true, orderId: 44, paid: true } },
  );
  await expect(checkout.saveRunningTicket(bootstrap, ticket)).rejects.toThrow('Refresh before saving again.');
  await expect(checkout.saveCouponTicket(bootstrap, ticket)).rejects.toThrow('Refresh before applying a coupon.');
  await expect(checkout.preflightCannabisCheckout(request)).rejects.toThrow('Refresh before taking another payment.');
  // A set, because each of the three calls looks the order up for itself. The paid flag in that
  // answer is enough to refuse, before the order is read or written.
  expect(new Set(service.sent())).toEqual(new Set([LOOKUP]));
});

// The ticket comes to 10.8. Cash for that sum means the same sale was paid before, so it is told
// as a success. With a card the guest would pay twice, and with 5.4 the order is not the sale now
// on the ticket.
test.each([
  ['by its own cash is told as paid', 'cash', 10.8, 'Order #44 was already paid.'],
  ['by a card takes no cash besides', 'card', 10.8, 'Refresh before taking another payment.'],
  ['at another total takes no cash for the rest', 'cash', 5.4, 'Refresh before taking another payment.'],
])('an order that is found paid %s', async (_, paymentType, amount, message) => {
  const order = { id: 44, paid: true, totalAmount: amount, orderPaymentModelList: [{ amount, paymentType }] };
  const { checkout, bootstrap, ticket, service } = sale(
    {},
    { [LOOKUP]: { found: true, orderId: 44, paid: true }, [ORDER]: order },
  );
  // Turns a rejection into a value, so that one set of checks serves both the case that succeeds
  // and those that are refused.
  const answer = await checkout.submitCashCheckout(bootstrap, ticket).catch((error: Error) => error);
  expect(answer.message).toContain(message);
  expect(answer instanceof Error).toBe(message.startsWith('Refresh'));
  // Reading the order is needed to learn how it was paid, and nothing is written in any of these
  // cases.
  expect(service.sent()).toEqual([LOOKUP, ORDER]);
});

test('a guest gets the points of a cash sale whose answer was lost', async () => {
  const order = {
    id: 44,
    paid: true,
    totalAmount: 10.8,
    orderPaymentModelList: [{ amount: 10.8, paymentType: 'cash' }],
  };
  const { checkout, bootstrap, ticket, bodies, service } = sale(
    { selectedGuest: adultGuest() },
    { [LOOKUP]: { found: true, orderId: 44, paid: true }, [ORDER]: order },
  );
  await checkout.submitCashCheckout(bootstrap, ticket);
  // The key is the same one that the full cash sale uses, since it is made from the order's id.
  // Earning again for order 44 can thus be recognised as a repeat.
  expect(bodies('POST loyalty/points/earn')).toMatchObject([{ customerId: 9, idempotencyKey: 'mobile-pos:44:earn' }]);
  expect(service.sent()).not.toContain(CASH);
});

test("a doubtful save that finds only the kitchen's provisional order commits it", async () => {
  // The first save answers without an id, which leaves its result in doubt. The second lookup then
  // finds the provisional order, and the save is sent again with id 44 to commit that one instead
  // of making another.
  const { checkout, bootstrap, ticket, bodies } = sale(
    {},
    { [LOOKUP]: inTurn(null, { found: true, orderId: 44, kdsTicketState: 'PROVISIONAL' }), [SAVE]: {} },
  );
  expect((await checkout.saveRunningTicket(bootstrap, ticket)).message).toBe(
    'Pending order #44 saved through the save route.',
  );
  expect(bodies(SAVE)).toMatchObject([{}, { id: 44, kdsTicketState: 'COMMITTED' }]);
});

describe('preparing a card', () => {
  test('a second try resumes the PaymentIntent, unless the total has changed', async () => {
    const SECRET = `POST ${STRIPE}/client_secret/3`;
    const script = {
      [`GET ${STRIPE}/location/3`]: [{ id: 'tml_1' }],
      [`GET ${STRIPE}/recognition/3/pre-check?customerId=9&email=ana%40b.test`]: {
        enabled: true,
        knownEmail: 'known@b.test',
      },
      [SECRET]: inTurn({ clientSecret: 'pi_1_secret_a' }, { clientSecret: 'pi_2_secret_b' }),
    };
    // Each call gets a new repository and a new service, so a resumed PaymentIntent must come from
    // the attempt that was stored outside them. The script is shared, which keeps the two secrets
    // in turn across the calls.
    async function prepare(selectedTipPercent: number) {
      const { checkout, request, bodies } = sale(
        { selectedTipPercent, selectedGuest: { ...adultGuest(), email: 'ana@b.test' } },
        script,
      );
      return {
        ...(await checkout.prepareMobileTerminalCheckout({ ...request, mode: 'card_present' })),
        asked: bodies(SECRET),
      };
    }
    expect(await prepare(0)).toMatchObject({
      clientSecret: 'pi_1_secret_a',
      locationId: 'tml_1',
      asked: [{ totalAmount: 1080, email: 'known@b.test' }],
    });
    // No secret is asked for: the total is still 1080 cents, so the stored one serves. With the 10
    // percent tip below it becomes 1180, and a new PaymentIntent is needed.
    expect(await prepare(0)).toMatchObject({ clientSecret: 'pi_1_secret_a', asked: [] });
    expect(await prepare(10)).toMatchObject({ clientSecret: 'pi_2_secret_b' });
  });

  // The session's key is trimmed and comes first. One that is blank after trimming counts as
  // absent, and the store's own key is used.
  test.each([
    [' pk_session ', 'pk_session'],
    [' ', 'pk_store'],
  ])('a keyed card whose session has the key "%s" uses %s', async (publishableKey, used) => {
    const { checkout, request } = sale(
      {},
      {
        'GET store/stripe/3': { publicKey: 'pk_store' },
        'POST payments/sessions': { clientSecret: 's', publishableKey },
      },
    );
    expect(await checkout.prepareManualCardCheckout(request)).toMatchObject({ orderId: 44, publishableKey: used });
  });

  test('Square gets the tip apart, in a currency that it takes and at a station that may use it', async () => {
    const ATTEMPT = 'POST payment-providers/square/payment-attempts/3';
    // The coupon is tied to order 44, the ticket's latest order, and takes 3 off it.
    const coupon = { latestOrderId: 44, appliedPromoOrderId: 44, appliedPromo: { code: 'SPRING', amount: 3 } };
    const { checkout, request, bodies, service } = sale(
      { selectedPaymentCapabilityId: 2, selectedTipPercent: 10, ...coupon },
      {
        'GET payment-providers/square/status/3': {
          ready: true,
          environment: 'SANDBOX',
          capabilities: { mobileInPerson: true },
        },
        'POST payment/fees/quote': inTurn(
          { quoteId: 'q', currency: 'cad', customerChargeTotalCents: 1200 },
          { currency: 'mxn' },
        ),
        [ATTEMPT]: { paymentAttemptId: 'a', referenceId: 'r', applicationFeeCents: 12 },
      },
    );
    const prepare = () => checkout.prepareMobileTerminalCheckout({ ...request, mode: 'card_present' });
    expect(await prepare()).toMatchObject({
      provider: 'square',
      currency: 'CAD',
      paymentAttemptId: 'a',
      customerChargeTotalCents: 1200,
    });
    // The 780 is 1000 for goods plus 80 tax less the coupon's 300. The tip of 100 stands beside it
    // and must not be in it as well, or it would be charged twice.
    expect(bodies(ATTEMPT)).toMatchObject([{ amountCents: 780, tipCents: 100, stationId: 5, feeQuoteId: 'q' }]);
    // The card is charged what the quote comes to.
    const quoted = { subtotalCents: 1000, taxCents: 80, tipCents: 100, discountCents: 300 };
    expect(bodies('POST payment/fees/quote')).toMatchObject([quoted]);
    // The second quote comes back in a currency that is refused, so the same request now fails
    // after the quote.
    await expect(prepare()).rejects.toThrow('Square mobile payments do not support MXN.');

    testDevice.buildConfig.SQUARE_HARDWARE_STATIONS = 'acme:3:6';
    // Empties the record, so that the last check covers just the two refusals below. Both a wrong
    // station and Tap to Pay are turned away before a single request goes out.
    service.requests.length = 0;
    await expect(prepare()).rejects.toThrow('only at the Dine In station');
    await expect(checkout.prepareMobileTerminalCheckout({ ...request, mode: 'tap_to_pay' })).rejects.toThrow(
      'does not support Tap to Pay.',
    );
    expect(service.sent()).toEqual([]);
  });

  // Somebody who chose the terminal is told where the order waits, even if the status has a
  // message of its own; that message wins just when Square is not ready at all. For the card
  // reader the message is shown as it is, with a general sentence when there is none.
  test.each([
    ['Square Terminal', { ready: true }, /^Order #44 waits under Orders\. .*choose “Split by Amount”/],
    ['Square Terminal', { ready: true, message: 'No mobile payments.' }, /^Order #44 waits under Orders\./],
    ['Square Terminal', { ready: false, message: 'Square is disconnected.' }, /^Square is disconnected\.$/],
    ['Square Card Reader', { ready: true, message: 'No mobile payments.' }, /^No mobile payments\.$/],
    ['Square Card Reader', { ready: true }, /^Square mobile in-person payments are not ready for this store\.$/],
  ])('a store without mobile Square payments tells who chooses "%s" what to do', async (title, status, told) => {
    const { checkout, request } = sale(
      { selectedPaymentCapabilityId: 2 },
      { 'GET payment-providers/square/status/3': status, 'POST payment/fees/quote': {} },
    );
    // Replaces the capabilities after the sale is set up, so that the selected id 2 carries the
    // title of this case.
    request.bootstrap.storeContext!.paymentCapabilities = [paymentCapability(2, title, CARDS)];
    const preparing = checkout.prepareMobileTerminalCheckout({ ...request, mode: 'card_present' });
    await expect(preparing).rejects.toThrow(told);
  });
});

describe('recording a card', () => {
  const saved = { latestOrderId: 44, selectedGuest: adultGuest(), loyaltyRedemption: REWARD };

  test('a retry takes neither the reward nor the payment again', async () => {
    // The step after the payment fails once, so the retry starts with the reward taken and the
    // payment already sent.
    const { checkout, request, bodies, requestsTo } = sale(saved, {
      'PATCH order/paid/44': inTurn(failure(409, 'Busy.'), {}),
    });
    const submit = () => checkout.submitManualCardCheckout({ ...request, paymentIntentId: 'pi_1' });
    await expect(submit()).rejects.toThrow('Busy.');
    expect(await submit()).toMatchObject({ status: 'paid', orderId: 44 });
    expect(bodies(RESERVE)).toHaveLength(1);
    // The payment is sent twice but under one key, made from the order and the PaymentIntent,
    // which marks the second as a repeat. The amount is 10.8 less the reward of 2. The reward, by
    // contrast, is not reserved a second time.
    const payment = { amount: 8.8, paymentIntentId: 'pi_1', stripePaymentIntentId: 'pi_1' };
    const headers = { 'x-idempotency-key': 'card:44:pi_1' };
    expect(requestsTo(KEYED)).toMatchObject([
      { headers, body: payment },
      { headers, body: payment },
    ]);
  });

  test('an order that is made together with its payment is made once', async () => {
    // With no saved order on the ticket, this request makes the order and records its payment at
    // once. A retry that made it again would leave two orders for one card.
    const MAKE = 'POST order/kiosk/card-reader/Card/pi_1';
    const { checkout, request, requestsTo } = sale(
      {},
      { [MAKE]: { orderId: '44' }, 'PATCH order/44/checkout-data': inTurn(failure(401), {}) },
    );
    const submit = () =>
      checkout.submitCardPresentCheckout({ ...request, paymentIntentId: 'pi_1', gatewayLabel: 'Card' });
    await expect(submit()).rejects.toThrow();
    await signInForTest();
    expect(await submit()).toMatchObject({ orderId: 44, status: 'payment_ready' });
    // The reader request stays at zero because the payment went in with the order; the retry has
    // just the remaining context to write.
    expect([requestsTo(MAKE).length, requestsTo(READER).length]).toEqual([1, 0]);
  });

  test('neither a deleted guest nor spent points keep an approved card off its order', async () => {
    // The card is already approved, so its payment has to reach the order even if the guest or the
    // reward cannot. A 404 for the guest and a 400 for the points are passed over, while a 401
    // stops the try.
    const { checkout, request, requestsTo } = sale(saved, {
      'PATCH order/44/customer/9': failure(404),
      [RESERVE]: inTurn(failure(401), failure(400, 'Not enough points.')),
    });
    const card = { ...request, paymentIntentId: 'pi_1', gatewayLabel: 'Card' };
    // An expired session says nothing of the reward.
    await expect(checkout.submitCardPresentCheckout(card)).rejects.toThrow();
    await signInForTest();
    expect(await checkout.submitCardPresentCheckout(card)).toMatchObject({ status: 'payment_ready' });
    // Two reservations and one payment: the try with the expired session stopped before the
    // payment was recorded, so the reward could be asked for again.
    expect([requestsTo(RESERVE).length, requestsTo(READER).length]).toEqual([2, 1]);
  });

  // Neither sign is enough by itself to take the card as recorded. A duplicate answer on an order
  // covered by cash says nothing of the card, and a plain refusal stays a failure even if a card
  // covers the order.
  test.each([
    ['Duplicate request', 'cash'],
    ['No.', 'card'],
  ])(
    'a payment that fails with "%s" on an order paid by %s is sent again, under the same key',
    async (message, type) => {
      const { checkout, request, requestsTo } = sale(saved, {
        [READER]: inTurn(failure(409, message), {}),
        [ORDER]: { id: 44, totalAmount: 8.8, orderPaymentModelList: [{ amount: 8.8, paymentType: type }] },
      });
      const submit = () =>
        checkout.submitCardPresentCheckout({ ...request, paymentIntentId: 'pi_1', gatewayLabel: 'Card' });
      await expect(submit()).rejects.toThrow(message);
      expect(await submit()).toMatchObject({ status: 'payment_ready' });
      const keys = requestsTo(READER).map(({ headers }) => headers['x-idempotency-key']);
      expect(keys).toEqual(['card:44:pi_1', 'card:44:pi_1']);
    },
  );

  test.each([
    ['is approved may only resume it', true],
    ['is stored on the reader', false],
  ])('an order whose unrecorded card %s takes no other payment', async (_, isApproved) => {
    const queue = getStripeOfflineReconcileService();
    const { checkout, bootstrap, ticket, request, service } = sale(
      { latestOrderId: 44 },
      {
        [`GET ${STRIPE}/location/3`]: [{ id: 'tml_1' }],
        [`POST ${STRIPE}/client_secret/3`]: { clientSecret: 'pi_2_secret_b' },
      },
    );
    const metadata = { brivel_order_id: '44', brivel_store_id: '3', brivel_terminal_mode: 'card_present' } as const;
    const card = { orderId: 44, localPaymentIntentId: 'pi_1', amountCents: 1080, currency: 'usd', metadata };
    const onReader = () => checkout.prepareMobileTerminalCheckout({ ...request, mode: 'card_present' });

    // Holds the reader's answer back, so cash is tried while another card for this order is still
    // being asked. That must be refused, as the card may yet be approved. Once it is turned down,
    // the block is gone and the next part starts clean.
    const answer = heldReply();
    const other = { ...card, localPaymentIntentId: 'pi_0' };
    const confirming = queue.openCard().ask(other, answer.reply, () => ({ outcome: 'turned down' }));
    await expect(checkout.submitCashCheckout(bootstrap, ticket)).rejects.toThrow('may have been approved');
    await answer.release();
    await confirming;

    // From here the order has a card without a record on it, approved or merely stored on the
    // reader. Cash, a keyed card and a new reader payment are all refused.
    await queue.createPendingPaymentWriter()(card, isApproved);
    const refusal = 'A card was already approved for order #44. Do not charge it again';
    await expect(checkout.submitCashCheckout(bootstrap, ticket)).rejects.toThrow(refusal);
    await expect(checkout.prepareManualCardCheckout(request)).rejects.toThrow(refusal);
    await expect(onReader()).rejects.toThrow(refusal);
    expect(service.sent()).not.toContain(CASH);

    // Before this there was no attempt to resume, so the reader was refused in both cases. The
    // saved attempt has the same PaymentIntent and the same total of 1080 cents.
    await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 1080, clientSecret: 'pi_1_secret_a' });
    // The service would hand out pi_2 for a new charge. Getting pi_1 back shows that the approved
    // card is resumed and not charged again.
    if (isApproved) expect(await onReader()).toMatchObject({ clientSecret: 'pi_1_secret_a' });
    else await expect(onReader()).rejects.toThrow(refusal);
  });

  // Cash is taken just where Stripe says that the card still needs a payment method. A status of
  // processing, or none at all, leaves an approval possible and therefore refuses.
  test.each([
    ['succeeded', 'A card was already approved for order #44'],
    ['processing', 'The card for order #44 may have been approved'],
    [undefined, 'The card for order #44 may have been approved'],
    ['requiresPaymentMethod', null],
  ])('cash after a card whose answer was lost, and of which Stripe says "%s"', async (status, refusal) => {
    const reader = (testDevice.cardReader = createFakeCardReader());
    // The terminal is rebuilt after the reader is swapped, so that the status asked for comes from
    // the intents set here.
    cardTerminal.rebuild(false, null);
    if (status) reader.intents.set('pi_1', { id: 'pi_1', status });
    // The attempt was for 999 cents while the ticket comes to 1080. The refusals below therefore
    // go by the order and do not depend on equal amounts.
    await saveStripeTerminalAttempt({ orderId: 44, storeId: 3, totalCents: 999, clientSecret: 'pi_1_secret_a' });
    const charge = { mode: 'card_present', orderId: 44, storeId: 3, totalCents: 999 } as const;
    const lost = takenPayment(charge, 'pi_1');
    // An unknown outcome keeps the card in the queue, which is what makes the cash checkout ask
    // about it.
    await getStripeOfflineReconcileService()
      .openCard()
      .ask(lost, settle, () => ({ outcome: 'unknown' }));
    const { checkout, bootstrap, ticket, bodies } = sale(
      { latestOrderId: 44 },
      { [`GET ${STRIPE}/connection_token/3`]: { secret: 'pst_1' } },
    );
    const paying = checkout.submitCashCheckout(bootstrap, ticket);
    if (refusal) await expect(paying).rejects.toThrow(refusal);
    else await expect(paying).resolves.toMatchObject({ status: 'paid' });
    expect(bodies(CASH)).toHaveLength(refusal ? 0 : 1);
  });

  test('test mode records a payment that says so', async () => {
    const { checkout, request, service } = sale({ testMode: true });
    const { paymentIntentId } = await checkout.submitMockCardCheckout({
      ...request,
      mode: 'tap_to_pay',
      gatewayLabel: 'Tap',
    });
    // The mode is part of the made-up id, and the same id must then appear in the path of the
    // recorded payment.
    expect(paymentIntentId).toMatch(/^mock_test_tap_to_pay_\d+$/);
    // The metadata is compared as a string, so the order of its keys counts too.
    expect(service.requests.at(-1)).toMatchObject({
      path: `order/payment/paid/card-reader/44/${paymentIntentId}`,
      body: {
        paymentType: 'Mock Card Reader',
        provider: 'TEST_MODE',
        providerMetadata: '{"testMode":true,"gatewayLabel":"Tap"}',
      },
    });
  });
});
