/*
 * Turns a path and method into an answer about the account, staff, store, tables, station or
 * drawer. A request first makes sure that the workspace for its state exists, then goes through
 * one list of routes. Most handlers read that workspace; the ones that keep a change edit it in
 * place, so later requests see it. Where a path has both a GET and an ANY route, the GET stands
 * first, so that a read does not end up in the handler that writes; keep that order when adding
 * routes.
 */
import { textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { DEMO_LOCATION_ID } from '../commerce/seed/cannabis-catalog';
import { type LocalDemoState, sideTable, takeId } from '../commerce/state';
import {
  answerByRoutes,
  emptyList,
  route,
  type Route,
  type RouteRequest,
  routeRequest,
  withoutFinalSlash,
} from '../routes';
import {
  accountSettings,
  DEMO_CASHIER,
  demoStore,
  ownerProfile,
  PAYMENT_METHODS,
  PLACEHOLDER_PROCESSOR_ACCOUNT,
  tenantAccess,
} from './account';
import { hasTables, orderTypeRecords, workingDays } from './order-types';
import { isLocalDemoPin } from './pins';
import { openTill, recordTillEvent } from './till';

/**
 * Feeds three routes: the signed-in user's map, the list for one user, and the pattern of names
 * that may be changed. A name added here extends all three, and it goes into the pattern as it
 * stands, so it must hold no pattern characters.
 */
const STAFF_PERMISSIONS = ['REPORTING_VIEW', 'SAVED_ORDER_ITEM_REMOVE'];

/**
 * The drawer's id and name repeat those that `openTill` sets and must change with them.
 */
const STATION = {
  id: 1,
  stationName: 'Demo Register',
  storeId: 1,
  drawerId: 1,
  drawerName: 'Demo Drawer',
  drawerStatus: 'OPEN',
  deviceType: 'LOCAL_DEMO',
  deviceCode: 'LOCAL-DEMO-REGISTER',
  stationType: 'FIXED',
  kitchenPrinter: null,
} as const;

/**
 * Offered to a cannabis business only. The location id is the catalog's own, which ties the room
 * to the seeded stock.
 */
const RETAIL_ROOM = {
  id: 1,
  roomName: 'Demo Retail',
  storeId: 1,
  type: 'retail',
  locationId: DEMO_LOCATION_ID,
  rldRoomType: 'retail',
} as const;

/**
 * The number is kept as text because the delete route finds a table by text, not by id.
 */
function diningTable(id: number): UnknownRecord {
  // The register counts a table's seats by `maxCovers`.
  return { id, tableNumber: String(id), tableName: `Table ${id}`, capacity: 4, maxCovers: 4, storeId: 1, active: true };
}

/**
 * Builds the mutable records that belong to one demo state. The time is read once, so profile,
 * account, store and till all bear the same moment. `openTill` takes an id from the state, so the
 * moment of the first call also affects which ids later records get.
 */
const workspaceOf = sideTable((state) => {
  const { businessType } = state;
  const now = device.clock.now();
  return {
    profile: ownerProfile(businessType, now),
    basicInfo: accountSettings(businessType, now),
    store: demoStore(businessType, now),
    till: openTill(state, now),
    tables: hasTables(state) ? [1, 2, 3].map(diningTable) : [],
  };
});

/** An owner's PIN consents to what a cashier may not do. There is no token in the answer, so nobody is signed in. */
function authenticate({ state, body }: RouteRequest): UnknownRecord {
  // Tries the PIN against the owner first, then the cashier, each with their own id, because a PIN
  // counts only together with its user. The comparison is strict, so a PIN sent as a number
  // matches nobody.
  const user = [workspaceOf(state).profile, DEMO_CASHIER].find(({ id }) => isLocalDemoPin(id, body.pin));
  if (!user) throw new Error('Use the PIN shown in the demo guide.');
  return { userRole: user.userRole };
}

/** Changes of permissions are answered but not kept. */
const staffRoutes: readonly Route[] = [
  route('ANY', 'staff-permissions/me', () => ({
    permissions: Object.fromEntries(STAFF_PERMISSIONS.map((permission) => [permission, true])),
  })),
  route('ANY', 'staff-permissions/{n}', () => STAFF_PERMISSIONS.map((permission) => ({ permission, allowed: true }))),
  route('ANY', `staff-permissions/{n}/(${STAFF_PERMISSIONS.join('|')})`, ({ body }, _userId, permission) => ({
    permission,
    allowed: body.allowed !== false,
  })),
  route('ANY', 'user/profile', ({ state }) => workspaceOf(state).profile),
  route('GET', 'user/owner-setup', ({ state }) => {
    // Picks single fields, so the answer does not carry the whole profile.
    const { id, firstName, lastName, emailId } = workspaceOf(state).profile;
    return { required: false, canComplete: false, userId: id, firstName, lastName, emailId, hasPin: true };
  }),
  route('ANY', 'user/(cashier|employee)', ({ state }) => [workspaceOf(state).profile, DEMO_CASHIER]),
  route('POST', 'authenticate', authenticate),
  route('POST', 'user/{n}/verify-pin', ({ body }, userId) => ({
    valid: isLocalDemoPin(Number(userId), body.pin),
    hasPin: [1, 2].includes(Number(userId)),
  })),
];

/** There is one store, whatever id a path names. */
const storeRoutes: readonly Route[] = [
  route('GET', 'account-settings', ({ state }) => workspaceOf(state).basicInfo),
  route('ANY', 'account-settings', ({ state, body }) => Object.assign(workspaceOf(state).basicInfo, body)),
  route('ANY', 'tenant-access/status(/*)?', ({ state }) => tenantAccess(state.businessType)),
  route('ANY', 'payment-gateway/client/{n}(/cashier)?', () => PAYMENT_METHODS),
  route('ANY', 'store/stripe/{n}', () => PLACEHOLDER_PROCESSOR_ACCOUNT),
  route('ANY', 'store/(square|nmi|aeropay)/{n}', () => null),
  route('ANY', 'store', ({ state }) => [workspaceOf(state).store]),
  route('GET', 'store/{n}', ({ state }) => workspaceOf(state).store),
  route('ANY', 'store/{n}', ({ state, body }) => Object.assign(workspaceOf(state).store, body)),
  route('ANY', 'room/store/*', ({ state }) => (state.businessType === 'cannabis' ? [RETAIL_ROOM] : [])),

  route('ANY', 'working-days(/getAll)?', ({ state }) => workingDays(state.businessType, 1)),
  route('ANY', 'orderTypeSettings(/*)?/effectiveFields', emptyList),
  route('ANY', '(store/{n}/orderTypes(/cashier)?|orderTypes/getAll|orderTypeSettings/*)', ({ state }) =>
    orderTypeRecords(state),
  ),

  route('ANY', 'table', ({ state, method, body }) => {
    // Only POST adds a table; any other method just reads. The body is spread after the new id, so
    // an id in the body wins, and the answer is the whole list either way.
    const { tables } = workspaceOf(state);
    if (method === 'POST') tables.push({ id: takeId(state), ...body });
    return tables;
  }),
  route('DELETE', 'table/*', ({ state }, escapedNumber) => {
    // Holds the workspace itself and not its `tables`, because `filter` makes a new array that has
    // to be stored back.
    const workspace = workspaceOf(state);
    // The number arrives escaped from the path: "Patio%201" has to become "Patio 1" before it can
    // match.
    const tableNumber = decodeURIComponent(escapedNumber);
    // Removes every table with that number. An unknown number removes nothing and gets the same
    // empty answer.
    workspace.tables = workspace.tables.filter((table) => textOf(table.tableNumber) !== tableNumber);
    return {};
  }),
];

/** One station and one drawer. Till events are kept; edits of the two are answered but not kept. */
const registerRoutes: readonly Route[] = [
  route('ANY', 'station/store/*', () => [STATION]),
  route('ANY', 'station/{n}(/device/{text})?', () => STATION),
  route('GET', 'station', () => [STATION]),
  route('ANY', 'station', ({ body }) => ({ ...STATION, ...body })),

  route('ANY', 'cash-drawer/store/*', ({ state }) => [workspaceOf(state).till.drawer]),
  route('ANY', 'cash-drawer/{n}/history', ({ state }) => workspaceOf(state).till.drawerEvents),
  route('ANY', 'cash-drawer/{n}(/open|/close|/mid-shift|/events)?', (request, _drawerId, ending) => {
    // The ending still has its slash, so "/close" is cut to "close", and a path without an ending
    // gives the empty action, a plain count. Requests other than POST change nothing and get the
    // drawer.
    const { till } = workspaceOf(request.state);
    return request.method === 'POST' ? recordTillEvent(till, request, ending.slice(1)) : till.drawer;
  }),
  route('GET', 'cash-drawer', ({ state }) => [workspaceOf(state).till.drawer]),
  route('ANY', 'cash-drawer', ({ state, body }) => ({ ...workspaceOf(state).till.drawer, ...body })),
];

/**
 * Joined once when the module loads, as the routes hold no state of their own and get it with the
 * request.
 */
const routes = [...staffRoutes, ...storeRoutes, ...registerRoutes];

/** The backend of the business's own set-up: account, store, staff, station and drawer. */
export function handleLocalDemoWorkspace(path: string, method: string, body: unknown, state: LocalDemoState): unknown {
  // The till opens with the demo's first request, not when someone first looks at it.
  workspaceOf(state);
  // The final slash is removed after the request has been read, so "store/" and "store" reach the
  // same route.
  const request = routeRequest(path, method, body, state);
  return answerByRoutes(routes, { ...request, path: withoutFinalSlash(request.path) });
}
