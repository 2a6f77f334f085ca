import { clamp, type UnknownRecord } from '@brivel/core/values';
import { isWithin, round2 } from '../money/cents';
import type { AdminOrderPayload } from '../order/admin-order';
import type { ReceiptFormattingContext } from './context';
import type { ReceiptAmounts } from './receipt-amounts';
import { paidAmount, refundedAmount } from './tender';

export type ReceiptErrorLog = (message: string, details: UnknownRecord) => void;

/** Reports a printed total that isn't what was paid. The log gets amounts and flags only: no customer, no links. */
export function checkReceiptTotal(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  amounts: ReceiptAmounts,
  logError: ReceiptErrorLog,
): void {
  const { calculatedTotal, subtotal, tax, exciseTax, processingFee, discount, cashRounding } = amounts;
  const paymentAmount = paidAmount(order) || (order.totalAmount ?? 0);
  // A refund comes after the payment, or before another one that makes up for it.
  const nearest = clamp(calculatedTotal, round2(paymentAmount - refundedAmount(order)), paymentAmount);
  if (!order.paid || paymentAmount <= 0 || isWithin(0.01, calculatedTotal, nearest)) return;

  logError('[Receipt invariant violation] Calculated total does not match the recorded payment amount.', {
    calculatedTotal,
    paymentAmount,
    difference: round2(calculatedTotal - paymentAmount),
    breakdown: { subtotal, tax, exciseTax, tips: order.tips ?? 0, processingFee, discount, cashRounding },
    orderPayload: {
      id: order.id,
      totalAmount: order.totalAmount,
      tax: order.tax,
      exciseTax: order.exciseTax,
      taxExempt: order.taxExempt,
    },
    receiptContext: {
      taxIncluded: context.taxIncluded,
      taxRatePercent: context.taxRatePercent,
      exciseTaxRatePercent: context.exciseTaxRatePercent,
      preserveStoredTaxOnUnpaidReceipt: context.preserveStoredTaxOnUnpaidReceipt,
      isCardPriceEnabled: context.cardPriceConfig?.isCardPriceEnabled,
    },
  });
}
