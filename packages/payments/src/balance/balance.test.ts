import { scriptAppService, settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  assertMobileCheckoutBalance,
  buildRemainingBalanceCheckoutDraft,
  getOrderPaymentSummary,
  reconcileCannabisSalesTaxDraft,
  resolveOrderTaxAmount,
  resolveOrderTotalAmount,
} from '.';
import { createMismatchReporter } from './mismatch-report';

const order = (totalAmount: unknown, ...orderPaymentModelList: object[]) => ({
  id: 7,
  paid: false,
  totalAmount,
  orderPaymentModelList,
});
const FREE = { allowZeroCashTotal: true };

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});
afterEach(() => void vi.useRealTimers());

test('a charge that misses the balance by a cent is refused and reported', async () => {
  const service = scriptAppService();
  assertMobileCheckoutBalance(order(25, { amount: 10 }), 15);
  expect(() => assertMobileCheckoutBalance(order(25, { amount: 10 }), 14.99)).toThrow(
    'Payment totals changed for order #7: quoted $14.99, saved balance $15.00. Review the order before charging.',
  );
  await settle();
  expect(service.requests.map(({ body }) => body)).toMatchObject([
    { reason: 'PAYMENT_TOTALS_MISMATCH', message: 'Payment totals changed for order #7: quoted $14.99, saved $15.00.' },
  ]);
});

test.each([
  ['a paid order', { ...order(25), paid: true }, 25, {}],
  ['a free order without the allowance', order(0), 0, {}],
  ['a cancelled free order', { ...order(0), orderStatusModel: { status: 'Canceled' } }, 0, FREE],
  ['an order without a total', order(null), 0, FREE],
  ['an order that its payments cover', order(10, { amount: 10 }), 0, FREE],
  ['a quote that is no number', order(10), NaN, {}],
])('%s takes no payment', (_, saved, quoted, options) => {
  expect(() => assertMobileCheckoutBalance(saved, quoted, options)).toThrow('Payment totals changed');
});

test('a mismatch is reported once in five minutes, and at most 100 are remembered', () => {
  vi.useFakeTimers();
  const file = vi.fn<(report: object) => void>();
  const report = createMismatchReporter(file);
  report(1, 100, 200);
  vi.advanceTimersByTime(299_999);
  report(1, 100, 200);
  expect(file).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  for (let id = 1; id <= 101; id++) report(id, 100, 200);
  report(1, 100, 200);
  expect(file).toHaveBeenCalledTimes(103);
});

test.each([
  [order(100, { amount: 97, processingFee: 3 }), 100, 0, false],
  [order('20', { amount: 12, tipAmount: 2, refundedTipAmount: 0.5 }), 11.5, 8.5, true],
  [order(26.54, { amount: 25.13, tipAmount: 1.48, refundAmount: 23.87 }), 1.26, 25.28, true],
  [{ ...order(20, { amount: 5 }), paid: true }, 5, 0, false],
  [null, 0, 0, false],
])('the summary of %j', (saved, paidAmount, remainingAmount, isPartiallyPaid) => {
  expect(getOrderPaymentSummary(saved)).toMatchObject({ paidAmount, remainingAmount, isPartiallyPaid });
});

test('the rest of a partly paid order carries its share of every figure', () => {
  const saved = { ...order(120, { amount: 90 }), tax: 8, tips: 10, exciseTax: 2 };
  expect(buildRemainingBalanceCheckoutDraft(saved, 100)).toEqual({
    subtotal: 25,
    tax: 2,
    exciseTax: 0.5,
    tip: 2.5,
    total: 30,
  });
});

test.each([
  [{ tax: 7.875 }, 8.66],
  [{ tax: 9 }, 9],
  [{ tax: 7.875, taxIncluded: true }, 7.88],
  [{ tax: 0 }, 0],
  [{ tax: 0, calculateWhenZero: true }, 8.66],
  [{ tax: 0, calculateWhenZero: true, medicalGuest: true }, 0],
])('the tax of %j is %s', (facts, tax) => {
  expect(resolveOrderTaxAmount({ subtotal: 100, tip: 10, configuredTaxRate: 0.07875, ...facts })).toBe(tax);
});

test('an adult-use sale without tax gets it', () => {
  const draft = { subtotal: 40, tip: 0, tax: 0, total: 40 };
  const sale = { draft, basicInfo: { businessType: 'cannabis' }, taxRate: 7.875 };
  expect(reconcileCannabisSalesTaxDraft(sale)).toMatchObject({ tax: 3.15, total: 43.15 });
  expect(reconcileCannabisSalesTaxDraft({ ...sale, medicalGuest: true })).toBe(draft);
  expect(reconcileCannabisSalesTaxDraft({ ...sale, taxIncluded: true })).toBe(draft);
  const total = { ...draft, discount: 5, exciseTax: 4, configuredTaxRate: 0.07875, calculateTaxWhenZero: true };
  expect(resolveOrderTotalAmount(total)).toBe(42.15);
});
