import { numberOr, recordsIn, statedNumber } from '@brivel/core/values';
import type { SplitCheck } from './check-payload';
import { cartLineToOrderDetailLine, linesOfOrder, resolveOrderDetailId, type SplitOrder } from './split-lines';

/** The order limited to one check, for the receipt printer. */
export function buildOrderReceiptForSubOrder(order: SplitOrder, check: SplitCheck): SplitOrder {
  const checkId = check.splitCheckId ?? check.id;
  const payment = recordsIn(order.orderPaymentModelList).find(
    (row) => checkId !== null && statedNumber(row.splitCheckId) === checkId,
  );
  const paidTip = numberOr(payment?.tipAmount, 0) - numberOr(payment?.refundedTipAmount, 0);
  const orderLines = linesOfOrder(order);
  const orderLineOf = (id: number | undefined) => orderLines.find((line) => id && resolveOrderDetailId(line) === id);

  return {
    ...order,
    paid: check.paid,
    orderDetailsModelList: check.itemList.map((line) => ({
      ...orderLineOf(line.originalOrderDetailId),
      ...cartLineToOrderDetailLine(line),
    })),
    orderPaymentModelList: payment ? [payment] : [],
    tax: check.taxAmount,
    exciseTax: check.exciseTaxAmount,
    discount: check.discountAmount,
    processingFee: check.processingFee ?? 0,
    totalAmount: check.totalAmount,
    tips: Math.max(check.tipAmount, paidTip, 0),
  };
}
