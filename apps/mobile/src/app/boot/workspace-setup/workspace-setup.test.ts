import { sharedRequestCoordinator, WAIT_MS } from '@brivel/api';
import { failure, heldReply, settle, shown, type Script } from '@brivel/api/testing';
import { authStore, getActiveCashierSession, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { serveBusiness } from '../../../testing/business-service';
import { findMatchingDrawer } from './workspace-options';
import { createWorkspaceSetupFlow } from './workspace-setup-flow';

const CASHIERS = 'GET user/cashier?storeId=3';
const STATIONS = 'GET station/store/3';
const DRAWERS = 'GET cash-drawer/store/3';

const drawers = [
  { id: 20, name: 'Cash Drawer 2', status: 'LOCKED' },
  { id: 21, name: 'Drawer 1', status: 'OPEN' },
  { id: 22, name: 'Drawer 2', status: 'CLOSED' },
  { id: 23, name: 'Bar Cash Drawer' },
  { id: 24 },
];
const lists: Script = {
  [CASHIERS]: [
    { id: 1, employeeName: 'Ana', userRole: { userRole: 'MANAGER' } },
    { id: 2, firstName: 'Bo' },
    { id: 3 },
  ],
  [STATIONS]: [
    { id: 10, stationName: 'Front', drawerId: 21, drawerName: 'Drawer 1' },
    { id: 11, stationName: 'Register 2', stationCode: 'R2' },
    { id: 12, drawerId: 20 },
  ],
  [DRAWERS]: drawers,
};

async function setUp(changes: Script = {}) {
  const service = serveBusiness({ ...lists, ...changes });
  const flow = await shown(createWorkspaceSetupFlow());
  function answer(script: Script): void {
    Object.assign(service.script, script);
    sharedRequestCoordinator.invalidateAll();
  }
  const creations = () => service.sent().filter((call) => call.startsWith('POST'));
  return { flow, answer, creations, assignments: () => service.sent().filter((call) => call.startsWith('PATCH')) };
}

beforeEach(async () => {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  await signInForTest();
});

test.each([
  ['a locked drawer of the same name is skipped', 'Register 2', 22],
  ['the words that every till has are dropped', 'Bar Station', 23],
  ['a name of such words alone matches no unnamed drawer', 'POS Terminal', undefined],
  ['only whole words are dropped', 'Barpos', undefined],
])('matching a drawer: %s', (_, stationName, id) => {
  expect(findMatchingDrawer({ id: 1, stationName }, drawers)?.id).toBe(id);
});

test('every record becomes a card, also one without a name', async () => {
  await setUp();
  const { cashiers, stations, drawers } = workspaceStore.getState();
  expect([...cashiers, ...stations, ...drawers.slice(-1)].map(({ label, meta }) => `${label}|${meta}`)).toEqual([
    'Ana|MANAGER',
    'Bo|',
    'Cashier 3|',
    'Front|Drawer: Drawer 1',
    'Register 2|R2',
    'Station 12|',
    'Drawer 24|',
  ]);
});

test('a station brings its drawer along, and the register opens on the three', async () => {
  const { flow, assignments } = await setUp();
  await flow.chooseCashier(1);
  await flow.chooseStation(10);
  expect(getActiveCashierSession().drawerId).toBe(21);
  await flow.chooseStation(11);
  await flow.openRegister();

  expect(assignments()).toEqual(['PATCH station/11/drawer/22']);
  expect(getActiveCashierSession()).toMatchObject({ cashierId: 1, stationId: 11, drawerId: 22 });
  expect(workspaceStore.getState()).toMatchObject({ selectedDrawerId: 22, isWorkspaceReady: true });
});

test('a store that was left without a station or a drawer gets them, but not for a list that could not be read', async () => {
  const created: Script = { 'POST station': 31, 'POST cash-drawer': 32 };
  const { flow, answer, creations } = await setUp({
    ...created,
    [STATIONS]: null,
    [DRAWERS]: failure(400, 'Not now.'),
  });
  expect(flow.getState()).toMatchObject({ loadFailed: true, error: 'Not now.' });
  expect(creations()).toEqual([]);
  answer({ [DRAWERS]: [] });
  await flow.reload();
  answer({ [STATIONS]: [{ id: 31, stationName: 'station1' }], [DRAWERS]: [{ id: 32, name: 'Drawer 1' }] });

  await flow.chooseCashier(1);
  await flow.chooseStation(31);
  await flow.chooseDrawer(32);
  await flow.openRegister();
  expect(workspaceStore.getState().isWorkspaceReady).toBe(true);
  expect(creations()).toEqual(['POST station', 'POST cash-drawer']);
});

test('a locked drawer is never selected', async () => {
  const { flow, assignments } = await setUp();
  await flow.chooseStation(10);
  await flow.chooseDrawer(20);
  expect(flow.getState().error).toBe('Drawer "Cash Drawer 2" is locked. Unlock it before opening the register.');
  expect(workspaceStore.getState().selectedDrawerId).toBe(21);

  await flow.chooseStation(12);
  expect(flow.getState().error).toBe('Assigned drawer "Cash Drawer 2" is locked. Unlock it or choose another drawer.');
  expect(workspaceStore.getState().selectedDrawerId).toBeNull();
  expect(assignments()).toEqual([]);

  await flow.openRegister();
  expect(flow.getState()).toMatchObject({ action: null, error: expect.stringContaining('Select a cashier') });
});

test.each([
  ['the read fails', failure(400, 'Not now.'), 'Not now.'],
  ['the cashier has gone from the list', [], 'Could not select that cashier.'],
])('the register does not open on the previous cashier when %s', async (_, reply, message) => {
  const { flow, answer } = await setUp();
  await flow.chooseCashier(1);
  await flow.chooseStation(10);
  answer({ [CASHIERS]: reply });
  await flow.chooseCashier(2);
  await flow.openRegister();
  expect(flow.getState()).toMatchObject({ action: null, error: message });
  expect(workspaceStore.getState()).toMatchObject({ selectedCashierId: 2, isWorkspaceReady: false });

  // A new screen, as after a restart, knows nothing of the failure.
  answer(lists);
  await (await shown(createWorkspaceSetupFlow())).openRegister();
  expect(getActiveCashierSession().cashierId).toBe(2);
  expect(workspaceStore.getState().isWorkspaceReady).toBe(true);
});

test('opening finishes a failed station and drawer, and keeps the drawer that was chosen by hand', async () => {
  const { flow, answer, assignments } = await setUp();
  await flow.chooseCashier(1);
  await flow.chooseStation(10);
  answer({ [STATIONS]: failure(400), 'PATCH station/11/drawer/21': failure(400) });
  await flow.chooseStation(11);
  expect(workspaceStore.getState().selectedDrawerId).toBeNull();
  await flow.chooseDrawer(21);

  answer({ ...lists, 'PATCH station/11/drawer/21': {} });
  await flow.openRegister();
  expect(assignments()).toEqual(['PATCH station/11/drawer/21', 'PATCH station/11/drawer/21']);
  expect(getActiveCashierSession()).toMatchObject({ stationId: 11, drawerId: 21 });
  expect(workspaceStore.getState().isWorkspaceReady).toBe(true);
});

test('a service that is silent about a drawer leaves the cards free for another try', async () => {
  const { flow } = await setUp({ 'PATCH station/10/drawer/22': heldReply().reply });
  await flow.chooseStation(10);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  void flow.chooseDrawer(22);
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expect(flow.getState()).toMatchObject({ action: null, error: 'The request timed out. Please retry.' });
});

test('the lists of a store that was left meanwhile are dropped', async () => {
  const held = heldReply();
  const other = {
    'GET user/cashier?storeId=4': [{ id: 9 }],
    'GET station/store/4': [{ id: 8 }],
    'GET cash-drawer/store/4': [{ id: 9 }],
  };
  await setUp({ [CASHIERS]: held.reply, ...other });
  await authStore.setStoreId(4);
  await settle();
  await held.release([{ id: 1 }]);
  expect(workspaceStore.getState().cashiers.map(({ id }) => id)).toEqual([9]);
});
