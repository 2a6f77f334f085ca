import { route } from '@brivel/demo';
import { DEBIT_READER_PAYMENT_TYPE } from '@brivel/sale-rules';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { orderOf } from './order-edit-routes';
import { keptOf, paymentsOf } from '../takings';

/** The demo would book the Debit Reader as a card, and its change as takings. */
function payAtTill(request: StaffRequest, orderId: string) {
  const order = orderOf(request, orderId);
  if (order.paid) return undefined;
  askDemo({ ...request, sent: { ...request.body, paymentType: 'cash' } });
  const payment = order.orderPayments.at(-1);
  if (payment && request.body.paymentType === DEBIT_READER_PAYMENT_TYPE) {
    Object.assign(payment, { paymentType: DEBIT_READER_PAYMENT_TYPE });
    order.paymentType = DEBIT_READER_PAYMENT_TYPE;
  }
  return order;
}

/** The cash of one person's orders since the store's till was last opened, less its refunds. The demo's is everyone's. */
function sessionCash({ business, state, storeId }: StaffRequest, _storeId: string, profileId: string) {
  const opening = business.tillEvents.find((event) => event.storeId === storeId && event.eventType === 'OPEN');
  const orders = state.orders.filter(({ cashierId, deleted }) => cashierId === Number(profileId) && !deleted);
  return keptOf(paymentsOf(orders, 'cash').filter(({ createdDate }) => createdDate >= Number(opening?.createdAt ?? 0)));
}

export const cashRoutes: readonly StaffRoute[] = [
  route('POST', 'order/paid/cash/{n}', payAtTill),
  route('GET', 'reports/cash/{n}/{n}', sessionCash),
];
