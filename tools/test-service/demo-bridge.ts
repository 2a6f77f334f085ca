import { randomBytes } from 'node:crypto';
import { asList, asRecord, isRecord, positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { LOCAL_DEMO_BACKENDS, type Route, type RouteRequest, setLocalDemoEmployees } from '@brivel/demo';
import type { Business, StaffMember } from './business';

/** A request of a signed-in user. */
export interface StaffRequest extends RouteRequest {
  readonly business: Business;
  readonly user: StaffMember;
  /** The store that `state` belongs to. */
  readonly storeId: number;
}

export type StaffRoute = Route<StaffRequest>;

type Asked = Pick<RouteRequest, 'path' | 'query' | 'body'>;

const STORE_IN_PATH = /\bstores\/(\d+)\//;

function storeOfNamedOrder(business: Business, { path, body }: Asked): number | undefined {
  const inPath = path.includes('order') ? [...path.split('/'), body.id] : [];
  const ids = [...inPath, body.orderId].map(Number);
  return business.stores.find((store) => business.demo(store.id).orders.some(({ id }) => ids.includes(id)))?.id;
}

/** The store that a request names, else that of the order that it names, else the one that was named last. */
export function storeAskedFor(business: Business, request: Asked): number {
  const { query, body, path } = request;
  const named = [query.get('storeId'), body.storeId, STORE_IN_PATH.exec(path)?.[1], ...asList(body.storeIds)].flatMap(
    (id) => positiveIdOf(id) ?? [],
  );
  const unknown = named.find((storeId) => !business.stores.some(({ id }) => id === storeId));
  if (unknown) throw new Error(`None of the stores has the id ${unknown}.`);
  business.storeInUse = named[0] ?? business.storeInUse;
  return named[0] ?? storeOfNamedOrder(business, request) ?? business.storeInUse;
}

const KEPT_BY_SERVICE =
  /^(store(\/\d+)?|(station|cash-drawer|staff-permissions)(\/.*)?|user\/(profile|cashier|employee))\/?$/;
const ONE_USER = /^user\/(?:(\d+)|update)$/;

/** Stores, stations, drawers and staff. The demo would answer with its own, and call a write done that nobody keeps. */
export function isKeptByService({ business, path, body }: StaffRequest): boolean {
  const user = ONE_USER.exec(path);
  return user ? business.staff.some(({ id }) => id === Number(user[1] ?? body.id)) : KEPT_BY_SERVICE.test(path);
}

function renumberStore(value: unknown, from: number, to: number): unknown {
  // In a list the two change places, so that it names no store twice.
  const swapped = (id: unknown) => (id === from ? to : id === to ? from : id);
  return JSON.parse(JSON.stringify(value), (key, member: unknown) => {
    if (key === 'storeIds' && Array.isArray(member)) return member.map(swapped);
    return key === 'storeId' && member === from ? to : member;
  });
}

/** What a receipt prints for the order. The demo has none. */
function giveOrderReferences({ orders }: StaffRequest['state']): void {
  for (const order of orders) order.orderNumber ??= `KQ-${randomBytes(8).toString('hex').toUpperCase()}`;
}

const READER_PAYMENT = /\/card-reader\/\d+\/([^/]+)$/;

/**
 * The demo books every payment to its one cashier. Here a new one goes to whoever rang its order up, and names the
 * PaymentIntent that it was made with.
 */
function creditNewPayments({ state: { orders }, path, sent }: StaffRequest, firstNewId: number): void {
  const stripePaymentIntentId = READER_PAYMENT.exec(path)?.[1] ?? asRecord(sent).stripePaymentIntentId;
  for (const { cashierId, cashierName, orderPayments } of orders) {
    for (const payment of orderPayments) {
      if (payment.id >= firstNewId) Object.assign(payment, { cashierId, cashierName, stripePaymentIntentId });
    }
  }
}

/** The demo's answer. It knows only store 1, so every store goes by that number there and by its own here. */
export function askDemo(request: StaffRequest): unknown {
  const { business, path, query, method, sent, state, storeId } = request;
  const demoQuery = new URLSearchParams(query);
  if (Number(query.get('storeId')) === storeId) demoQuery.set('storeId', '1');
  const address = `${path.replace(`stores/${storeId}/`, 'stores/1/')}?${demoQuery.toString()}`;
  const body = renumberStore(sent, storeId, 1);

  setLocalDemoEmployees(
    state,
    business.staff.map(({ id, role, firstName, lastName, emailId }) => ({
      id,
      role,
      firstName,
      lastName,
      email: emailId,
    })),
  );

  giveOrderReferences(state);

  const firstNewId = state.nextId;
  for (const backend of LOCAL_DEMO_BACKENDS) {
    const answer = backend(address, method, body, state);
    if (answer === undefined) continue;
    creditNewPayments(request, firstNewId);
    return renumberStore(answer, 1, storeId);
  }
  return undefined;
}

export function demoAnswerWith(request: StaffRequest, changes: UnknownRecord): UnknownRecord {
  const answer = askDemo(request);
  if (!isRecord(answer)) throw new Error(`The demo has no record for ${request.path}.`);
  return { ...answer, ...changes };
}
