import { splitRepository } from '@brivel/api';
import {
  failure,
  heldReply,
  inTurn,
  type Script,
  scriptAppService,
  type SentRequest,
  settle,
} from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asList } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs } from '@brivel/offline/testing';
import * as payments from '@brivel/payments';
import { printService, saveOpenDrawerOnCash } from '@brivel/printing';
import { savePosTestMode } from '@brivel/register';
import { toastMessage } from '@brivel/ui/messages';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { amountFigures } from './by-amount/amount-figures';
import { createAmountSplitFlow } from './by-amount/amount-split-flow';
import { createItemSplitFlow } from './by-item/item-split-flow';
import { ReaderDialog } from './split-views';

const READ = 'GET order/admin/44';
const DRAFTS = 'PUT order/44/split-checks/item';
const CASH = 'POST order/payment/partial-pay/cash/44';
const ORDER = {
  id: 44,
  storeId: 3,
  totalAmount: 30,
  tax: 2.4,
  tips: 3,
  orderDetailsModelList: [{ id: 1, productId: 1, productName: 'Taco', basePrice: 4.92, quantity: 5 }],
};
const TOP = { check: 0, line: 0 };

const lastDialog = () => testDevice.dialogs.at(-1);

function serve(script: Script) {
  let nextId = 70;
  const withIds = ({ body }: SentRequest) => asList(body).map(() => ({ id: ++nextId }));
  const { requests } = scriptAppService({
    [READ]: ORDER,
    'GET order/44/split-summary': { remainingAmount: 30 },
    [DRAFTS]: withIds,
    ...script,
  });
  return (line: string) => requests.filter(({ method, path }) => `${method} ${path}` === line).map(({ body }) => body);
}

async function byItem(script: Script = {}) {
  const bodies = serve(script);
  const flow = createItemSplitFlow(44);
  await flow.load();
  function moveUnits(quantity: number) {
    flow.openQuantityPrompt(TOP);
    flow.moveQuantity(quantity);
  }
  return { flow, bodies, moveUnits, ids: () => flow.getState().checks.map(({ id }) => id) };
}

async function byAmount(script: Script = {}) {
  const bodies = serve(script);
  const leave = vi.fn();
  const flow = createAmountSplitFlow(44, leave);
  flow.start();
  await vi.waitFor(() => expect(flow.getState().loading).toBe(false));
  return { flow, bodies, leave };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('no part is paid while an approved card waits to be put on the whole order', async () => {
  const { flow, bodies } = await byAmount();
  const queue = payments.getStripeOfflineReconcileService();
  onTestFinished(queue.clear);
  const metadata = { brivel_order_id: '44', brivel_store_id: '3', brivel_terminal_mode: 'card_present' } as const;
  const card = { orderId: 44, localPaymentIntentId: 'pi_1', amountCents: 3000, currency: 'usd', metadata };
  await queue.createPendingPaymentWriter()(card, true);
  flow.setAmountText('10');
  await flow.handleCharge('cash');
  expect([flow.charger.getState().paymentError, bodies(CASH)]).toEqual([expect.stringMatching(/already approved/), []]);
});

describe('by item', () => {
  test('saves go one at a time, only the last names the checks, and a leave waits for it', async () => {
    const [first, last] = [heldReply(), heldReply()];
    const replies = [first.reply, last.reply];
    const { flow, bodies, moveUnits, ids } = await byItem({ [DRAFTS]: () => replies.shift()?.() });
    const goOn = vi.fn();
    moveUnits(2);
    flow.addCheck();
    const leaving = flow.leave(goOn);
    flow.addCheck();
    await settle();
    expect(bodies(DRAFTS)).toHaveLength(1);

    await first.release([{ id: 1 }, { id: 2 }]);
    await vi.waitFor(() => expect(bodies(DRAFTS)).toHaveLength(2));
    expect(ids()).toEqual([null, null, null]);
    expect(goOn).not.toHaveBeenCalled();
    await last.release([{ id: 3 }, { id: 4 }, { id: 5 }]);
    await leaving;
    expect(ids()).toEqual([3, 4, 5]);
    expect(goOn).toHaveBeenCalledOnce();
  });

  test('a draft that cannot be saved is neither charged nor left behind', async () => {
    const { flow, bodies, moveUnits } = await byItem({ [DRAFTS]: () => failure(400, 'Closed.') });
    const goOn = vi.fn();
    moveUnits(2);
    await flow.leave(goOn);
    expect(lastDialog()).toMatchObject({ title: 'Unable to leave Split by Item', message: 'Closed.' });
    lastDialog()?.press('OK');
    await answeringDialogs(flow.chargeCheck(0), 'Cash');
    expect(flow.charger.getState().paymentError).toBe('Closed.');
    expect([goOn.mock.calls, bodies(CASH)]).toEqual([[], []]);

    await flow.reload();
    await flow.leave(goOn);
    expect(goOn).toHaveBeenCalledOnce();
  });

  test('a reload without a connection leaves the checks as they were arranged; an order that is gone can be left', async () => {
    const { flow, moveUnits } = await byItem({ [DRAFTS]: () => failure(400, 'Closed.') });
    moveUnits(2);
    await settle();
    const { order, checks } = flow.getState();
    const read = vi.spyOn(splitRepository, 'readOrder').mockRejectedValue(new TypeError('Network request failed'));
    onTestFinished(() => read.mockRestore());
    await flow.reload();
    expect(flow.getState()).toMatchObject({ order, checks, message: { kind: 'error' } });

    read.mockRestore();
    serve({ [READ]: failure(404), [DRAFTS]: () => failure(404) });
    await flow.reload();
    const goOn = vi.fn();
    await flow.leave(goOn);
    expect(goOn).toHaveBeenCalledOnce();
  });

  test('a charge pays the id of its place among the unpaid checks, and nothing moves, leaves or is charged meanwhile', async () => {
    const paid = {
      id: 60,
      splitMode: 'ITEM',
      status: 'PAID',
      subtotalAmount: 4.92,
      taxAmount: 0.48,
      tipAmount: 0.6,
      items: [{ orderDetailId: 1, quantity: 1 }],
    };
    const payment = heldReply();
    const { flow, bodies } = await byItem({
      'GET order/44/split-summary': { remainingAmount: 24, splitChecks: [paid] },
      [CASH]: payment.reply,
    });
    flow.openQuantityPrompt({ check: 1, line: 0 });
    flow.moveQuantity(1);
    const charging = answeringDialogs(flow.chargeCheck(2), 'Cash');
    await vi.waitFor(() => expect(bodies(CASH)).toHaveLength(1));
    const { checks } = flow.getState();
    flow.moveLine({ check: 2, line: 0 });
    await flow.chargeCheck(1);
    expect(flow.getState().checks).toBe(checks);
    const goOn = vi.fn();
    await flow.leave(goOn);
    expect(goOn).not.toHaveBeenCalled();
    await payment.release({});
    await charging;

    expect(bodies(CASH)).toMatchObject([
      { amount: 6, tax: 0.48, tips: 0.6, splitCheckId: 72, idempotencyKey: 'mobile-split-item-payment-44-check-72' },
    ]);
    expect(flow.getState()).toMatchObject({
      complete: false,
      busy: null,
      message: { text: 'Check 3 charged successfully.' },
    });
  });

  test('a check is not charged for more than the order still owes', async () => {
    const { flow, bodies, moveUnits } = await byItem({
      [READ]: { ...ORDER, orderPaymentModelList: [{ amount: 18 }] },
      'GET order/44/split-summary': { remainingAmount: 12 },
    });
    moveUnits(2);
    await flow.chargeCheck(0);
    expect(lastDialog()?.message).toBe('Amount cannot exceed remaining $12.00. Use Split by Amount for the rest.');
    lastDialog()?.press('OK');
    await answeringDialogs(flow.chargeCheck(1), 'Cash');
    expect(bodies(CASH)).toMatchObject([{ amount: 12 }]);
  });

  test('offline, or with more on the checks than was ordered, nothing is saved', async () => {
    const open = { id: 60, splitMode: 'ITEM', items: [{ orderDetailId: 1, quantity: 7 }] };
    const { flow, bodies } = await byItem({ 'GET order/44/split-summary': { splitChecks: [open] } });
    await flow.saveCheck(0);
    expect(lastDialog()?.message).toBe('Quantity exceeds original order: Product #1: 2 over');
    vi.spyOn(connectivityStore, 'isConnected').mockReturnValue(false);
    await flow.saveCheck(0);
    expect(lastDialog()?.title).toBe('Online Required');
    expect(bodies(DRAFTS)).toEqual([]);
  });
});

describe('by amount', () => {
  test.each([
    ['3.333', 3.33, undefined],
    ['$1.2.3', 1.2, undefined],
    ['30.01', 30.01, undefined],
    ['30.02', 30.02, 'Amount cannot exceed remaining $30.00.'],
    ['$1,234.5', 1234.5, 'Amount cannot exceed remaining $30.00.'],
    ['12,50', 0, 'Enter a positive amount.'],
    ['1,2345', 0, 'Enter a positive amount.'],
    ['0.004', 0, 'Enter a positive amount.'],
  ])('"%s" is %d', (text, amount, refusal) => {
    const figures = amountFigures(ORDER, text);
    expect([figures.amount, figures.refusal?.message]).toEqual([amount, refusal]);
  });

  test.each([
    ['inside the refund', { amount: 10, tipAmount: 1, refundAmount: 4, refundedTipAmount: 1 }],
    ['beside the refund', { amount: 10, refundAmount: 3, refundedTipAmount: 1 }],
  ])('a refunded tip %s is owed once, as on the order', (_, payment) => {
    const order = { ...ORDER, orderPaymentModelList: [payment] };
    expect(amountFigures(order, '').remainingAmount).toBe(24);
    expect(payments.getOrderPaymentSummary(order).remainingAmount).toBe(24);
  });

  test('a second press pays nothing, and going back after a part asks first', async () => {
    const partPaid = { ...ORDER, orderPaymentModelList: [{ amount: 10, tipAmount: 1 }] };
    const { flow, bodies, leave } = await byAmount({ [READ]: inTurn(ORDER, ORDER, partPaid) });
    flow.setAmountText('10');
    await Promise.all([flow.handleCharge('cash'), flow.handleCharge('cash'), flow.handleGoBack()]);
    expect(bodies(CASH)).toMatchObject([{ amount: 10, taxAmount: 0.8, tipAmount: 1, tipSource: 'cash' }]);
    expect(flow.getState()).toMatchObject({ amountText: '', message: 'Cash payment of $10.00 recorded.' });

    await answeringDialogs(flow.handleGoBack(), 'Cancel');
    expect(leave).not.toHaveBeenCalled();
    await answeringDialogs(flow.handleGoBack(), 'OK');
    expect(leave).toHaveBeenCalledOnce();
  });

  test('after a decline the same amount pays the same check, and another amount a new one', async () => {
    const collect = vi.spyOn(payments, 'collectSplitSquareTerminalPayment').mockImplementation(async (request) => {
      request.onSplitCheckSaved?.(71);
      throw new payments.SquareTerminalPaymentError('Declined.', true);
    });
    const { flow } = await byAmount();
    for (const text of ['10', '10.00', '11']) {
      flow.setAmountText(text);
      await flow.handleCharge('card');
      lastDialog()?.press('Review and retry');
    }
    expect(collect.mock.calls.map(([{ splitCheckId }]) => splitCheckId)).toEqual([undefined, 71, undefined]);
  });
});

test('an order that another register has deleted is not offered for payment', async () => {
  const deleted = { [READ]: { ...ORDER, deleted: true } };
  expect((await byItem(deleted)).flow.getState()).toMatchObject({
    order: null,
    message: { text: 'Order #44 was deleted.' },
  });
  const { flow, leave } = await byAmount(deleted);
  expect([flow.getState().order, lastDialog()?.message]).toEqual([null, 'Order #44 was deleted.']);
  lastDialog()?.press('Go Back');
  await settle();
  expect(leave).toHaveBeenCalledOnce();
});

test('the drawer opens once for each part that is recorded in cash, and one that stays shut fails no payment', async () => {
  const open = vi.spyOn(printService, 'openCashDrawer').mockResolvedValue({ success: false, message: 'Jammed' });
  const toast = vi.spyOn(toastMessage, 'errorToastWithClose').mockReturnValue();
  await saveOpenDrawerOnCash(true);
  const { flow } = await byAmount({ [CASH]: inTurn(failure(400, 'Closed.'), {}) });
  const opened = [];
  for (const tender of ['cash', 'cash', 'card'] as const) {
    flow.setAmountText('10');
    await flow.handleCharge(tender);
    await settle();
    opened.push(open.mock.calls.length);
  }
  expect([opened, flow.charger.getState().paymentError]).toEqual([[0, 1, 1], null]);
  lastDialog()?.press('Review payment');

  const item = await byItem();
  await answeringDialogs(item.flow.chargeCheck(0), 'Cash');
  await settle();
  expect(toast.mock.calls).toEqual(Array(2).fill(['Cash drawer did not open: Jammed']));
  expect(item.flow.getState().message?.text).toBe('Check 1 charged successfully.');
});

test('money that was taken is no failed payment, though the order can’t be read after it', async () => {
  const lost = () => ({ [READ]: inTurn(ORDER, ORDER, failure(400, 'Closed.')) });
  const amount = await byAmount(lost());
  amount.flow.setAmountText('10');
  await amount.flow.handleCharge('cash');
  expect(amount.flow.getState()).toMatchObject({ order: null, message: 'Cash payment of $10.00 recorded.' });

  const item = await byItem(lost());
  await answeringDialogs(item.flow.chargeCheck(0), 'Cash');
  expect(item.flow.getState()).toMatchObject({
    order: null,
    message: { text: expect.stringMatching(/^Check 1 charged successfully/) },
  });
  for (const { flow } of [amount, item]) expect(flow.charger.getState().paymentError).toBeNull();
});

const METHODS = 'GET payment-gateway/client/3/cashier';
const SQUARE_TERMINAL = { id: 2, name: 'Square Terminal', title: 'Square Terminal', type: 'CARD', active: true };

test.each([
  ['no method', [], true],
  ['a Square Terminal', [SQUARE_TERMINAL], false],
])('a store with %s: whether "Card" is said to charge no card', async (_, methods, recordsCards) => {
  setActiveCashierSession({ cashierId: 2, stationId: 5 });
  const { flow } = await byAmount({ [METHODS]: methods });
  await vi.waitFor(() => expect(flow.charger.getState().recordsCards).toBe(recordsCards));
  for (const tender of ['card', 'cash'] as const) {
    flow.setAmountText('10');
    await flow.handleCharge(tender);
    expect(flow.charger.getState().hasRecordedCard).toBe(recordsCards && tender === 'card');
  }
});

test('in Test Mode no terminal asks for a card, and one that was charged elsewhere is still recorded', async () => {
  setActiveCashierSession({ cashierId: 2, stationId: 5 });
  await savePosTestMode(true);
  const outcomes = [];
  for (const methods of [[SQUARE_TERMINAL], []]) {
    const { flow, bodies } = await byAmount({ [METHODS]: methods });
    flow.setAmountText('10');
    await flow.handleCharge('card');
    outcomes.push([
      flow.charger.getState().paymentError,
      bodies('POST order/payment/partial-pay/manual-card/44').length,
    ]);
  }
  expect(outcomes).toEqual([
    [expect.stringMatching(/^Test Mode charges no card/), 0],
    [null, 1],
  ]);
});

test('the reader dialog stays through Escape and a stop, until the terminal has answered', async () => {
  const stop = vi.fn();
  const terminal = heldReply();
  vi.spyOn(payments, 'collectSplitSquareTerminalPayment').mockImplementation(async ({ onReaderActive }) => {
    onReaderActive?.(stop);
    await terminal.reply();
    onReaderActive?.();
    return 'completed';
  });
  const { flow, bodies } = await byAmount();
  render(<ReaderDialog charger={flow.charger} />);
  flow.setAmountText('10');
  void flow.handleCharge('card');
  await act(settle);

  const dialog = screen.getByRole('dialog', { name: 'Square payment in progress' });
  fireEvent.keyDown(dialog, { key: 'Escape' });
  fireEvent.keyUp(dialog, { key: 'Escape' });
  fireEvent.click(screen.getByRole('button', { name: 'Stop reader / retry payment' }));
  expect(stop).toHaveBeenCalledOnce();
  screen.getByRole('dialog', { name: 'Stopping Square reader…' });

  await act(() => terminal.release());
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(bodies('POST order/payment/partial-pay/manual-card/44')).toEqual([]);
});
