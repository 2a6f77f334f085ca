import { numberOr, recordsIn, statedNumber, type UnknownRecord } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { computeCartLineGrossSubtotal, computeCartLineSubtotal } from '../cart/line-pricing';
import { roundPlainCurrency } from '../money';
import { savedDiscountedPrice } from '../saved-order/saved-line';
import type { SplitCheck } from './check-payload';
import { cartLineToOrderDetailLine, linesOfOrder, resolveOrderDetailId, type SplitOrder } from './split-lines';

/** The order's line states the discount of all its units, and an even share of a deal. The check may differ in both. */
function ownPrice(line: CartLineItem, orderLine: UnknownRecord) {
  if (savedDiscountedPrice(orderLine) === undefined) return { allocatedUnitPrice: line.discountedUnitPrice };
  const discountAmount = roundPlainCurrency(computeCartLineGrossSubtotal(line) - computeCartLineSubtotal(line));
  return { discountAmount };
}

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
    orderDetailsModelList: check.itemList.map((line) => {
      const orderLine = orderLineOf(line.originalOrderDetailId) ?? {};
      return { ...orderLine, ...cartLineToOrderDetailLine(line), ...ownPrice(line, orderLine) };
    }),
    orderPaymentModelList: payment ? [payment] : [],
    tax: check.taxAmount,
    exciseTax: check.exciseTaxAmount,
    discount: check.discountAmount,
    processingFee: check.processingFee ?? 0,
    totalAmount: check.totalAmount,
    tips: Math.max(check.tipAmount, paidTip, 0),
  };
}
