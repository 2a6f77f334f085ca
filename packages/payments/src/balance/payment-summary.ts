import { asList, asRecord, numberOr, recordsIn, statedNumber, textOf } from '@brivel/core/values';
import {
  computeSplitPaymentBaseAmount,
  notBelowZero,
  PAYMENT_REMAINING_EPSILON,
  paymentTypeOf,
  prorateForSplitPayment,
  roundPlainCurrency,
  type SplitPayment,
  sumOf,
} from '@brivel/sale-rules';

/** What is read of a saved order, raw or normalised. Amounts are dollars, and may come as texts. */
export type OrderAmounts = {
  readonly [
    Member in
      | 'id'
      | 'totalAmount'
      | 'paid'
      | 'deleted'
      | 'tax'
      | 'tips'
      | 'exciseTax'
      | 'orderStatusModel'
      | 'orderPaymentModelList'
  ]?: unknown;
};

export interface OrderPaymentSummary {
  readonly totalAmount: number;
  readonly paidAmount: number;
  readonly remainingAmount: number;
  readonly hasRecordedPayment: boolean;
  readonly hasRemainingBalance: boolean;
  readonly isPartiallyPaid: boolean;
}

export interface RemainingBalanceDraft {
  readonly subtotal: number;
  readonly tax: number;
  readonly exciseTax: number;
  readonly tip: number;
  readonly total: number;
}

const CLOSED_STATUSES = ['REJECTED', 'CANCEL', 'CANCELLED', 'CANCELED', 'VOIDED'];

export function recordedPayments(order: OrderAmounts | null | undefined): SplitPayment[] {
  return recordsIn(order?.orderPaymentModelList).map((payment) => ({
    amount: statedNumber(payment.amount),
    tipAmount: statedNumber(payment.tipAmount),
    refundAmount: statedNumber(payment.refundAmount),
    refundedTipAmount: statedNumber(payment.refundedTipAmount),
    processingFee: statedNumber(payment.processingFee),
    paymentType: textOf(paymentTypeOf(payment)),
  }));
}

/** What the store kept of a payment: its tip too, and neither's refunds. */
export function paymentGrossAmount(payment: SplitPayment): number {
  const netTip = Math.max(0, numberOr(payment.tipAmount, 0) - numberOr(payment.refundedTipAmount, 0));
  // A refund of more than the goods were paid with has taken from the tip, though nobody recorded it as one of the tip.
  const kept = Math.max(0, numberOr(payment.amount, 0) - numberOr(payment.refundAmount, 0));
  return Math.min(computeSplitPaymentBaseAmount(payment) + netTip, kept);
}

type Payments = readonly SplitPayment[] | null | undefined;

/** No caller in the app. */
export const sumRecordedPayments = (payments: Payments): number =>
  roundPlainCurrency(sumOf(payments, computeSplitPaymentBaseAmount));

export const sumRecordedPaymentsGross = (payments: Payments): number =>
  roundPlainCurrency(sumOf(payments, paymentGrossAmount));

export function getOrderPaymentSummary(order: OrderAmounts | null | undefined): OrderPaymentSummary {
  const totalAmount = numberOr(order?.totalAmount, 0);
  const payments = recordedPayments(order);
  const gross = sumRecordedPaymentsGross(payments);
  const fees = roundPlainCurrency(sumOf(payments, (payment) => notBelowZero(payment.processingFee)));
  const meetsTotal = (amount: number) => Math.abs(amount - totalAmount) <= PAYMENT_REMAINING_EPSILON;
  // A card fee may be recorded beside the payment: 97.00 with a fee of 3.00 pays a total of 100.00.
  const onlyFeesMissing = totalAmount > 0 && fees > 0 && !meetsTotal(gross) && meetsTotal(gross + fees);

  const paidAmount = onlyFeesMissing ? totalAmount : gross;
  const remainingAmount = order?.paid ? 0 : Math.max(0, roundPlainCurrency(totalAmount - paidAmount));
  const hasRecordedPayment = paidAmount > PAYMENT_REMAINING_EPSILON;
  const hasRemainingBalance = remainingAmount > PAYMENT_REMAINING_EPSILON;
  const isPartiallyPaid = hasRecordedPayment && hasRemainingBalance;
  return { totalAmount, paidAmount, remainingAmount, hasRecordedPayment, hasRemainingBalance, isPartiallyPaid };
}

/** An open order that costs nothing. A total that is missing is not a total of 0. */
export function canCompleteFreeCashOrder(order: OrderAmounts): boolean {
  return (
    order.paid === false &&
    order.deleted !== true &&
    statedNumber(order.totalAmount) === 0 &&
    !CLOSED_STATUSES.includes(textOf(asRecord(order.orderStatusModel).status).toUpperCase()) &&
    asList(order.orderPaymentModelList).length === 0
  );
}

/**
 * The figures of a charge for what is still owed: each in the share that is left of the total.
 * No caller in the app.
 */
export function buildRemainingBalanceCheckoutDraft(order: OrderAmounts, subtotal: number): RemainingBalanceDraft {
  const { isPartiallyPaid, totalAmount, remainingAmount } = getOrderPaymentSummary(order);
  const tax = numberOr(order.tax, 0);
  const exciseTax = numberOr(order.exciseTax, 0);
  const tip = numberOr(order.tips, 0);
  if (!isPartiallyPaid) return { subtotal, tax, exciseTax, tip, total: totalAmount };

  const share = prorateForSplitPayment(remainingAmount, totalAmount, tax, tip, exciseTax);
  return {
    subtotal: roundPlainCurrency(Math.max(0, (subtotal * remainingAmount) / totalAmount)),
    tax: share.tax,
    exciseTax: share.exciseTax,
    tip: share.tips,
    total: remainingAmount,
  };
}
