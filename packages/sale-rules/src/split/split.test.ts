import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { sumOf } from '../money';
import { cartLine, centsOf } from '../testing/cart-lines';
import {
  buildAmountCheckPayload,
  buildPartialPayment,
  canChargeUnpaidOrder,
  computeAllSuborders,
  computeGrandTotal,
  computeSplitAmountState,
  computeSplitFeePortions,
  computeSplitItemSuborder,
  computeSplitPaymentBaseAmount,
  prorateForSplitPayment,
  toSplitPaymentHistory,
  validateSplitItemQuantities,
  type SplitSuborder,
} from '.';

function checkOf(...prices: number[]): SplitSuborder {
  const lines = prices.map((unitPrice) => cartLine({ unitPrice }));
  return { ...computeSplitItemSuborder(lines, 0), paid: false };
}

describe('by item', () => {
  const order = { orderSubtotal: 100, orderTax: 8 };
  const taxesOf = (checks: SplitSuborder[]) => computeAllSuborders(checks, 0, order).map((check) => check.taxAmount);

  test("a check carries its share of the order's amounts, or the rates when those aren't known", () => {
    const lines = [cartLine({ unitPrice: 40 })];
    expect(computeSplitItemSuborder(lines, 0.5, { ...order, orderTips: 10, orderDiscount: 5 })).toMatchObject({
      taxAmount: 3.2,
      tipAmount: 4,
      discountAmount: 2,
      totalAmount: 45.2,
    });
    expect(computeSplitItemSuborder(lines, 0.05, { exciseTaxRate: 0.1, exciseTaxableSubtotal: 30 }).totalAmount).toBe(
      45,
    );
  });

  test('the odd cent goes to the last open check that has lines, once every item is dealt out', () => {
    const paid = { ...checkOf(33.33), taxAmount: 2.67, paid: true };
    expect(taxesOf([checkOf(33.33), checkOf(33.33), checkOf(33.34)])).toEqual([2.67, 2.67, 2.66]);
    expect(taxesOf([checkOf(33.33), checkOf(33.34), paid, checkOf()])).toEqual([2.67, 2.66, 2.67, 0]);
    expect(taxesOf([checkOf(33.33), checkOf(33.33)])).toEqual([2.67, 2.67]);
  });

  test.each([
    [[10, 10, 0], { orderSubtotal: 20, orderTax: 1.65 }, [10.83, 10.82, 0]],
    [[10, 10, 10, 0], { orderSubtotal: 30, orderTax: 2.4, orderDiscount: 10 }, [7.47, 7.47, 7.46, 0]],
  ])('a free check passes on a cent that it cannot carry (%j)', (prices, context, totals) => {
    const checks = prices.map((price) => checkOf(price));
    expect(computeAllSuborders(checks, 0, context).map((check) => check.totalAmount)).toEqual(totals);
  });

  test('a reward that is worth more than the order gives nobody money', () => {
    const order = { orderSubtotal: 3.5, orderTax: 0.29, orderTips: 0.7, orderDiscount: 5 };
    const totals = computeAllSuborders([checkOf(2), checkOf(1.5)], 0, order).map((check) => check.totalAmount);
    expect(totals).toEqual([0, 0]);
  });

  test("a guest's own tip is not taken from the next check", () => {
    const tipped = { ...checkOf(50), tipAmount: 9, paid: true };
    const checks = computeAllSuborders([tipped, checkOf(50)], 0, { orderSubtotal: 100, orderTips: 0 });
    expect(checks.map((check) => check.tipAmount)).toEqual([9, 0]);
  });

  test('the checks add up to the order', () => {
    const prices = fc.array(fc.oneof(fc.nat(12), fc.nat(20_000)), { minLength: 1, maxLength: 12 });
    const rates = fc.tuple(...Array.from({ length: 4 }, () => fc.integer({ min: 1, max: 25 })));
    const addsUp = fc.property(prices, rates, (cents, percents) => {
      const orderSubtotal = cents.reduce((sum, price) => sum + price) / 100;
      const [orderTax = 0, orderExciseTax = 0, orderTips = 0, orderDiscount = 0] = percents.map(
        (percent) => Math.round(orderSubtotal * percent) / 100,
      );
      const context = { orderSubtotal, orderTax, orderExciseTax, orderTips, orderDiscount };
      const checks = computeAllSuborders(
        cents.map((price) => checkOf(price / 100)),
        0,
        context,
      );
      expect(checks.filter((check) => check.totalAmount < 0 || check.taxAmount < 0)).toEqual([]);
      expect(centsOf(...checks.map((check) => check.taxAmount))).toBe(centsOf(orderTax));
      expect(centsOf(computeGrandTotal(checks))).toBe(
        centsOf(orderSubtotal, orderTax, orderExciseTax, orderTips, -orderDiscount),
      );
    });
    fc.assert(addsUp, { numRuns: 500 });
  });

  test('only real excess of catalog products is reported', () => {
    const holding = (productId: number, quantity: number) => ({ itemList: [cartLine({ productId, quantity })] });
    const checks = [holding(1, 2), holding(1, 1), holding(0, 5), holding(2, 0.1), holding(2, 0.2)];
    const ordered = new Map([
      [1, 2],
      [2, 0.3],
    ]);
    expect(validateSplitItemQuantities(checks, ordered)).toEqual({ valid: false, excess: new Map([[1, 1]]) });
  });
});

describe('by amount', () => {
  test('a refunded tip is counted once', () => {
    const refunded = { amount: 50, refundAmount: 10, refundedTipAmount: 2 };
    expect([{ ...refunded, tipAmount: 5 }, refunded].map(computeSplitPaymentBaseAmount)).toEqual([37, 38]);
  });

  test.each([
    ['a fee that was recorded apart closes the gap', 1.5, 0, [100, 0, true]],
    ['a fee that does not explain the gap is ignored', 1, 0, [98.5, 1.5, false]],
    ['the amount about to be paid counts towards the rest', 0, 2, [98.5, 0, true]],
  ])('%s', (_, processingFee, toPay, expected) => {
    const state = computeSplitAmountState(100, [{ amount: 60 }, { amount: 38.5, processingFee }], toPay);
    expect([state.paidAmount, state.remainingAmount, state.paid]).toEqual(expected);
  });

  test.each([
    ['pays nothing of the order', 30, 10],
    ['closes the gap that it explains', 38.5, 0],
  ])("a saved payment's fee %s", (_, amount, remaining) => {
    const orderPaymentModelList = [{ amount: 60 }, { amount, processingFee: 1.5 }];
    const history = toSplitPaymentHistory({ orderPaymentModelList });
    expect(computeSplitAmountState(100, history, 0).remainingAmount).toBe(remaining);
  });

  test('a payment carries its share and never more than the whole', () => {
    expect(prorateForSplitPayment(25, 100, 8, 10, 4, 2)).toEqual({ tax: 2, tips: 2.5, exciseTax: 1, discount: 0.5 });
    expect(prorateForSplitPayment(150, 100, 8, 10)).toEqual({ tax: 8, tips: 10, exciseTax: 0, discount: 0 });
    expect(computeSplitFeePortions(25, 100, 4, 2).map(({ fee }) => fee)).toEqual([1, 0.5]);
  });

  test('half of an order brings half of its tax, though that is kept as a rate', () => {
    const orderDetailsModelList = [{ basePrice: 12, quantity: 1 }];
    const half = buildAmountCheckPayload({ tax: 8.25, totalAmount: 12.99, orderDetailsModelList }, 6.5);
    expect(half).toMatchObject({ taxAmount: 0.5, subtotalAmount: 6 });
  });

  test.each([
    ['as it was', 3, 10, [1, 2]],
    ['raised after the first', 5, 10, [1, 4]],
    ['all that is owed', 4.1, 30, [3, 1.1]],
  ])('the last part brings what is left of a tip: %s', (_, tips, first, expected) => {
    const order = { totalAmount: 30, tax: 2.4, tips: 3 };
    const part = buildAmountCheckPayload(order, first);
    const orderPaymentModelList = [buildPartialPayment(part, 'cash', { idempotencyKey: 'a' })];
    const totalAmount = 27 + tips;
    const rest = buildAmountCheckPayload({ ...order, totalAmount, tips, orderPaymentModelList }, totalAmount - first);
    expect([part.tipAmount, rest.tipAmount]).toEqual(expected);
    expect(sumOf([part, rest], ({ taxAmount }) => taxAmount)).toBeCloseTo(2.4);
  });

  test.each([
    [{}, 0.006, true],
    [{}, 0.005, false],
    [{ paid: true }, 5, false],
    [{ status: 'Accepted', orderStatusModel: { status: 'Rejected' } }, 5, false],
  ])('charging %j with %d left', (order, remaining, allowed) => {
    expect(canChargeUnpaidOrder(order, remaining)).toBe(allowed);
  });
});
