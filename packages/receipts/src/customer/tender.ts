import { isFiniteNumber } from '@brivel/core/values';
import { isCashPayment, isDebitReaderPayment } from '@brivel/sale-rules';
import { atLeastZero, round2, sum } from '../money/cents';
import type { AdminOrderPayload, AdminOrderPayment } from '../order/admin-order';

export interface TenderSummary {
  /** Cash handed over, or what the debit reader charged. */
  readonly tendered: number;
  readonly change: number;
}

export function isCorrectedPayment(payment: AdminOrderPayment): boolean {
  return payment.amountCorrectionAttemptId !== undefined;
}

export function getCashTenderedAmount(payment: AdminOrderPayment): number {
  return atLeastZero(
    [payment.cashTendered, payment.amountTendered, payment.tendered, payment.amount].find(isFiniteNumber),
  );
}

export function changeOf(payment: AdminOrderPayment): number {
  return atLeastZero([payment.change, payment.changes, payment.changeDue].find(isFiniteNumber));
}

export function getCashTenderSummary(order: AdminOrderPayload): TenderSummary | undefined {
  const payments = (order.orderPaymentModelList ?? []).filter(
    (payment) => isCashPayment(payment) || isDebitReaderPayment(payment),
  );
  // After a correction, what was handed over no longer matches the amount.
  if (payments.some(isCorrectedPayment)) return undefined;

  const total = order.totalAmount ?? 0;
  const paymentsChange = sum(payments.map(changeOf));
  const change = round2(paymentsChange > 0 ? paymentsChange : atLeastZero(order.changes));
  const recorded = round2(sum(payments.map(getCashTenderedAmount)));
  if (recorded <= 0 && change <= 0) return undefined;

  // Some writers record the amount applied to the order in place of the cash handed over.
  const recordedIsApplied =
    change > 0 && recorded <= total + 0.005 && (paymentsChange === 0 || round2(recorded - change) <= 0.005);
  return { tendered: recordedIsApplied || recorded <= 0 ? round2(total + change) : recorded, change };
}

function amountKept(payment: AdminOrderPayment): number {
  if (isDebitReaderPayment(payment)) return atLeastZero(payment.totalAmount ?? payment.amount);
  if (isCorrectedPayment(payment)) return atLeastZero(payment.amount);
  if (isCashPayment(payment)) return atLeastZero(getCashTenderedAmount(payment) - changeOf(payment));
  return atLeastZero(payment.amount) + atLeastZero(payment.processingFee);
}

/** What the customer paid in all, by the payments' own account. */
export function paidAmount(order: AdminOrderPayload): number {
  return round2(sum((order.orderPaymentModelList ?? []).map(amountKept)));
}

/** Given back since, or before the order was paid anew. */
export function refundedAmount(order: AdminOrderPayload): number {
  return round2(sum((order.orderPaymentModelList ?? []).map((payment) => atLeastZero(payment.refundAmount))));
}
