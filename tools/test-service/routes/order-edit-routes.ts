/*
 * Edits to saved orders that are made directly on the stored objects: refunds, the owner of a tip
 * and the order type. `orderOf` finds the order in the request's state, for these routes and for
 * other route modules. It returns the stored object itself, so assigning to that object is the
 * save, and checks have to come before the assignment.
 */
import { asList, numberOr, recordsIn } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { plainCents, roundPlainCurrency } from '@brivel/sale-rules';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';

export function orderOf({ state }: StaffRequest, orderId: string) {
  const order = state.orders.find(({ id }) => id === Number(orderId));
  if (!order) throw new Error('The order was not found.');
  return order;
}

function refund({ business, body }: StaffRequest) {
  const orders = business.stores.flatMap((store) => business.demo(store.id).orders);
  const payment = orders.flatMap((order) => order.orderPayments).find(({ id }) => id === body.orderPaymentId);
  if (!payment) throw new Error('The payment was not found.');
  const amount = numberOr(body.amount, 0);
  // Refunds add up on the payment, and both sums are checked before either is stored. On a payment
  // of 20.00 with 15.00 already refunded, asking for 6.00 gives 21.00 and is refused.
  const refundAmount = roundPlainCurrency(payment.refundAmount + amount);
  const refundedTipAmount = roundPlainCurrency(
    numberOr(payment.refundedTipAmount, 0) + numberOr(body.tipRefundAmount, 0),
  );
  // The tip's share doesn't count here, so a refund of the tip alone is refused too.
  if (plainCents(amount) <= 0) throw new Error('A refund needs an amount.');
  if (refundAmount > payment.amount || refundedTipAmount > numberOr(payment.tipAmount, 0)) {
    throw new Error('The refund is more than what is left of the payment.');
  }
  return Object.assign(payment, { refundAmount, refundedTipAmount });
}

function reassignTip(request: StaffRequest, orderId: string) {
  const { business, body } = request;
  const order = orderOf(request, orderId);
  const owner = business.staff.find(({ id }) => id === body.newCashierId);
  if (!owner) throw new Error('Nobody on the staff has that id.');
  // The first payment with a tip is the one to change, otherwise the first payment, and the order
  // itself when it has no payments.
  const payment = order.orderPayments.find(({ tipAmount }) => numberOr(tipAmount, 0) > 0) ?? order.orderPayments[0];
  const tipped = payment ?? order;
  const earlier = asList(order.tipOwnerAudit);
  // This must be built before the assignment below, which overwrites the former cashier that it
  // records.
  const change = {
    id: earlier.length + 1,
    createdDate: Date.now(),
    fromCashierId: tipped.cashierId,
    fromCashierName: tipped.cashierName,
    toCashierId: owner.id,
    toCashierName: `${owner.firstName} ${owner.lastName}`,
    reason: body.reason,
  };
  order.tipOwnerAudit = [change, ...earlier];
  Object.assign(tipped, { cashierId: change.toCashierId, cashierName: change.toCashierName });
  return change;
}

/** The demo changes only the id, and the order would go on showing its former type. */
function changeOrderType(request: StaffRequest, orderId: string, orderTypeId: string) {
  // The request being served is a PATCH, so the method and path are replaced to read the list of
  // types.
  const types = recordsIn(askDemo({ ...request, method: 'GET', path: 'store/1/orderTypes' }));
  const type = types.find(({ id }) => id === Number(orderTypeId));
  if (!type) throw new Error('The order type was not found.');
  return Object.assign(orderOf(request, orderId), { orderTypeId: type.id, orderTypeModel: type, orderType: type.type });
}

/** Changes to a saved order that the demo doesn't make. */
export const orderEditRoutes: readonly StaffRoute[] = [
  route('POST', 'order/payment/refund', refund),
  route('PUT', 'order/{n}/tip-owner', reassignTip),
  route('GET', 'order/{n}/tip-owner/audit', (request, id) => asList(orderOf(request, id).tipOwnerAudit)),
  route('PATCH', 'order/{n}/orderType/{n}', changeOrderType),
];
