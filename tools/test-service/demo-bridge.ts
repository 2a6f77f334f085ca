import { isRecord, type UnknownRecord } from '@brivel/core/values';
import { LOCAL_DEMO_BACKENDS, type Route, type RouteRequest, setLocalDemoEmployees } from '@brivel/demo';
import type { Business, StaffMember } from './business';

/** A request of a signed-in user. */
export interface StaffRequest extends RouteRequest {
  readonly business: Business;
  readonly user: StaffMember;
}

export type StaffRoute = Route<StaffRequest>;

const STORE_IN_PATH = /\bstores\/(\d+)\//;

export function namedStoreId({ query, body, path }: RouteRequest): number {
  return Number(query.get('storeId') ?? body.storeId ?? STORE_IN_PATH.exec(path)?.[1]);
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
  return JSON.parse(JSON.stringify(value), (key, member: unknown) =>
    key === 'storeId' && member === from ? to : member,
  );
}

/** The demo's answer. It knows only store 1, so the store in use goes by that number there and by its own here. */
export function askDemo({ business, path, query, method, sent, state }: StaffRequest): unknown {
  const { storeInUse } = business;
  const demoQuery = new URLSearchParams(query);
  if (Number(query.get('storeId')) === storeInUse) demoQuery.set('storeId', '1');
  const address = `${path.replace(`stores/${storeInUse}/`, 'stores/1/')}?${demoQuery.toString()}`;
  const body = renumberStore(sent, storeInUse, 1);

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

  for (const backend of LOCAL_DEMO_BACKENDS) {
    const answer = backend(address, method, body, state);
    if (answer !== undefined) return renumberStore(answer, 1, storeInUse);
  }
  return undefined;
}

export function demoAnswerWith(request: StaffRequest, changes: UnknownRecord): UnknownRecord {
  const answer = askDemo(request);
  if (!isRecord(answer)) throw new Error(`The demo has no record for ${request.path}.`);
  return { ...answer, ...changes };
}
