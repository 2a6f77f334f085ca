import { randomUUID } from 'node:crypto';
import { textOf } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { askDemo, type StaffRequest, type StaffRoute } from '../demo-bridge';

/** The order's id. The demo refuses one that it doesn't know. */
function orderIdOf(request: StaffRequest): number {
  askDemo(request);
  return Number(/\d+/.exec(request.path)?.[0]);
}

function reserve(request: StaffRequest) {
  const orderId = orderIdOf(request);
  const claims = request.business.kitchenClaims;
  const earlier = claims.get(orderId);
  if (earlier) return { firstAutoPrint: false, claimToken: null, status: earlier.status };
  const claim = { claimToken: randomUUID(), status: 'RESERVED', failureMessage: null };
  claims.set(orderId, claim);
  return { firstAutoPrint: true, claimToken: claim.claimToken, status: claim.status };
}

function complete(request: StaffRequest) {
  const { claimToken, status, failureMessage } = request.body;
  const claim = request.business.kitchenClaims.get(orderIdOf(request));
  if (!claim || claim.claimToken !== claimToken) throw new Error('This is not the claim of this order.');
  if (status !== 'SUCCEEDED' && status !== 'FAILED') throw new Error('A print has either succeeded or failed.');
  claim.status = status;
  claim.failureMessage = textOf(failureMessage) || null;
  return { status };
}

/** Nothing here prints it: that is the work of the store's hosted register. */
function requestPrint({ business, state }: StaffRequest, id: string) {
  const orderId = Number(id);
  if (!state.orders.some((order) => order.id === orderId)) throw new Error(`None of the orders has the id ${id}.`);
  business.kitchenRequests.push(orderId);
  return { message: `Order #${orderId} is queued for the store kitchen.` };
}

/** The demo lets everyone print. The service hands an order's automatic ticket to the first who asks, once. */
export const kitchenRoutes: readonly StaffRoute[] = [
  route('POST', 'order/{n}/kitchen-auto-print/reserve', reserve),
  route('POST', 'order/{n}/kitchen-auto-print/complete', complete),
  route('POST', 'order/{n}/kitchen-print-request', requestPrint),
];
