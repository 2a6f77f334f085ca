import { asList, asRecord, numberOr, recordsIn } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { roundPlainCurrency, sumOf } from '@brivel/sale-rules';
import { askDemo, demoAnswerWith, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { orderOf } from './order-edit-routes';
import { reportToState, stateRecordOf } from './state-ticket-routes';

const SUMMED = ['subtotal', 'tax', 'exciseTax', 'tips', 'discount', 'totalAmount'] as const;

/** The first order takes the lines and the amounts of the others, which are then gone. */
function merge(request: StaffRequest) {
  const orders = asList(request.sent).map((id) => orderOf(request, String(id)));
  const [kept, ...others] = orders;
  if (!kept || others.length === 0) throw new Error('A merge needs two orders.');
  if (orders.some((order) => order.paid || order.deleted || order.orderPayments.length > 0)) {
    throw new Error('Only saved orders without payments can be merged.');
  }
  const sums = SUMMED.map((name) => [name, roundPlainCurrency(sumOf(orders, (order) => numberOr(order[name], 0)))]);
  const merged = { ...kept, ...Object.fromEntries(sums), orderDetails: orders.flatMap((order) => order.orderDetails) };
  for (const other of others) request.state.orders.splice(request.state.orders.indexOf(other), 1);
  return askDemo({ ...request, path: 'order/kiosk/save', sent: merged, body: merged });
}

function exclude(request: StaffRequest, orderId: string) {
  orderOf(request, orderId).dashboardReportExclusionReason = request.body.reason;
  return demoAnswerWith(request, {});
}

/** A saved order is judged as it now is. The demo would want the register's quote, which is old or was never made. */
function checkOutSavedOrder(request: StaffRequest, orderId: string) {
  const held = stateRecordOf(request, orderId);
  if (held?.status === 'COMPLETE') return held;
  const order = orderOf(request, orderId);
  const { customerId, customer, orderDetails } = order;
  // A keypad amount has no product, and counts towards no limit.
  const lines = orderDetails.filter(({ productId }) => productId);
  const isPatient = asRecord(asRecord(customer).userOtherInfoModel).customerType === 'Medical';
  const quote = asRecord(
    askDemo({
      ...request,
      path: `cannabis-compliance/stores/${request.storeId}/purchase-limit-quotes`,
      sent: { customerId, saleMode: isPatient ? 'MEDICAL' : 'ADULT_USE', lines },
    }),
  );
  const [violation] = recordsIn(quote.violations);
  if (violation) throw new Error(String(violation.message));
  const record = askDemo({ ...request, sent: { quoteId: quote.quoteId } });
  reportToState(request, order, quote.quoteId);
  return stateRecordOf(request, orderId) ?? record;
}

/** What the list of orders and an order's own screen ask beyond the demo. */
export const orderListRoutes: readonly StaffRoute[] = [
  route('POST', 'order/merge', merge),
  route('POST', 'cannabis-compliance/orders/{n}/checkout', checkOutSavedOrder),
  route('PATCH', 'order/{n}/hide-from-deleted-reports', exclude),
  route('POST', 'order/payment/paid/force/{n}', (request, id) => Object.assign(orderOf(request, id), { paid: true })),
  route('POST', 'order/(send-receipt|payment/payment-link)/{n}', (request, _, id) => ({ id: orderOf(request, id).id })),
  route('GET', 'order/payment/reconcile/card-reader/{n}/availability', () => ({ status: 'unavailable' })),
];
