import { numberOr } from '@brivel/core/values';
import { notBelowZero, roundLineCurrency, sumOf } from '../money';

/** Half a cent: a balance of at most this is paid, and only a payment above it counts. */
export const PAYMENT_REMAINING_EPSILON = 0.005;

/** One entry of an order's payment history. */
export interface SplitPayment {
  /** What was charged, tip included. */
  amount?: number | null;
  tipAmount?: number | null;
  refundAmount?: number | null;
  refundedTipAmount?: number | null;
  processingFee?: number | null;
  paymentType?: string | null;
}

export interface SplitAmountState<Payment extends SplitPayment = SplitPayment> {
  /** Always 0: the caller knows the order. */
  orderId: number;
  totalAmount: number;
  paidAmount: number;
  remainingAmount: number;
  paymentHistory: readonly Payment[];
  paid: boolean;
}

/** What a payment pays towards the order: without its tip, and less what was refunded. */
export function computeSplitPaymentBaseAmount(payment: SplitPayment): number {
  const tip = notBelowZero(payment.tipAmount);
  const base = Math.max(0, numberOr(payment.amount, 0) - tip);
  const refund = numberOr(payment.refundAmount, 0);
  const refundedTip = numberOr(payment.refundedTipAmount, 0);
  // A payment with a tip has its refunded tip inside the refund; one recorded without has the two apart.
  const refunded = tip > 0 ? Math.max(0, refund - Math.max(0, refundedTip)) : refund + refundedTip;
  return roundLineCurrency(Math.max(0, base - refunded));
}

/** The order's balance after its payments and after the amount that is about to be paid. */
export function computeSplitAmountState<Payment extends SplitPayment>(
  totalAmount: number,
  paymentHistory: readonly Payment[],
  amountToPay: number,
): SplitAmountState<Payment> {
  const base = roundLineCurrency(sumOf(paymentHistory, computeSplitPaymentBaseAmount));
  const fees = roundLineCurrency(sumOf(paymentHistory, (payment) => notBelowZero(payment.processingFee)));
  const meetsTotal = (amount: number) => Math.abs(amount - totalAmount) <= PAYMENT_REMAINING_EPSILON;
  // Some card payments are recorded without their fee, though the order's total contains it.
  const onlyFeesMissing = totalAmount > 0 && fees > 0 && !meetsTotal(base) && meetsTotal(base + fees);
  const paidAmount = onlyFeesMissing ? totalAmount : base;

  const remaining = roundLineCurrency(roundLineCurrency(totalAmount - paidAmount) - amountToPay);
  return {
    orderId: 0,
    totalAmount,
    paidAmount,
    remainingAmount: Math.max(0, remaining),
    paymentHistory,
    paid: remaining <= 0.001,
  };
}

export interface SplitPaymentShares {
  tax: number;
  tips: number;
  exciseTax: number;
  discount: number;
}

/** The parts of the order's tax, tips, excise and discount that a partial payment carries. */
export function prorateForSplitPayment(
  amount: number,
  orderTotal: number,
  tax: number,
  tips: number,
  exciseTax = 0,
  discount = 0,
): SplitPaymentShares {
  const share = orderTotal > 0 ? Math.min(1, amount / orderTotal) : 1;
  return {
    tax: roundLineCurrency(tax * share),
    tips: roundLineCurrency(tips * share),
    exciseTax: roundLineCurrency(exciseTax * share),
    discount: roundLineCurrency(discount * share),
  };
}

type PaidTip = { readonly [Member in 'tipAmount' | 'refundedTipAmount']?: unknown };

/** The tip in what an order still owes. A payment of a part has brought only its share of the tip that there was by then. */
export function unpaidTip(tip: number, payments: readonly PaidTip[], remaining: number): number {
  const paid = sumOf(payments, ({ tipAmount, refundedTipAmount }) =>
    Math.max(0, numberOr(tipAmount, 0) - numberOr(refundedTipAmount, 0)),
  );
  return roundLineCurrency(Math.min(Math.max(0, tip - paid), remaining));
}

export function splitProcessingFeeProportionally(amount: number, orderTotal: number, fee: number): number {
  return orderTotal > 0 ? roundLineCurrency((amount / orderTotal) * fee) : 0;
}

/** No caller in the app. */
export function computeSplitFeePortions(
  amount: number,
  orderTotal: number,
  cardFee: number,
  readerFee: number,
): { title: string; fee: number }[] {
  return [
    { title: 'Card Payment', fee: splitProcessingFeeProportionally(amount, orderTotal, cardFee) },
    { title: 'Card Reader', fee: splitProcessingFeeProportionally(amount, orderTotal, readerFee) },
  ];
}

export interface UnpaidOrderState {
  paid?: boolean | null;
  orderStatusModel?: { status?: string | null } | null;
  status?: string | null;
}

export function canChargeUnpaidOrder(order: UnpaidOrderState, remainingAmount: number): boolean {
  const status = order.orderStatusModel?.status ?? order.status;
  return !order.paid && status !== 'Rejected' && remainingAmount > PAYMENT_REMAINING_EPSILON;
}
