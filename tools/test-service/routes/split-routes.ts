import { asList, asRecord, recordsIn, statedNumber, type UnknownRecord } from '@brivel/core/values';
import { type DemoOrder, recordPayment, route } from '@brivel/demo';
import { plainCentsOf, sumOf } from '@brivel/sale-rules';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { orderOf } from './order-edit-routes';

const checksOf = (order: DemoOrder) => recordsIn(order.splitChecks);

const owedCents = (total: unknown, payments: DemoOrder['orderPayments']) =>
  Math.max(
    0,
    plainCentsOf(total) -
      sumOf(payments, ({ amount, refundAmount }) => plainCentsOf(amount) - plainCentsOf(refundAmount)),
  );

function withBalance(order: DemoOrder, check: UnknownRecord) {
  const payments = order.orderPayments.filter(({ splitCheckId }) => splitCheckId === check.id);
  const remainingAmount = owedCents(check.totalAmount, payments) / 100;
  return {
    ...check,
    payments,
    remainingAmount,
    status: payments.length > 0 && remainingAmount === 0 ? 'PAID' : 'OPEN',
  };
}

const isPaid = (order: DemoOrder, check: UnknownRecord) => withBalance(order, check).status === 'PAID';

function openOrder(request: StaffRequest, orderId: string): DemoOrder {
  const order = orderOf(request, orderId);
  if (order.paid) throw new Error('The order is already paid.');
  return order;
}

function summary(request: StaffRequest, orderId: string) {
  const order = orderOf(request, orderId);
  return {
    remainingAmount: order.paid ? 0 : owedCents(order.totalAmount, order.orderPayments) / 100,
    splitChecks: checksOf(order).map((check) => withBalance(order, check)),
  };
}

function assertWithinOrder(order: DemoOrder, checks: readonly UnknownRecord[]): void {
  const items = checks.flatMap((check) => recordsIn(check.items));
  for (const { orderDetailId } of items) {
    const ordered = order.orderDetails.find(({ id }) => id === orderDetailId)?.quantity ?? 0;
    const placed = sumOf(items, (item) => (item.orderDetailId === orderDetailId ? plainCentsOf(item.quantity) : 0));
    if (placed > plainCentsOf(ordered)) throw new Error('The checks hold more than was ordered.');
  }
}

/** The unpaid checks get new ids at every save, so a client that goes by an older one is found out. */
function replaceItemChecks(request: StaffRequest, orderId: string) {
  const order = openOrder(request, orderId);
  const kept = checksOf(order).filter((check) => isPaid(order, check));
  const drafts = asList(request.sent).map((draft) => ({ ...asRecord(draft), id: request.state.nextId++ }));
  assertWithinOrder(order, [...kept, ...drafts]);
  order.splitChecks = [...kept, ...drafts];
  return drafts;
}

/** The demo takes any partial payment, also of an order that is paid. A checkout's payments are left to it. */
function payPart(request: StaffRequest, method: string, orderId: string) {
  const { body, state } = request;
  if (!String(body.idempotencyKey).startsWith('mobile-split-')) return undefined;
  const order = openOrder(request, orderId);
  const splitCheckId = statedNumber(body.splitCheckId);
  const check = checksOf(order).find(({ id }) => id === splitCheckId);
  if (splitCheckId !== null && !check) throw new Error('The split check was not found.');
  if (check && isPaid(order, check)) throw new Error('The split check is already paid.');
  if (plainCentsOf(body.amount) > owedCents(order.totalAmount, order.orderPayments) + 1) {
    throw new Error('The payment is more than the order still owes.');
  }
  const payment = recordPayment(state, order, { ...body, paymentType: method === 'cash' ? 'cash' : 'card' });
  const { taxAmount, exciseTaxAmount, discountAmount } = body;
  Object.assign(payment, { splitCheckId, taxAmount, exciseTaxAmount, discountAmount });
  return order;
}

export const splitRoutes: readonly StaffRoute[] = [
  route('GET', 'order/{n}/split-summary', summary),
  route('PUT', 'order/{n}/split-checks/item', replaceItemChecks),
  route('POST', 'order/payment/partial-pay/(cash|manual-card)/{n}', payPart),
];
