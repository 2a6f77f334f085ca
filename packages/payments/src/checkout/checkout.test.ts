import { failure, inTurn, type Script, scriptAppService } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { beforeEach, describe, expect, test } from 'vitest';
import { createCheckoutRepository } from '.';
import { adultGuest, cartLine, paymentCapability, storeSnapshot, ticketWith } from '../testing';
import { buildCashierCheckoutPayload } from '../ticket';

const LOOKUP = 'GET kds/orders/sync?storeId=3&clientOrderKey=pos%3Atest';
const SAVE = 'POST order/kiosk/save';
const ORDER = 'GET order/admin/44';
const CASH = 'POST order/paid/cash/44';
const RESERVE = 'POST loyalty/redemptions/reserve';
const KEYED = 'POST order/payment/partial-pay/manual-card/44';
const READER = 'POST order/payment/paid/card-reader/44/pi_1';
const STRIPE = 'payment-gateway/client/stripe';
const REWARD = { rewardId: 6, rewardName: 'Two off', discountAmount: 2, pointsRequired: 100 };
const CARDS = { supportsCardPresent: true, supportsManualCard: true };

/** The service makes order 44, which owes the ticket's total. */
function sale(fields: Partial<RestaurantPosTicket> = {}, script: Script = {}, businessType = 'restaurant') {
  const paymentCapabilities = [paymentCapability(1, 'Card', CARDS), paymentCapability(2, 'Square Reader', CARDS)];
  const bootstrap = storeSnapshot({ businessType, paymentCapabilities });
  const ticket = ticketWith(fields);
  const service = scriptAppService({
    'POST order/cashier/checkout': { id: 44 },
    [SAVE]: { id: 44 },
    [ORDER]: { paid: false, totalAmount: buildCashierCheckoutPayload(bootstrap, ticket).totalAmount },
    [RESERVE]: { redemptionId: 8 },
    'GET loyalty/program?storeId=3': { enabled: true, pointsPerDollar: 2 },
    ...script,
  });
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

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 2, stationId: 5 });
});

describe('cash', () => {
  test('a full sale, step by step', async () => {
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
    const { checkout, bootstrap, ticket, service } = sale(
      { selectedGuest: adultGuest(), ...fields },
      { 'GET loyalty/program?storeId=3': failure(404) },
    );
    await checkout.submitCashCheckout(bootstrap, ticket);
    expect(service.sent().filter((line) => /^POST (loyalty|customer-growth)/.test(line))).toEqual(sent);
    expect(service.sent()).toContain(CASH);
  });

  test('the debit reader is named, and closes no free order as cash does', async () => {
    const debit = { selectedPaymentCapabilityId: DEBIT_READER_CAPABILITY_ID };
    const pay = ({ checkout, bootstrap, ticket }: ReturnType<typeof sale>) =>
      checkout.submitCashCheckout(bootstrap, ticket);
    const named = sale(debit);
    await pay(named);
    expect(named.bodies(CASH)).toMatchObject([
      { paymentType: 'DEBIT_READER', tipSource: 'DEBIT_READER', amount: 10.8, change: 0 },
    ]);

    const cart = [cartLine({ unitPrice: 0 })];
    await expect(pay(sale({ ...debit, cart }))).rejects.toMatchObject({ savedCheckoutOrderId: 44 });
    await expect(pay(sale({ cart }))).resolves.toMatchObject({ status: 'paid' });
  });

  test.each([
    [{ status: 'VOIDED' }, /^The drawer is closed\.$/],
    [
      { status: 'FAILED' },
      /Compensation is NM RLD compensation is FAILED; reconcile order #44 before retrying\. Original payment error: The drawer is closed\.$/,
    ],
    [failure(400, 'down'), /^Cash payment failed after NM RLD dispense\. Compensation is down;/],
  ])('a payment that fails after a dispense has it voided (%#)', async (compensation, message) => {
    const dispensed = { orderId: 44, status: 'COMPLETE', retailDispenseTicketId: 881 };
    const ticketFields = { selectedGuest: adultGuest(), cannabisQuoteId: 'q', cannabisCartHash: 'h' };
    const { checkout, bootstrap, ticket, service } = sale(
      { ...ticketFields, cart: [cartLine({ productCannabisModel: { barcodeId: 'B' } })] },
      {
        [LOOKUP]: { found: true, orderId: 44 },
        [ORDER]: { ...ticketFields, totalAmount: 10.8 },
        'GET cannabis-compliance/orders/44/status': dispensed,
        'POST cannabis-compliance/orders/44/compensate-payment-failure': compensation,
        [CASH]: failure(409, 'The drawer is closed.'),
      },
      'cannabis',
    );
    await expect(checkout.submitCashCheckout(bootstrap, ticket)).rejects.toThrow(message);
    expect(service.sent().filter((line) => /dispense|compensate/.test(line))).toEqual([
      'POST cannabis-compliance/orders/44/compensate-payment-failure',
    ]);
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
  expect((await checkout.submitCashCheckout(bootstrap, ticket)).message).toBe('Order #44 was already paid.');
  expect(new Set(service.sent())).toEqual(new Set([LOOKUP]));
});

test("a doubtful save that finds only the kitchen's provisional order commits it", async () => {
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
    expect(await prepare(0)).toMatchObject({ clientSecret: 'pi_1_secret_a', asked: [] });
    expect(await prepare(10)).toMatchObject({ clientSecret: 'pi_2_secret_b' });
  });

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
    const { checkout, request, bodies, service } = sale(
      { selectedPaymentCapabilityId: 2, selectedTipPercent: 10 },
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
    expect(bodies(ATTEMPT)).toMatchObject([{ amountCents: 1080, tipCents: 100, stationId: 5, feeQuoteId: 'q' }]);
    await expect(prepare()).rejects.toThrow('Square mobile payments do not support MXN.');

    setActiveCashierSession({ tenantName: 'acme' });
    testDevice.buildConfig.SQUARE_HARDWARE_STATIONS = 'acme:3:6';
    service.requests.length = 0;
    await expect(prepare()).rejects.toThrow('only at the Dine In station');
    await expect(checkout.prepareMobileTerminalCheckout({ ...request, mode: 'tap_to_pay' })).rejects.toThrow(
      'does not support Tap to Pay.',
    );
    expect(service.sent()).toEqual([]);
  });
});

describe('recording a card', () => {
  const saved = { latestOrderId: 44, selectedGuest: adultGuest(), loyaltyRedemption: REWARD };

  test('a retry takes neither the reward nor the payment again', async () => {
    const { checkout, request, bodies } = sale(saved, { 'PATCH order/paid/44': inTurn(failure(409, 'Busy.'), {}) });
    const submit = () => checkout.submitManualCardCheckout({ ...request, paymentIntentId: 'pi_1' });
    await expect(submit()).rejects.toThrow('Busy.');
    expect(await submit()).toMatchObject({ status: 'paid', orderId: 44 });
    expect(bodies(RESERVE)).toHaveLength(1);
    expect(bodies(KEYED)).toMatchObject([{ amount: 8.8, paymentIntentId: 'pi_1', stripePaymentIntentId: 'pi_1' }]);
  });

  test.each([
    ['is on the order is not sent again', 'Duplicate request', 'card', 1, 1],
    ['is not is sent again under its key', 'Duplicate request', null, 2, 1],
    ["is not taken for another register's cash", 'Duplicate request', 'cash', 2, 1],
    ['was refused is sent under a new key', 'No.', 'card', 2, 2],
  ])('a failed payment that %s', async (_, message, paymentType, sends, keys) => {
    const { checkout, request, requestsTo } = sale(saved, {
      [READER]: inTurn(failure(409, message), {}),
      [ORDER]: { totalAmount: 8.8, orderPaymentModelList: paymentType ? [{ amount: 8.8, paymentType }] : [] },
    });
    const submit = () =>
      checkout.submitCardPresentCheckout({ ...request, paymentIntentId: 'pi_1', gatewayLabel: 'Card' });
    await expect(submit()).rejects.toThrow(message);
    expect(await submit()).toMatchObject({ status: 'payment_ready' });
    const sentKeys = requestsTo(READER).map(({ headers }) => headers['x-idempotency-key']);
    expect([sentKeys.length, new Set(sentKeys).size]).toEqual([sends, keys]);
  });

  test('an order made together with its payment is made once', async () => {
    const MAKE = 'POST order/kiosk/card-reader/Card/pi_1';
    const { checkout, request, bodies } = sale(
      {},
      { [MAKE]: { id: 44 }, 'PATCH order/44/checkout-data': inTurn(failure(409), {}) },
    );
    const submit = () =>
      checkout.submitCardPresentCheckout({ ...request, paymentIntentId: 'pi_1', gatewayLabel: 'Card' });
    await expect(submit()).rejects.toThrow('409');
    expect((await submit()).orderId).toBe(44);
    expect([bodies(MAKE).length, bodies(READER).length]).toEqual([1, 0]);
  });

  test('test mode records a payment that says so', async () => {
    const { checkout, request, service } = sale({ testMode: true });
    const { paymentIntentId } = await checkout.submitMockCardCheckout({
      ...request,
      mode: 'tap_to_pay',
      gatewayLabel: 'Tap',
    });
    expect(paymentIntentId).toMatch(/^mock_test_tap_to_pay_\d+$/);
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
