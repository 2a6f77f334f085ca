/*
 * Test routes that read, preview, amend and finally charge orders placed online. Previewing and
 * amending share one calculation: the changes are merged into the saved lines, the subtotal, tax
 * and total are worked out anew, and amending then sends the result to the demo as a save. An
 * order's revision is the length of its list of amendments. A preview, an amendment and the final
 * charge must name the current one, so a caller that read the order before the latest amendment is
 * refused.
 */
import { asList, asRecord, isRecord, numberOr, recordsIn, type UnknownRecord } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { plainCents, roundPlainCurrency, savedOrderMerchandiseSubtotal } from '@brivel/sale-rules';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { orderOf } from './order-edit-routes';

// A test makes an order an online one by giving it `online`, such as { status: 'AUTHORIZED' }. With `declines: true` in
// it the final charge fails.

type Order = ReturnType<typeof orderOf>;

const EXTRA_LIMIT_CENTS = 1000;

/**
 * Fields of `online` override the two `false` defaults above the spread, while those below it win
 * over anything that `online` holds under the same name. An order without `online` can still be
 * read, with the status LEGACY.
 */
function stateOf(order: Order) {
  const online = isRecord(order.online) ? order.online : { status: 'LEGACY' };
  return {
    allowSubstitutions: false,
    allowNoteExtras: false,
    ...online,
    status: online.status,
    revision: asList(order.amendments).length,
    currentTotalCents: plainCents(order.totalAmount),
    extraLimitCents: EXTRA_LIMIT_CENTS,
  };
}

function openOrder(request: StaffRequest, orderId: string): Order {
  const order = orderOf(request, orderId);
  if (!isRecord(order.online)) throw new Error('This order was not placed online.');
  if (request.body.expectedRevision !== stateOf(order).revision) {
    throw new Error('The order has changed. Reload it and try again.');
  }
  return order;
}

function amendedLines(order: Order, changes: readonly UnknownRecord[]): UnknownRecord[] {
  const kept = order.orderDetails.flatMap((line): UnknownRecord[] => {
    const change = changes.find(({ orderDetailId }) => orderDetailId === line.id);
    if (!change) return [line];
    // The id comes last so that a replaced line keeps its own, whatever id the new item carries.
    return change.action === 'REMOVE' ? [] : [{ ...asRecord(change.item), id: line.id }];
  });
  return [...kept, ...changes.filter(({ action }) => action === 'ADD').map(({ item }) => asRecord(item))];
}

/** The tax follows the subtotal in proportion. */
function preview(request: StaffRequest, orderId: string) {
  const order = openOrder(request, orderId);
  const lines = amendedLines(order, recordsIn(request.body.changes));
  const before = savedOrderMerchandiseSubtotal(order);
  const subtotal = savedOrderMerchandiseSubtotal({ items: lines });
  const tax = before > 0 ? roundPlainCurrency((order.tax * subtotal) / before) : 0;
  // With a subtotal of 100.00, a tax of 8.00 and a total of 108.00, halving the lines gives a tax
  // of 4.00 and 108 + 50 - 100 + 4 - 8 = 54.00. Starting from the old total keeps any other amount
  // that it includes.
  const totalAmount = roundPlainCurrency(order.totalAmount + subtotal - before + tax - order.tax);
  // The limit is measured from the total before the first amendment, so small steps add up. From
  // 50.00, a rise to 56.00 passes, but a later one to 61.00 is 1100 cents above the start and is
  // refused.
  const firstTotalCents = recordsIn(order.amendments)[0]?.previousTotalCents ?? plainCents(order.totalAmount);
  return {
    state: { ...stateOf(order), currentTotalCents: plainCents(totalAmount) },
    order: { id: order.id, orderDetailsModelList: lines, subtotal, tax, totalAmount },
    deltaCents: plainCents(totalAmount) - plainCents(order.totalAmount),
    withinAllowance: plainCents(totalAmount) - numberOr(firstTotalCents, 0) <= EXTRA_LIMIT_CENTS,
  };
}

function amend(request: StaffRequest, orderId: string) {
  // The preview checks the revision and saves nothing, so a refusal here or on the next line
  // leaves the order as it was.
  const { order: changed, withinAllowance } = preview(request, orderId);
  if (!withinAllowance) throw new Error('The change exceeds the order adjustment limit.');
  const order = orderOf(request, orderId);
  const amendment = {
    revision: stateOf(order).revision + 1,
    reason: request.body.reason,
    previousTotalCents: plainCents(order.totalAmount),
    totalCents: plainCents(changed.totalAmount),
  };
  const amendments = [...asList(order.amendments), amendment];
  const sent = { ...order, ...changed, orderDetails: changed.orderDetailsModelList, amendments };
  askDemo({ ...request, method: 'POST', path: 'order', sent });
  return amendment;
}

function finalize(request: StaffRequest, orderId: string) {
  const order = openOrder(request, orderId);
  const online = asRecord(order.online);
  // This has to run before `paid` is read below. With `declines` the payment is left out, and an
  // order that is still unpaid ends as PAYMENT_FAILED.
  if (!online.declines) askDemo({ ...request, path: `order/payment/paid/manual-card/${orderId}`, sent: {} });
  online.status = order.paid ? 'PAID' : 'PAYMENT_FAILED';
  return { ...stateOf(order), handoffReady: order.paid };
}

/** The payment workflow of orders that customers placed online. */
export const onlineOrderRoutes: readonly StaffRoute[] = [
  route('GET', 'order/{n}/online-state', (request, id) => stateOf(orderOf(request, id))),
  route('GET', 'order/{n}/amendments', (request, id) => asList(orderOf(request, id).amendments)),
  route('POST', 'order/{n}/amendments/preview', preview),
  route('POST', 'order/{n}/amendments', amend),
  route('POST', 'order/{n}/finalize', finalize),
];
