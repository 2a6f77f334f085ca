import { withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import { paymentTypeOf } from '@brivel/sale-rules';
import type { AdminOrderPayment } from './admin-order';
import { asText, flagAt, numberAt } from './readers';

export function normalizePayment(payment: UnknownRecord): AdminOrderPayment {
  return withoutAbsent({
    amount: numberAt(payment, 'amount', 'totalAmount', 'total_amount'),
    originalAmount: numberAt(payment, 'originalAmount'),
    correctedAmount: numberAt(payment, 'correctedAmount'),
    amountCorrectionAttemptId: numberAt(payment, 'amountCorrectionAttemptId'),
    totalAmount: numberAt(payment, 'totalAmount', 'total_amount'),
    paymentType: asText(paymentTypeOf(payment)),
    processingFee: numberAt(payment, 'processingFee', 'processing_fee'),
    cashTendered: numberAt(payment, 'cashTendered', 'cash_tendered', 'tenderedAmount', 'tendered_amount'),
    amountTendered: numberAt(payment, 'amountTendered', 'amount_tendered'),
    tendered: numberAt(payment, 'tendered'),
    change: numberAt(payment, 'change', 'changeDue', 'change_due', 'changeAmount', 'change_amount'),
    changes: numberAt(payment, 'changes', 'changeDue', 'change_due'),
    changeDue: numberAt(payment, 'changeDue', 'change_due'),
    refundAmount: numberAt(payment, 'refundAmount', 'refund_amount'),
    refundedTipAmount: numberAt(payment, 'refundedTipAmount', 'refunded_tip_amount'),
    preRoundingAmount: numberAt(payment, 'preRoundingAmount', 'pre_rounding_amount'),
    cashRoundingAmount: numberAt(payment, 'cashRoundingAmount', 'cash_rounding_amount'),
    cashRoundingApplied: flagAt(payment, 'cashRoundingApplied', 'cash_rounding_applied'),
  });
}
