import { failure, heldReply, inTurn, scriptAppService } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createRefundFlow, refundOf } from './refund-flow';
import { rldRefundNotice } from './rld-refund-notice';

const REFUND = 'POST order/payment/refund';
const PAYMENTS = [
  { id: 1, amount: 30, refundAmount: 10, tipAmount: 10 },
  { id: 2, amount: 5, refundAmount: 5 },
];

function opened(amount: string, tip = '') {
  const host = { visible: true, payments: PAYMENTS, onSuccess: vi.fn<() => void>(), onClose: vi.fn<() => void>() };
  const flow = createRefundFlow(() => host);
  flow.typeAmount(amount);
  flow.typeTip(tip);
  return { flow, host };
}

beforeEach(async () => {
  await signInForTest();
});

test.each([
  ['20.004', 'abc', null, null],
  ['20.006', '', 'Cannot exceed $20.00', null],
  ['0', '', 'Enter an amount greater than $0.00', null],
  ['3', '5', null, 'Cannot exceed $10.00'],
  ['12,50', '1,5', 'Use a point for cents, like 12.50.', 'Use a point for cents, like 12.50.'],
])('an amount of "%s" with a tip of "%s"', (amount, tip, amountIssue, tipIssue) => {
  expect(refundOf(opened(amount, tip).flow.getState(), PAYMENTS)).toMatchObject({ amountIssue, tipIssue });
});

test('a second press and a close do nothing while the refund is on its way', async () => {
  const held = heldReply();
  const service = scriptAppService({ [REFUND]: held.reply });
  const { flow, host } = opened('12.5', '2');
  void flow.handleConfirm();
  await flow.handleConfirm();
  flow.close();
  expect(host.onClose).not.toHaveBeenCalled();
  await vi.waitFor(() => held.release({}));
  expect(service.requests.map(({ body }) => body)).toEqual([{ orderPaymentId: 1, amount: 12.5, tipRefundAmount: 2 }]);
  expect(host.onSuccess).toHaveBeenCalledOnce();
});

test('a refund keeps its key, also in a sheet opened anew, until the service has said yes or no', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const service = scriptAppService();
  async function keyOfRefund(answer: object) {
    service.script[REFUND] = inTurn(answer);
    void opened('4').flow.handleConfirm();
    await vi.advanceTimersByTimeAsync(120_000);
    return service.requests.findLast(({ path }) => path.endsWith('refund'))?.headers['x-idempotency-key'];
  }
  const unanswered = await keyOfRefund(failure(504));
  expect(await keyOfRefund(failure(400, 'No.'))).toBe(unanswered);
  const keys = [unanswered, await keyOfRefund({}), await keyOfRefund({})];
  expect(new Set(keys).size).toBe(3);
});

test.each([
  [19.99, 'COMPLETE', 'Partial refund — payment only'],
  [20, 'COMPLETE', 'Full refund + whole-ticket state void'],
  [20, 'UNKNOWN', 'Payment refund — review RLD status'],
  [1, 'VOIDED', 'RLD sale already voided'],
])('refunding %d of a %s sale', (amount, status, title) => {
  expect(rldRefundNotice(PAYMENTS, 1, amount, status).title).toBe(title);
});
