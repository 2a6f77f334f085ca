import { numberOr, textOf } from '@brivel/core/values';
import { getOrderPaymentSummary, type OrderPaymentSummary } from '@brivel/payments';
import type { SavedOrder, SavedOrderPayment } from '@brivel/records';
import { paymentTypeOf, plainCents, roundPlainCurrency, sumOf, unpaidTip } from '@brivel/sale-rules';
import { maxRefundable, maxTipRefundable } from '../refund/refund-limits';

/** What is left of a balance up to this counts as paid. */
export const PAID_WITHIN = 0.005;

export const getOrderTip = (order: SavedOrder): number => numberOr(order.tip ?? order.tips, 0);

/** The summary reads the payments under the service's name. Without this every order would look unpaid. */
export const orderPaymentSummaryInput = ({ paid, totalAmount, orderPayments }: SavedOrder) => ({
  paid,
  totalAmount,
  orderPaymentModelList: orderPayments,
});

export const paymentSummaryOf = (order: SavedOrder): OrderPaymentSummary =>
  getOrderPaymentSummary(orderPaymentSummaryInput(order));

export const remainingChargeCents = (order: SavedOrder): number => plainCents(paymentSummaryOf(order).remainingAmount);

export const unpaidTipOf = (order: SavedOrder): number =>
  unpaidTip(getOrderTip(order), order.orderPayments, paymentSummaryOf(order).remainingAmount);

/** What guests have paid of the tip. A refund may have taken from it without saying so. */
export const paidTipOf = ({ orderPayments }: SavedOrder): number =>
  roundPlainCurrency(sumOf(orderPayments, (payment) => Math.min(maxTipRefundable(payment), maxRefundable(payment))));

export const isCardReaderPayment = (payment: SavedOrderPayment): boolean =>
  /card reader|tap to pay|stripe terminal/i.test(textOf(paymentTypeOf(payment)));

export function cardReaderCollectedAmount({ orderPayments }: SavedOrder): number {
  const kept = (row: SavedOrderPayment) => Math.max(0, numberOr(row.amount, 0) - numberOr(row.refundAmount, 0));
  return roundPlainCurrency(sumOf(orderPayments.filter(isCardReaderPayment), kept));
}
