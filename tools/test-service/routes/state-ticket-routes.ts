import { asList, asRecord, isRecord, numberOr, trimmedText } from '@brivel/core/values';
import { type DemoOrder, type LocalDemoState, route } from '@brivel/demo';
import { roundPlainCurrency, sumOf } from '@brivel/sale-rules';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { orderOf } from './order-edit-routes';

// An order that the state holds has a `stateRecord`, such as { retailDispenseTicketId: 501 }, which is laid over its
// compliance status. A test may give it one, or have the state give one to every sale (`givesTickets`).

const ORDER = 'cannabis-compliance/orders/{n}';

/** What the state counts: it has never heard of a lighter. */
export function regulatedUnits({ products }: LocalDemoState, { orderDetails }: DemoOrder): number {
  const regulated = new Set(products.filter((product) => product.productCannabisModel).map(({ id }) => id));
  return sumOf(orderDetails, ({ productId, quantity }) => (regulated.has(Number(productId)) ? quantity : 0));
}

/** One quote is one sale, however often it is sent. Another quote is another sale, also for the same order. */
export function reportToState(request: StaffRequest, order: DemoOrder, quoteId: unknown): void {
  const { givesTickets, tickets } = request.business.regulator.of(request.storeId);
  if (!givesTickets) return;
  const held = tickets.find(
    (ticket) => ticket.orderId === order.id && ticket.quoteId === quoteId && ticket.status === 'COMPLETE',
  );
  if (held) return;
  const ticket = { retailDispenseTicketId: request.state.nextId++, orderId: order.id, quoteId, status: 'COMPLETE' };
  order.stateRecord = { ...ticket, units: regulatedUnits(request.state, order) };
  tickets.push(asRecord(order.stateRecord));
}

function dispense(request: StaffRequest, orderId: string) {
  const record = asRecord(askDemo(request));
  reportToState(request, orderOf(request, orderId), record.purchaseLimitQuoteId);
  return stateRecordOf(request, orderId) ?? record;
}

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

/** A sale without a ticket is only in the store's own records. */
function voidTicket(request: StaffRequest, orderId: string) {
  if (!stateRecordOf(request, orderId)) return askDemo(request);
  const { record } = ticketedOrder(request, orderId);
  const voidReason = trimmedText(request.body.voidReason);
  if (voidReason.length < 50) throw new Error('A void needs a reason of at least 50 characters.');
  Object.assign(record, { status: 'VOIDED', voidReason });
  return stateRecordOf(request, orderId);
}

/** Asked for by a register whose payment was refused after the dispense. */
function compensate(request: StaffRequest, orderId: string) {
  const { order, record } = ticketedOrder(request, orderId);
  if (order.paid) throw new Error('The order is paid.');
  record.status = 'VOIDED';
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

/** A sale's way to the state, and what can be done to one that it holds. The state accepts everything at once, so nothing stays pending. */
export const stateTicketRoutes: readonly StaffRoute[] = [
  route('GET', `${ORDER}/actions`, (request, id) => asList(asRecord(stateRecordOf(request, id)).attempts)),
  route('POST', `${ORDER}/dispense`, dispense),
  route('POST', `${ORDER}/reconcile`, (request, id) => stateRecordOf(request, id)),
  route('POST', `${ORDER}/compensate-payment-failure`, compensate),
  route('POST', `${ORDER}/void`, voidTicket),
  route('GET', `${ORDER}/price-correction`, (request, id) => orderOf(request, id).correction ?? null),
  route('POST', `${ORDER}/price-correction/preview`, previewCorrection),
  route('POST', `${ORDER}/price-correction`, correct),
];
