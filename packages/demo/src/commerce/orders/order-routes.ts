/*
 * Answers the demo's order requests by matching method and path to small handlers that read or
 * change the orders held in the demo state. Handlers made with orderRoute receive the order
 * already looked up, while the others search the list or pass the request to the code for saving,
 * paying or editing lines. Single-field changes are written into the stored order object itself,
 * so a later read sees them at once. A new tip or discount is worked into the stored total by
 * taking the old amount out before the new one goes in.
 */
import { asRecord, numberOr, textOf, type UnknownRecord } from '@brivel/core/values';
import { emptyList, route, type Route, type RouteRequest } from '../../routes';
import { orderTypeModelOf } from '../../workspace/order-types';
import { demoMoney, type DemoOrder, findGuest, type LocalDemoState } from '../state';
import { commitKitchenSend, previewKitchenSend } from './kitchen-sends';
import { editOrderLines } from './line-edits';
import { assertFullPayment, demoCardReference, markPaid, recordPayment } from './order-payments';
import { COMPLETED_STATUS, createOrder, PENDING_STATUS, requireOrder } from './save-order';

/** A route whose first placeholder is an order's id. */
function orderRoute(
  methods: string,
  pattern: string,
  answer: (order: DemoOrder, request: RouteRequest, ...parts: string[]) => unknown,
): Route {
  // The lookup runs before the handler, so an unknown id throws and no handler has to deal with a
  // missing order. Deleted orders are found too, which is what lets the restore route work.
  return route(methods, pattern, (request, id, ...parts) => answer(requireOrder(request.state, id), request, ...parts));
}

/**
 * Changes the stored object in place and returns that same object. A copy would leave the list in
 * the state with the old values.
 */
const change = (order: DemoOrder, fields: UnknownRecord): DemoOrder => Object.assign(order, fields);

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    // Table names are sent unescaped, so a lone "%" is part of the name.
    return segment;
  }
}

/**
 * "7" becomes the number 7 and "Patio%201" the text "Patio 1". Zero is falsy, so "0" falls through
 * and stays the text "0".
 */
const numberOrText = (segment: string): number | string => numberOr(segment, 0) || decoded(segment);

function ordersInRange({ state, query }: RouteRequest): DemoOrder[] {
  const from = numberOr(query.get('from'), 0);
  // A missing or zero end means no upper limit. Both ends are inclusive, so a range whose from and
  // to equal an order's date still contains it.
  const to = numberOr(query.get('to'), 0) || Infinity;
  return state.orders.filter((order) => !order.deleted && order.orderDate >= from && order.orderDate <= to);
}

function ordersOfGuest(state: LocalDemoState, idOrNumber: string): DemoOrder[] {
  // Path segments are text, so the customer id is compared as text. Deleted orders stay in this
  // result, and historyOfGuest has to filter them out itself.
  return state.orders.filter((order) => textOf(order.customerId) === idOrNumber || order.mobileNumber === idOrNumber);
}

/** A guest's own history, the newest first. */
function historyOfGuest({ state }: RouteRequest, guestId: string) {
  return ordersOfGuest(state, guestId)
    .filter((order) => !order.deleted)
    .map(({ id, totalAmount, orderDate, orderStatusModel }) => ({
      orderId: id,
      totalAmount,
      orderDate,
      orderStatus: asRecord(orderStatusModel).name,
    }))
    .sort((one, other) => other.orderDate - one.orderDate);
}

/** What is still to be paid grows with the tip. What has been paid stays. */
function changeTip(order: DemoOrder, _request: RouteRequest, amount: string): DemoOrder {
  const tips = demoMoney(amount);
  const { paid, totalAmount } = order;
  // The old tip is taken out before the new one is added: 17.75 with a tip of 2.16 and a new tip
  // of 3.46 gives 19.05. The sum is worked out before change() overwrites order.tips.
  return change(order, { tips, totalAmount: paid ? totalAmount : demoMoney(totalAmount - order.tips + tips) });
}

function payInCash(order: DemoOrder, { state, body }: RouteRequest): DemoOrder {
  // A repeated request for a paid order skips both steps, so it adds no second payment. The check
  // comes before the recording, so a refusal leaves nothing behind.
  if (!order.paid) {
    assertFullPayment(order, body, true);
    recordPayment(state, order, body);
  }
  return markPaid(order);
}

function pay({ state, body }: RouteRequest, kind: string, method: string, orderId: string): unknown {
  const order = requireOrder(state, orderId);
  const cash = method === 'cash';
  if (!order.paid) {
    // Only "paid" must cover the balance. A "partial-pay" may bring any part of it.
    if (kind === 'paid') assertFullPayment(order, body, cash);
    // The method in the path decides the type, whatever the body says: everything but cash is
    // recorded as a card.
    recordPayment(state, order, { ...body, paymentType: cash ? 'cash' : 'card' });
  }
  // A partial payment never closes the order, even when it brings the balance to zero. That takes
  // a "paid" request or the PATCH that marks it paid.
  if (kind === 'paid') markPaid(order);
  if (method !== 'card-reader') return order;
  return {
    orderId: order.id,
    paid: order.paid,
    order,
    remainingBalance: order.pendingAmount,
    paymentIntentId: demoCardReference(order.id),
    stripeCapturedAmount: order.totalAmount,
    recordedAmount: order.totalAmount,
  };
}

function assignGuest(order: DemoOrder, { state }: RouteRequest, guestId: string): DemoOrder {
  const guest = findGuest(state, guestId);
  // Checked before any field is written, so an unknown guest leaves the order as it was.
  if (!guest) throw new Error('Demo guest was not found.');
  return change(order, {
    customerId: guest.id,
    customer: guest,
    customerName: `${textOf(guest.firstName)} ${textOf(guest.lastName)}`.trim(),
    mobileNumber: guest.mobileNumber,
    emailId: guest.emailId,
  });
}

/** The tax stays as it was. */
function replaceDiscount(order: DemoOrder, discount: number): DemoOrder {
  // The old discount is added back first, so discounts replace each other and never stack. With a
  // total of 17.75 and a discount of 1.60, a new discount of 16 gives 3.35, and 0 gives 19.35.
  return change(order, { discount, totalAmount: demoMoney(order.totalAmount + order.discount - discount) });
}

/**
 * Bracketed choices reach the handler as arguments in path order, just as placeholders do, so
 * "order/(admin|track)/{n}" passes the view before the id. Such a route can't use orderRoute,
 * which takes the first argument as the id. A coupon is capped at the subtotal before
 * replaceDiscount sees it.
 */
export const orderRoutes: readonly Route[] = [
  route('GET', 'orderStatus/getAll', () => [PENDING_STATUS, COMPLETED_STATUS]),
  route('POST', 'order(/kiosk/save|/cashier/checkout)?', ({ state, body }) => createOrder(state, body)),
  route('PUT', 'order/update/status', ({ state, body }) => createOrder(state, body)),

  route('GET', 'order(/cashier)?/order-range(/summary)?', ordersInRange),
  route('GET', 'order/getAll', ordersInRange),
  route('GET', '*order-range/deleted*', ({ state }) => state.orders.filter((order) => order.deleted)),
  route('GET', 'order/(admin|track)/{n}', ({ state }, _view, id) => requireOrder(state, id)),
  route('GET', 'order/paid/(true|false)(/summary)?', ({ state }, paid) =>
    state.orders.filter((order) => !order.deleted && order.paid === (paid === 'true')),
  ),
  route('GET', 'order/(getByCustomerId|mobileNumber)/{text}(/summary)?', ({ state }, _field, value) =>
    ordersOfGuest(state, decoded(value)),
  ),
  route('GET', 'order/customer/{n}', historyOfGuest),

  // Asked whenever an order is opened. Unanswered, the client would try again for three seconds.
  orderRoute('GET', 'order/{n}/online-state', () => ({ status: 'LEGACY' })),
  orderRoute('GET', 'order/payment/{n}', (order) => order.orderPayments),
  orderRoute('POST', 'order/paid/cash/{n}', payInCash),
  route(
    'POST',
    'order/payment/(partial-pay|paid)/(cash|manual-card|card-reader|square-terminal|nmi-terminal)/{n}(/{text})?',
    pay,
  ),
  orderRoute('PATCH', 'order/paid/{n}', markPaid),

  orderRoute('PATCH', 'order/{n}/tip/{amount}', changeTip),
  orderRoute('PATCH', 'order/{n}/tableNumber/{text}', (order, _, table) =>
    change(order, { tableNumber: numberOrText(table) }),
  ),
  orderRoute('PATCH', 'order/{n}/orderType/{text}', (order, { state }, type) => {
    // The id and its model are set together, because readers of the order use either one.
    const orderTypeId = numberOrText(type);
    return change(order, { orderTypeId, orderTypeModel: orderTypeModelOf(state, orderTypeId) });
  }),
  orderRoute('PATCH', 'order/{n}/customer/{text}', assignGuest),
  orderRoute('PATCH', 'order/{n}/checkout-data', (order, { sent }) => change(order, { orderCheckoutDataList: sent })),
  orderRoute('PATCH', 'order/{n}/coupon/{n}/{amount}', (order, _, _couponId, amount) =>
    replaceDiscount(order, Math.min(order.subtotal, demoMoney(amount))),
  ),
  orderRoute('PATCH', 'order/{n}/remove-coupon', (order) => replaceDiscount(order, 0)),
  route('PUT DELETE', 'order-details/{n}/(add|update|reorder|{n})', editOrderLines),

  orderRoute('DELETE', 'order/{n}', (order) => {
    // Deleting only sets a flag. The order keeps its place in the list, from which the deleted
    // view reads it and restore brings it back.
    order.deleted = true;
    return null;
  }),
  orderRoute('PATCH', 'order/{n}/paid-cash-delete', (order) => change(order, { deleted: true })),
  orderRoute('PATCH', 'order/{n}/restore', (order) => change(order, { deleted: false })),
  orderRoute('PATCH', 'order/{n}/hide-from-deleted-reports', (order) =>
    change(order, { excludeFromDashboardReports: true }),
  ),

  orderRoute('ANY', 'order/{n}/kitchen-send-preview', (order, { state }) => previewKitchenSend(state, order)),
  orderRoute('POST', 'order/{n}/kitchen-send-commit', (order, { state, body }) =>
    commitKitchenSend(state, order, body),
  ),
  orderRoute('ANY', 'order/{n}/kitchen-auto-print/reserve', (order) => ({
    firstAutoPrint: true,
    claimToken: `local-demo-kitchen-${order.id}`,
    status: 'RESERVED',
  })),
  orderRoute('ANY', 'order/{n}/kitchen-auto-print/complete', () => ({ status: 'COMPLETE' })),
  route('GET', 'kds/orders/sync', () => ({ found: false })),

  route('GET', '*order/(internal-notes|sales-audit)*', emptyList),
  route('GET', '*order/{n}/(internal-note|sales-audit|tip-owner-audit|tip-owner/audit)*', emptyList),
  route('GET', 'checkout-form/orderTypeId/{n}', emptyList),
];
