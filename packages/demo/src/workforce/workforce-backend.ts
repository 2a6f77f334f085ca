/*
 * Entry point for the demo's workforce paths. It turns a call into a request with the store,
 * acting user, range and time filled in, hands it to the joined route tables and returns their
 * answer. A write that carries a `requestKey` has its answer kept, so sending it again returns
 * that answer without running the handler a second time.
 */
import { parseJson, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { type LocalDemoState, takeId } from '../commerce/state';
import { answerByRoutes, routeRequest } from '../routes';
import { employeeRoutes, requireEmployee } from './employee-routes';
import { payrollRoutes } from './payroll-routes';
import { policyRoutes } from './policy-routes';
import type { WorkforceRequest } from './request';
import { scheduleRoutes } from './schedule-routes';
import { staffRequestRoutes } from './staff-request-routes';
import { timeClockRoutes } from './time-clock-routes';
import { DEMO_STORE_ID, getStore, OWNER_ID } from './workforce-store';

const PATH_PREFIX = 'workforce/';

const ROUTES = [
  ...policyRoutes,
  ...employeeRoutes,
  ...timeClockRoutes,
  ...payrollRoutes,
  ...scheduleRoutes,
  ...staffRequestRoutes,
];

function assertDemoStore(query: URLSearchParams, { storeId, storeIds }: UnknownRecord): void {
  // The query is asked first, then the body's `storeId`, then the first entry of `storeIds`. A
  // call that names no store is taken to mean the demo store.
  const named: unknown = query.get('storeId') ?? storeId ?? (Array.isArray(storeIds) ? storeIds[0] : DEMO_STORE_ID);
  if (Number(named) !== DEMO_STORE_ID) throw new Error('Choose a demo store.');
}

/** The demo's staff, time clock, payroll and schedules: every path below "workforce/". */
export function handleLocalDemoWorkforce(
  demoPath: string,
  method: string,
  sent: unknown,
  state: LocalDemoState,
): unknown {
  const request = routeRequest(demoPath, method, sent, state);
  const { path, query, body } = request;
  // `undefined` tells the caller that the path isn't handled here. This comes before the store
  // check, so other paths are not refused by it.
  if (!path.startsWith(PATH_PREFIX)) return undefined;

  assertDemoStore(query, body);
  const store = getStore(state, DEMO_STORE_ID);
  const user = requireEmployee(store, Number(query.get('userId') ?? body.userId ?? OWNER_ID));

  // The path is part of the key, so one `requestKey` used on two paths gives two separate entries.
  const replayKey = body.requestKey ? `${path}:${textOf(body.requestKey)}` : null;
  if (replayKey && store.replay.has(replayKey)) return parseJson(store.replay.get(replayKey));

  const now = device.clock.now();
  // `id` is the first run of digits in the path: "payroll/batches/7/transfer" gives 7. Without
  // digits it is NaN, which equals nothing, so a lookup by id finds no record. All handlers of one
  // call share the same `now`.
  const answer = answerByRoutes<WorkforceRequest>(ROUTES, {
    ...request,
    path: path.slice(PATH_PREFIX.length),
    store,
    id: Number(/\d+/.exec(path)?.[0]),
    userId: user.id,
    from: Number(query.get('from') ?? 0),
    to: Number(query.get('to') ?? now),
    employeeId: query.has('employeeId') ? Number(query.get('employeeId')) : undefined,
    now,
    newId: () => takeId(state),
  });
  // A handler that throws never gets here, so a failed write can be tried again with the same key.
  // Reads aren't kept, since they should show the current state.
  if (replayKey && answer !== undefined && method !== 'GET') store.replay.set(replayKey, JSON.stringify(answer));
  return answer;
}
