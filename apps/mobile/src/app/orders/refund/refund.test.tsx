import { heldReply } from '@brivel/api/testing';
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { button } from '../../../testing/controls';
import { createRefundFlow, type RefundModalProps, refundOf } from './refund-flow';
import { RefundModal } from './refund-modal';
import { rldRefundNotice } from './rld-refund-notice';

const PAYMENTS = [
  { id: 1, amount: 30, refundAmount: 10, tipAmount: 10 },
  { id: 2, amount: 5, refundAmount: 5 },
];

function opened(amount: string, tip = '') {
  const onSubmit = vi.fn<RefundModalProps['onSubmit']>();
  const told = { onClose: vi.fn<() => void>(), onSuccess: vi.fn<() => void>() };
  const host = { visible: true, payments: PAYMENTS, onSubmit, ...told };
  const flow = createRefundFlow(() => host);
  flow.typeAmount(amount);
  flow.typeTip(tip);
  return { flow, host };
}

test.each([
  ['20.004', 'abc', null, null],
  ['20.006', '', 'Cannot exceed $20.00', null],
  ['0', '', 'Enter an amount greater than $0.00', null],
  ['3', '5', null, 'Cannot exceed $10.00'],
  ['12,50', '1,5', 'Use a point for cents, like 12.50.', 'Use a point for cents, like 12.50.'],
])('an amount of "%s" with a tip of "%s"', (amount, tip, amountIssue, tipIssue) => {
  expect(refundOf(opened(amount, tip).flow.getState(), PAYMENTS)).toMatchObject({ amountIssue, tipIssue });
});

test('a second press and a close do nothing while the refund is on its way, and a failure keeps the form', async () => {
  const answer = heldReply();
  const { flow, host } = opened('12.5', '2');
  host.onSubmit.mockImplementation(async () => {
    await answer.reply();
    throw new Error('No.');
  });
  const sending = flow.handleConfirm();
  await flow.handleConfirm();
  flow.close();
  expect(host.onSubmit.mock.calls).toEqual([[{ orderPaymentId: 1, amount: 12.5, tipRefundAmount: 2 }]]);
  await answer.release();
  await sending;
  expect(host.onClose).not.toHaveBeenCalled();
  expect(flow.getState()).toMatchObject({ amountText: '12.5', error: 'No.', submitting: false });

  host.onSubmit.mockResolvedValue();
  await flow.handleConfirm();
  expect([host.onSuccess, host.onClose].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

test.each([
  [19.99, 'COMPLETE', 'Partial refund — payment only'],
  [20, 'COMPLETE', 'Full refund + whole-ticket state void'],
  [20, 'UNKNOWN', 'Payment refund — review RLD status'],
  [1, 'VOIDED', 'RLD sale already voided'],
])('refunding %d of a %s sale', (amount, status, title) => {
  expect(rldRefundNotice(PAYMENTS, 1, amount, status).title).toBe(title);
});

test.each([
  ['card', true],
  ['DEBIT_READER', true],
  ['cash', false],
  ['Card Reader', false],
])('staff are told to refund a payment by "%s" at its terminal: %s', async (paymentType, isTold) => {
  const payments = [{ id: 1, amount: 12.18, paymentType }];
  render(
    <RefundModal
      visible
      payments={payments}
      onSubmit={vi.fn<RefundModalProps['onSubmit']>()}
      onClose={vi.fn<() => void>()}
    />,
  );
  await userEvent.click(button('Full amount'));
  await userEvent.click(button('Refund $12.18'));
  expect(button('Confirm $12.18')).toBeTruthy();
  expect(screen.queryByText(/refund it there too/) !== null).toBe(isTold);
});
