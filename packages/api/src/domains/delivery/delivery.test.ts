/*
 * Checks the delivery helpers and domains through the folder's index. The pure functions are
 * called directly with small tables of cases, while the domains run against a scripted service
 * that records requests for inspection. The readiness cases all start from one complete setup and
 * the account cases from one valid form, each changing only what it tests.
 */
import { expect, test } from 'vitest';
import { scriptedService } from '../../testing';
import {
  applyDoorDashMarkup,
  createDoorDashDomain,
  createDriverSetupDomain,
  type DriverAccountForm,
  driverSetupChecks,
  driverSetupInstructions,
  driverSetupLinkZone,
  type DriverSetupSnapshot,
  driverSetupZoneDrivers,
  validateDriverSetupAccount,
} from '.';

// 999 at 250 gives 1023.975, rounded to 1024. The next two rows fix how halves round: 50.5 goes up
// to 51, and -50.5 goes up to -50. A negative markup leaves 1234 alone, and NaN yields 0.
test.each([
  [999, 250, 1024],
  [50, 100, 51],
  [-50, 100, -50],
  [1234, -300, 1234],
  [100, Number.NaN, 0],
])('%i cents with a markup of %d', (cents, markup, price) => expect(applyDoorDashMarkup(cents, markup)).toBe(price));

test('marketplace orders are the list inside the reply', async () => {
  const { client } = scriptedService({ 'GET admin/integrations/doordash/orders': { orders: [1] } });
  expect(await createDoorDashDomain(client).orders()).toEqual([1]);
});

test('a zone with an id is updated, one without is created, and the id stays out of the body', async () => {
  const { client, requests } = scriptedService();
  // An id of 0 is falsy, so it takes the create route.
  for (const id of [7, 0]) await createDriverSetupDomain(client).saveZone({ id, name: 'North' });
  expect(requests.map(({ method, path, body }) => [method, path, body])).toEqual([
    ['PUT', 'delivery/admin/zones/7', { name: 'North' }],
    ['POST', 'delivery/admin/zones', { name: 'North' }],
  ]);
});

test('linking a driver keeps the others, and refuses a zone whose links would be lost', () => {
  // The duplicate 3 collapses, and linking 5 again adds nothing.
  expect(driverSetupLinkZone({ driverIds: [3, 3, 5] }, 5).driverIds).toEqual([3, 5]);
  expect(driverSetupLinkZone({ driverIdsJson: '[3]' }, 4)).toEqual({ driverIdsJson: '[3]', driverIds: [3, 4] });
  expect(() => driverSetupLinkZone({}, 0)).toThrow('Choose a driver account first.');
  // Three ways to be unreadable: ids held as text, broken JSON, and JSON that isn't a list. The
  // plain read gives no drivers, while linking throws.
  for (const driverIdsJson of ['["3"]', '[3', '{}']) {
    expect(driverSetupZoneDrivers({ driverIdsJson })).toEqual([]);
    expect(() => driverSetupLinkZone({ driverIdsJson }, 4)).toThrow('driver links are invalid');
  }
});

/**
 * Passes every check for driver 3, vehicle 1 and zone 2. The coordinates are 0 on purpose of the
 * test: zero is a valid position and mustn't be taken for a missing one.
 */
const ready: DriverSetupSnapshot = {
  drivers: [{ userId: 3, displayName: 'Ana' }],
  vehicles: [{ id: 1, active: true, label: 'Van' }],
  zones: [{ id: 2, enabled: true, name: 'North', driverIdsJson: '[3]' }],
  settings: { enabled: true, liveLocationEnabled: true },
  storeLatitude: 0,
  storeLongitude: 0,
  dispatchEnabled: true,
  cannabisStore: false,
  cannabisReady: false,
  storeName: 'Cafe',
  workspace: 'cafe',
};

// A latitude of 90.5 is just past the limit. In the last row `cannabisReady` is still false from
// the base, which only counts once the store is a cannabis store.
test.each<[Partial<DriverSetupSnapshot>, string[]]>([
  [{}, []],
  [{ storeLatitude: 90.5, vehicles: [{ id: 1, active: false }] }, ['coordinates', 'vehicle']],
  [{ storeLongitude: null, zones: [{ id: 2, enabled: true, driverIds: [4] }] }, ['coordinates', 'zone']],
  [{ drivers: [], settings: { enabled: true, liveLocationEnabled: false } }, ['account', 'settings']],
  [{ cannabisStore: true, dispatchEnabled: false }, ['availability', 'compliance']],
])('with %j a driver still lacks %j', (change, lacking) => {
  const checks = driverSetupChecks({ ...ready, ...change }, 3, 1, 2);
  expect(checks.filter((check) => !check.ready).map(({ key }) => key)).toEqual(lacking);
});

test('instructions name the login as it is typed, and never carry a broken link', () => {
  const text = driverSetupInstructions({ ...ready, dispatchEnabled: false }, { mobileNumber: '15055550100' });
  expect(text).toContain('Login: 5055550100\nOpen the installed app: brivel-driver://login?workspace=cafe\nRequest a');
  expect(text).toMatch(/activate delivery availability\.$/);
  // The dot isn't allowed in a workspace name, so the whole text fails.
  expect(() => driverSetupInstructions({ ...ready, workspace: 'a.b' }, {})).toThrow('workspace is unavailable');
});

/**
 * The spaces are there to be trimmed, and the blank email must count as none.
 */
const form = { storeId: 1, operationId: ' op ', firstName: ' Ana ', mobileNumber: '+1 (505) 555-0100', email: ' ' };

test('a valid driver is created under the key of its setup operation', async () => {
  const { client, requests } = scriptedService();
  await createDriverSetupDomain(client).createDriver(validateDriverSetupAccount(form));
  expect(requests[0]?.body).toEqual({
    storeId: 1,
    operationId: 'op',
    firstName: 'Ana',
    lastName: '',
    mobileNumber: '15055550100',
  });
  expect(requests[0]?.headers['x-idempotency-key']).toBe('op');
});

test.each<[DriverAccountForm, string]>([
  [{ mobileNumber: '505555010', storeId: null }, 'valid 10-digit'],
  [{ storeId: 0 }, 'Select a store'],
  [{ operationId: 'x'.repeat(128) + ' ' }, 'valid setup operation'],
  [{ lastName: 'x'.repeat(101) }, 'driver name'],
  [{ email: 'a@b.c' }, 'valid email'],
  [{ mobileNumber: ' ' }, 'so the driver can sign in'],
  [{ pin: '12345' }, 'exactly 6 digits'],
])('a form with %j is refused', (change, message) => {
  expect(() => validateDriverSetupAccount({ ...form, ...change })).toThrow(message);
});
