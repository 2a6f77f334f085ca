import { heldReply, settle } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { normalizeStripePaymentIssue } from '@brivel/payments';
import { cartLine } from '@brivel/payments/testing';
import type { TerminalPayment } from '@brivel/register';
import { openRegister } from '@brivel/register/testing';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { expect, test, vi } from 'vitest';
import { stagedRegister } from '../testing/staged-register';
import { createPaymentFlow, declineOfOrder, type PaymentFlow } from './payment-flow';

const ISSUE = normalizeStripePaymentIssue(
  { code: 'card_declined', message: 'Your card was declined.' },
  { fallbackMessage: '' },
);
const AT_READER: TerminalPayment = {
  mode: 'tap_to_pay',
  provider: 'square',
  clientSecret: '',
  totalCents: 1080,
  orderId: 8,
  storeId: 3,
  locationId: 'loc',
  merchantDisplayName: 'Sol',
};

const KEYED = { publishableKey: 'pk', clientSecret: '', totalCents: 1080, orderId: 8 };

function open(retryAllowed: boolean) {
  const register = stagedRegister({ terminalPayment: AT_READER, manualCardPayment: KEYED });
  register.actions.onTerminalPaymentDecline.mockImplementation(() => {
    register.setState({ terminalPayment: null });
    return { orderId: 8, retryAllowed };
  });
  const openOrder = vi.fn();
  return { flow: createPaymentFlow(register, openOrder), actions: register.actions, openOrder };
}

test.each([
  ['manualCardDeclined', false, false, expect.stringContaining('compensating void')],
  ['stripeReaderDeclined', true, true, ISSUE.message],
  ['stripeReaderDeclined', false, false, ISSUE.message],
] as const)(
  '%s, retry allowed %s: the order opens, with the reader %s',
  (decline, retryAllowed, autoOpenCardReader, declineMessage) => {
    const { flow, actions, openOrder } = open(retryAllowed);
    flow[decline](ISSUE);
    expect(actions.onChargeStep).not.toHaveBeenCalled();
    expect(openOrder.mock.calls).toMatchObject([
      [{ orderId: 8, paymentDeclined: true, autoOpenCardReader, declineMessage }],
    ]);
    const noticeFor = (orderId: number | null) => declineOfOrder(orderId)(flow.getState())?.message;
    expect([noticeFor(8), noticeFor(9), noticeFor(null)]).toEqual([ISSUE.message, undefined, undefined]);
    void flow.payCash();
    expect(flow.getState().declinedNotice).toBeNull();
  },
);

test('after a typed card another can be typed: the ticket stays, under a charge sheet that tells of the decline', async () => {
  const { register, core } = await openRegister({ ticket: { cart: [cartLine()], latestOrderId: 8 } });
  core.setState({ manualCardPayment: KEYED });
  await settle();
  const openOrder = vi.fn();
  const flow = createPaymentFlow(register, openOrder);
  flow.manualCardDeclined(ISSUE);
  // Once the sheet is cancelled, a message would still speak of a retry.
  const kept = { chargeStep: 'method', manualCardPayment: null, latestOrderId: 8, cart: [{}], message: null };
  expect([register.getState(), openOrder.mock.calls]).toMatchObject([kept, []]);
  expect(declineOfOrder(8)(flow.getState())).toMatchObject({ message: ISSUE.message });
});

test('a declined card of a ticket that only this device has opens no order', () => {
  const { flow, actions, openOrder } = open(false);
  actions.onTerminalPaymentDecline.mockReturnValue({ orderId: -1_000_000_001, retryAllowed: false });
  flow.stripeReaderDeclined(ISSUE);
  expect(openOrder).not.toHaveBeenCalled();
});

test.each<[string, (flow: PaymentFlow, register: ReturnType<typeof stagedRegister>) => unknown, boolean]>([
  ['nothing else happens', () => undefined, true],
  ['the cashier cancels', (flow) => flow.closeSheet(), false],
  ['the cashier cancels, and charges again', (flow) => [flow.closeSheet(), flow.charge()], false],
  ['the order is paid elsewhere', (_, register) => register.setState({ chargeStep: null }), false],
  ['the tip undoes a typed total', (_, register) => register.setState({ checkoutReady: false }), false],
])('while the tip is read before a payment, %s', async (_, meanwhile, begins) => {
  const tip = heldReply();
  const register = stagedRegister({ chargeStep: 'method' });
  register.actions.onPreflightCharge.mockResolvedValue(true);
  const flow = createPaymentFlow(register, vi.fn());
  const pay = vi.fn();
  void flow.begin(
    'Card present',
    pay,
    tip.reply().then(() => undefined),
  );
  meanwhile(flow, register);
  await settle();
  expect(pay).not.toHaveBeenCalled();
  await tip.release();
  expect([pay.mock.calls.length, flow.getState().beginning]).toEqual([begins ? 1 : 0, null]);
});

test('without a connection no card is charged on the external debit reader', () => {
  const flow = createPaymentFlow(stagedRegister({ selectedPaymentOptionId: DEBIT_READER_CAPABILITY_ID }), vi.fn());
  for (const networkConnected of [false, true]) {
    connectivityStore.setState({ networkConnected });
    flow.openCashTender();
    expect(flow.isOpen()).toBe(networkConnected);
  }
  expect(testDevice.dialogs).toMatchObject([{ message: 'Reconnect before recording a Debit Reader payment.' }]);
});

test.each([true, false])(
  'a Square decline stays at the register, and prepares the same mode again if allowed (%s)',
  async (allowed) => {
    const { flow, actions, openOrder } = open(allowed);
    await flow.squareDeclined({ message: 'Declined.' });
    expect(actions.onTerminalPaymentDecline).toHaveBeenCalledWith({ preserveOrderForRetry: true });
    expect(actions.onPrepareTapToPayCheckout).toHaveBeenCalledTimes(allowed ? 1 : 0);
    expect([actions.onPrepareCardPresentCheckout.mock.calls, openOrder.mock.calls]).toEqual([[], []]);
  },
);
