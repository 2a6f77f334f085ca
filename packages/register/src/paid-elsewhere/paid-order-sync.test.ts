/*
 * Runs a register against a scripted service to check what happens to the open ticket once its
 * order turns out to be paid or changed elsewhere. The tests open a register or a sale, put an
 * answer into `service.script`, move the fake clock so that the register asks again, and then read
 * the state, the dialogs or the requests sent. The script is read at the time of asking, so an
 * answer replaced halfway through a test counts from the next ask on. Expected messages depend on
 * comparing the cart with the order, first by total and then by goods.
 */
import { failure, heldReply, settle } from '@brivel/api/testing';
import { testDevice } from '@brivel/device/testing';
import { sentLines } from '@brivel/offline';
import { adultGuest, cartLine } from '@brivel/payments/testing';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, expect, test, vi } from 'vitest';
import { loadRestaurantPosDraft } from '../draft';
import type { RegisterCore } from '../register-core';
import { openRegister, startRegister } from '../testing';
import { openSale, PAY_CASH } from '../testing/selling';

/**
 * Asked when the ticket has no order id that the service knows, as after a payment without an
 * answer.
 */
const BY_KEY = 'GET kds/orders/sync';
const cart = [cartLine()];
/**
 * The one payment covers the whole total, so both the amount and the way of paying can decide
 * whether points are due.
 */
const soldFor = (totalAmount: number, paymentType: string) => ({
  id: 44,
  paid: true,
  totalAmount,
  orderPaymentModelList: [{ amount: totalAmount, paymentType }],
});

// The register asks again on a timer. Five seconds of fake time are enough for one more ask.
beforeEach(() => void vi.useFakeTimers());

test('an order paid at another station clears the ticket and its draft, and keeps how it is served', async () => {
  const { ticket, state, service, actions } = await openRegister({
    script: { 'GET order/admin/812': { id: 812, paid: 'true' } },
    ticket: { cart, latestOrderId: 812, selectedTableId: 5 },
  });
  // The script says paid as the text 'true', which doesn't count: a full minute of asking leaves
  // the cart alone. Only the boolean set below clears it.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ticket().cart).toHaveLength(1);

  // The cash sheet is open, and nobody has handed over anything. Left open, it would offer to finish a free order.
  actions.onChargeStep('tender');
  service.script['GET order/admin/812'] = { id: 812, paid: true };
  await vi.advanceTimersByTimeAsync(5000);
  expect(state().chargeStep).toBeNull();
  expect(ticket()).toMatchObject({ cart: [], latestOrderId: null, selectedTableId: 5, checkoutStatus: 'review' });
  expect(state().message).toBe('Order #812 was paid at another station. The cart has been cleared.');
  // A draft left behind would bring the paid cart back at the next start.
  expect(await loadRestaurantPosDraft('acme', 3)).toBeNull();
});

// The last value is the number of dialogs open at the end. An answered dialog leaves the list, so
// Cancel gives 1 because the question comes again, and Replace gives 0 because the change has been
// accepted.
test.each([
  ['Cancel', null, expect.stringContaining('was changed under Orders or at another station'), 1],
  ['Replace', 'tender', null, 0],
])('a change under Orders is shown before the money is counted: %s', async (answer, chargeStep, error, asked) => {
  const { core, state, service, actions } = await openRegister({ ticket: { cart, latestOrderId: 812 } });
  const { clientOrderKey } = state().ticket;
  const line = { productId: 1, productName: 'Taco', quantity: 1 };
  // Stands for what this device last sent. Against it the order's Towel is a change made
  // elsewhere, while the Taco is not.
  await sentLines.note({ clientOrderKey, items: [line], totalAmount: 10.8 });
  const order = { id: 812, items: [line, { ...line, productId: 9, productName: 'Towel' }], totalAmount: 14 };
  service.script['GET order/admin/812'] = order;
  await vi.advanceTimersByTimeAsync(5000);
  // Asking in the background finds the change but doesn't interrupt the cashier. The question
  // waits until charging begins.
  expect(testDevice.dialogs).toEqual([]);

  actions.onChargeStep('tender');
  await vi.advanceTimersByTimeAsync(0);
  expect(testDevice.dialogs).toMatchObject([{ message: expect.stringContaining('1 × Towel') }]);
  testDevice.dialogs[0]?.press(answer);
  await vi.advanceTimersByTimeAsync(0);
  expect(state()).toMatchObject({ chargeStep, error });

  // Goes past the action that asks first, so the next timed ask has to raise the question by
  // itself.
  core.setChargeStep('tender');
  await vi.advanceTimersByTimeAsync(5000);
  expect(testDevice.dialogs).toHaveLength(asked);
});

// At 2 points per dollar the sale of 10.80 earns 20 points. An order of 5.40 or one paid by card
// doesn't match the cash taken here and earns none.
test.each([
  ['with no restart between', false, soldFor(10.8, 'cash'), [{ customerId: 9, pointsEarned: 20, orderId: 44 }]],
  ['with a restart between', true, soldFor(10.8, 'cash'), [{ customerId: 9, pointsEarned: 20, orderId: 44 }]],
  ['no points for what was rung up since', false, soldFor(5.4, 'cash'), []],
  ['no points for a card elsewhere', false, soldFor(10.8, 'card'), []],
])(
  "cash that was paid here, and got no answer, isn't laid to another station (%s)",
  async (_, restarts, order, points) => {
    const { actions, service, state, close, bodiesOf } = await openSale({
      script: { 'GET loyalty/program': { enabled: true, pointsPerDollar: 2 } },
      ticket: { selectedGuest: adultGuest() },
    });
    const warn = vi.spyOn(toastMessage, 'warningToastWith10Seconds').mockReturnValue();
    // Neither the payment nor the look at the order right after it gives an answer, so the
    // register can't tell whether the cash was booked.
    service.script[PAY_CASH] = () => {
      service.script['GET order/admin/44'] = failure(404);
      return failure(408, 'No answer.');
    };
    await actions.onPrepareCashCheckout({ cashTendered: 20 });
    expect(state().error).toBe('No answer.');
    if (restarts) {
      close();
      await startRegister();
    }
    service.script['GET order/admin/44'] = order;
    service.script[BY_KEY] = { found: true, orderId: 44, paid: true };
    await vi.advanceTimersByTimeAsync(5000);
    // Exactly one warning, which leaves open where the order was paid.
    expect(warn.mock.calls).toEqual([
      [expect.stringMatching(/^Order #44 is paid, by the last try here or at another/)],
    ]);
    expect(bodiesOf('POST loyalty/points/earn')).toMatchObject(points);
  },
);

// Each line comes to 10.80, so two make 21.60. A total of 22.80 with a tip of 12 leaves 10.80 for
// goods, and the gap is told. A total of 21.60 already covers the cart, so its tip of 3 isn't
// taken off to make a gap of 18.60.
test.each([
  [
    'what was rung up since its payment is told',
    { totalAmount: '10.80' },
    2,
    / Without tips, the cart came to \$21\.60 and the order to \$10\.80: ring up what the order lacks/,
  ],
  ['a tip given elsewhere pays for no goods', { totalAmount: 22.8, tips: 12 }, 2, /\$21\.60 and the order to \$10\.80/],
  ['another tip is no goods', { totalAmount: 10.8 }, 1, /cleared\.$/],
  ['nor is one that was added after the payment', { totalAmount: 21.6, tips: 3 }, 2, /cleared\.$/],
  ['a total that is not said is not 0', {}, 1, /cleared\.$/],
  ['the ticket may not know its order', { totalAmount: 10.8 }, 2, /\$21\.60 and the order to \$10\.80/, null],
])('%s', async (_, order, lines, told, latestOrderId: number | null = 812) => {
  const rungUp = [cartLine(), cartLine({ lineId: 'b' })].slice(0, lines);
  // Null stays null here, as the default replaces only undefined; that case finds its order by
  // key. The single line carries an 18 percent tip, which must not look like missing goods.
  const ticket = { cart: rungUp, latestOrderId, selectedTipPercent: lines === 1 ? 18 : 0 };
  const script = {
    'GET order/admin/812': { id: 812, paid: true, ...order },
    [BY_KEY]: { found: true, orderId: 812, paid: true },
  };
  const { state } = await openRegister({ script, ticket });
  await vi.advanceTimersByTimeAsync(5000);
  expect(state()).toMatchObject({ message: expect.stringMatching(told), ticket: { cart: [] } });
});

// The same goods are named for totals of 9 and 90, so a higher total doesn't hide what is lacking.
test.each([
  ['a lower total', 9, ' The order lacks 2 × Tea, Keypad Product $5.00: ring them up.'],
  ['a higher total', 90, ' The order lacks 2 × Tea, Keypad Product $5.00: ring them up.'],
])('goods that an order of %s lacks are named', async (_, totalAmount, rest) => {
  const custom = { productId: 0, lineType: 'custom', name: 'Keypad Product' } as const;
  const rungUp = [
    cartLine({ lineNote: 'Mild' }),
    cartLine({ lineId: 'b', productId: 3, name: 'Tea', quantity: 3 }),
    cartLine({ ...custom, lineId: 'c', unitPrice: 8 }),
    cartLine({ ...custom, lineId: 'd', unitPrice: 5 }),
    cartLine({ lineId: 'e', productId: 4, name: 'Saffron', quantity: 0.0784 }),
    cartLine({ lineId: 'f', productId: 4, name: 'Saffron', quantity: 0.0326 }),
  ];
  // Tea lacks 3 - 1 = 2. Keypad lines share a name and are told apart by price: 8.00 is found,
  // 5.00 isn't. Saffron's 0.111 against 0.110 is too small a difference to tell, and Flan, which
  // the cart never had, goes unmentioned.
  const orderDetails = [
    { productModel: { id: 1, name: 'Taco' }, quantity: '1' },
    { productId: 3, productName: 'Tea', quantity: 1 },
    { productName: 'Keypad Product', basePrice: '8.00', quantity: 1 },
    { productId: 9, productName: 'Flan', quantity: 1 },
    { productId: 4, productName: 'Saffron', quantity: 0.078 },
    { productId: 4, productName: 'Saffron', quantity: 0.032 },
  ];
  const script = { 'GET order/admin/812': { id: 812, paid: true, totalAmount, orderDetails } };
  const { state } = await openRegister({ script, ticket: { cart: rungUp, latestOrderId: 812 } });
  await vi.advanceTimersByTimeAsync(5000);
  expect(state().message).toBe(`Order #812 was paid at another station. The cart has been cleared.${rest}`);
});

test('it is noticed too while the register shows why its own payment failed', async () => {
  const { core, ticket, service } = await openRegister({ ticket: { cart, latestOrderId: 812 } });
  core.setTicketError('The payment failed.');
  service.script['GET order/admin/812'] = { id: 812, paid: true };
  await vi.advanceTimersByTimeAsync(5000);
  expect(ticket().cart).toEqual([]);
});

test.each<[string, (core: RegisterCore) => unknown]>([
  ['its own payment has begun', (core) => core.orderMutationInFlightRef.take()],
  [
    'a card sheet is open',
    (core) => core.setManualCardPayment({ publishableKey: '', clientSecret: '', totalCents: 1, orderId: 1 }),
  ],
  ['another sale has begun', (core) => core.stampTicket({ clientOrderKey: 'pos:next', latestOrderId: 9 })],
])('an answer changes nothing once %s', async (_, meanwhile) => {
  // The question is already under way when the state changes, so the answer must be checked
  // against the ticket as it is on arrival.
  const held = heldReply();
  const { core, ticket } = await openRegister({ script: { [BY_KEY]: held.reply }, ticket: { cart } });
  meanwhile(core);
  await held.release({ found: true, paid: true, orderId: 812 });
  expect(ticket().cart).toHaveLength(1);
});

test("the device's own order id is never sent, and nothing is asked in the background", async () => {
  // Set before the register opens, so that even its first question is held back.
  testDevice.changeAppState('background');
  const { service } = await openRegister({ ticket: { cart, latestOrderId: -1_000_000_001 } });
  const asked = () => service.sent().filter((sent) => /order\/admin|kds/.test(sent));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked()).toEqual([]);
  testDevice.changeAppState('active');
  await settle();
  expect(asked()).toEqual([expect.stringContaining(BY_KEY)]);
});
