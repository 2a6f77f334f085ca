import { numberOr, recordsIn, textOf } from '@brivel/core/values';
import { plainDollars, roundPlainCurrency } from '../money';
import { paymentTypeOf } from '../saved-order/payment-kind';
import type { SplitCheckPayload } from './check-payload';
import { computeSplitAmountState, prorateForSplitPayment, type SplitPayment, unpaidTip } from './split-by-amount';
import { buildSplitCalculationContext, type SplitOrder } from './split-lines';

export type SplitTender = 'cash' | 'card';

/** Without their tips, so that each payment counts in full: the order's total holds its tip too. */
export function toSplitPaymentHistory(order: SplitOrder | null): SplitPayment[] {
  return recordsIn(order?.orderPaymentModelList).map((payment) => ({
    amount: numberOr(payment.amount, 0),
    refundAmount: numberOr(payment.refundAmount, 0),
    processingFee: numberOr(payment.processingFee, 0),
    // A payment with a tip has its refunded tip inside the refund already.
    refundedTipAmount: numberOr(payment.tipAmount, 0) > 0 ? 0 : numberOr(payment.refundedTipAmount, 0),
    paymentType: textOf(paymentTypeOf(payment) ?? 'Unknown'),
  }));
}

/** The last part brings all that is left of the tip, which may have been raised since the first. */
function tipShare(order: SplitOrder, amount: number): number {
  const total = numberOr(order.totalAmount, 0);
  const { remainingAmount } = computeSplitAmountState(total, toSplitPaymentHistory(order), 0);
  const left = unpaidTip(numberOr(order.tips, 0), recordsIn(order.orderPaymentModelList), remainingAmount);
  return prorateForSplitPayment(amount, remainingAmount, 0, left).tips;
}

/** 10.00 of an order of 30.00 with 2.40 tax and 3.00 tip: 8.20, with 0.80 tax and 1.00 tip. */
export function buildAmountCheckPayload(order: SplitOrder, amount: number): SplitCheckPayload {
  const whole = (name: string) => numberOr(order[name], 0);
  const tips = tipShare(order, amount);
  const { tax, exciseTax, discount } = prorateForSplitPayment(
    amount - tips,
    whole('totalAmount') - whole('tips'),
    buildSplitCalculationContext(order).orderTax,
    0,
    whole('exciseTax'),
    whole('discount'),
  );
  return {
    splitMode: 'AMOUNT',
    label: `Amount payment ${plainDollars(amount)}`,
    subtotalAmount: roundPlainCurrency(amount - tax - exciseTax - tips + discount),
    taxAmount: tax,
    exciseTaxAmount: exciseTax,
    discountAmount: discount,
    tipAmount: tips,
    processingFeeAmount: 0,
    platformFeeAmount: 0,
    totalAmount: amount,
    items: [],
  };
}

interface PaymentIdentity {
  readonly splitCheckId?: number;
  readonly idempotencyKey: string;
}

export type PartialPayment = ReturnType<typeof buildPartialPayment>;

/** A check that is paid without a terminal. The service takes each amount under two names. */
export function buildPartialPayment(check: SplitCheckPayload, paymentType: SplitTender, identity: PaymentIdentity) {
  const { totalAmount, taxAmount, tipAmount, exciseTaxAmount, discountAmount } = check;
  return {
    totalAmount,
    amount: totalAmount,
    paymentType,
    tax: taxAmount,
    taxAmount,
    tips: tipAmount,
    tipAmount,
    tipSource: paymentType,
    exciseTax: exciseTaxAmount,
    exciseTaxAmount,
    discount: discountAmount,
    discountAmount,
    platformFee: 0,
    processingFee: 0,
    ...identity,
  };
}
