import { numberOr, recordsIn, statedNumber } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { computeCartLineGrossSubtotal, computeCartLineSubtotal } from '../cart/line-pricing';
import { plainCents, roundPlainCurrency, sumOf } from '../money';
import type { SplitCheck } from './check-payload';
import { withOddCents } from './odd-cents';
import { cartLineToOrderDetailLine, linesOfOrder, resolveOrderDetailId, type SplitOrder } from './split-lines';

/** The order's line states the discount of all its units, and its share of a deal. The check may differ in both. */
function ownPrice(line: CartLineItem) {
  if (line.discountedUnitPrice == null) return { allocatedUnitPrice: null };
  const discountAmount = roundPlainCurrency(computeCartLineGrossSubtotal(line) - computeCartLineSubtotal(line));
  return { allocatedUnitPrice: null, priceAfterCoupon: line.discountedUnitPrice, discountAmount };
}

/** The order limited to one check, for the receipt printer. */
export function buildOrderReceiptForSubOrder(order: SplitOrder, check: SplitCheck): SplitOrder {
  const checkId = check.splitCheckId ?? check.id;
  const payment = recordsIn(order.orderPaymentModelList).find(
    (row) => checkId !== null && statedNumber(row.splitCheckId) === checkId,
  );
  const paidTip = numberOr(payment?.tipAmount, 0) - numberOr(payment?.refundedTipAmount, 0);
  const orderLines = linesOfOrder(order);
  // Read back from the service, a check has its own amounts, but the order's prices.
  const oddCents = plainCents(check.subtotal) - plainCents(sumOf(check.itemList, computeCartLineSubtotal));
  const orderLineOf = (id: number | undefined) => orderLines.find((line) => id && resolveOrderDetailId(line) === id);

  return {
    ...order,
    paid: check.paid,
    orderDetailsModelList: withOddCents(check.itemList, oddCents).lines.map((line) => {
      const orderLine = orderLineOf(line.originalOrderDetailId) ?? {};
      return { ...orderLine, ...cartLineToOrderDetailLine(line), ...ownPrice(line) };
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
