import { asList, asRecord, isRecord, numberOr, trimmedText } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { roundPlainCurrency, sumOf } from '@brivel/sale-rules';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { orderOf } from './order-edit-routes';

// The service's sales are tracked in the store alone. A test says that the state holds one by giving the order a
// `stateRecord`, such as { retailDispenseTicketId: 501 }, which is laid over the order's compliance status.

const ORDER = 'cannabis-compliance/orders/{n}';

function ticketedOrder(request: StaffRequest, orderId: string) {
  const order = orderOf(request, orderId);
  if (!isRecord(order.stateRecord)) throw new Error('The state holds no ticket for this order.');
  return { order, record: order.stateRecord };
}

export function stateRecordOf(request: StaffRequest, orderId: string) {
  const { id, stateRecord, totalAmount } = orderOf(request, orderId);
  if (!isRecord(stateRecord)) return null;
  return { orderId: id, status: 'COMPLETE', captureMode: 'RLD', grandTotalAmount: totalAmount, ...stateRecord };
}

function voidTicket(request: StaffRequest, orderId: string) {
  const { record } = ticketedOrder(request, orderId);
  const voidReason = trimmedText(request.body.voidReason);
  if (voidReason.length < 50) throw new Error('A void needs a reason of at least 50 characters.');
  Object.assign(record, { status: 'VOIDED', voidReason });
  return stateRecordOf(request, orderId);
}

/** The taxes follow the total in proportion. */
function previewCorrection(request: StaffRequest, orderId: string) {
  const { order } = ticketedOrder(request, orderId);
  const { reason, actualCashCollected } = request.body;
  const totalIncludingTax = numberOr(request.body.totalIncludingTax, 0);
  const scaled = (amount: number) => roundPlainCurrency((amount * totalIncludingTax) / order.totalAmount);
  const [tax, exciseTax] = [scaled(order.tax), scaled(order.exciseTax)];
  return {
    originalTotal: order.totalAmount,
    subtotal: roundPlainCurrency(totalIncludingTax - tax - exciseTax),
    tax,
    exciseTax,
    totalIncludingTax,
    recordedPayments: roundPlainCurrency(sumOf(order.orderPayments, ({ amount }) => amount)),
    actualCashCollected,
    reason,
    previewToken: `${order.totalAmount}>${totalIncludingTax}`,
  };
}

function correct(request: StaffRequest, orderId: string) {
  const { previewToken, ...figures } = previewCorrection(request, orderId);
  if (request.body.previewToken !== previewToken) throw new Error('The order has changed. Preview it again.');
  const { order, record } = ticketedOrder(request, orderId);
  const { subtotal, tax, exciseTax, totalIncludingTax: totalAmount, actualCashCollected } = figures;
  const [payment] = order.orderPayments;
  if (payment) payment.amount = numberOr(actualCashCollected ?? payment.amount, 0);
  record.retailDispenseTicketId = numberOr(record.retailDispenseTicketId, 0) + 1;
  Object.assign(order, { subtotal, tax, exciseTax, totalAmount, correction: { ...figures, status: 'COMPLETE' } });
  return order.correction;
}

/** What can be done to a sale that the state holds. The state accepts everything at once, so nothing stays pending. */
export const stateTicketRoutes: readonly StaffRoute[] = [
  route('GET', `${ORDER}/actions`, (request, id) => asList(asRecord(stateRecordOf(request, id)).attempts)),
  route('POST', `${ORDER}/void`, voidTicket),
  route('GET', `${ORDER}/price-correction`, (request, id) => orderOf(request, id).correction ?? null),
  route('POST', `${ORDER}/price-correction/preview`, previewCorrection),
  route('POST', `${ORDER}/price-correction`, correct),
];
