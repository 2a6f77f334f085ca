import { brivelApi, sessionRepository, sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, settle, type Script } from '@brivel/api/testing';
import {
  authStore,
  connectivityStore,
  getActiveCashierSession,
  lockNativeRegister,
  unlockNativeRegister,
} from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs } from '@brivel/offline/testing';
import { loadRoledPrinters, saveRoledPrinters } from '@brivel/printing';
import { toastMessage } from '@brivel/ui/messages';
import { expect, test, vi } from 'vitest';
import { loadPosTestMode } from '../device-flags/test-mode';
import { personalDeviceRepository } from './personal-device';
import type { RestaurantPosActions } from '../actions/actions.types';
import type { RegisterParts } from '../register-core';
import { openRegister, prepareStore, startRegister } from '../testing';

const STATIONS = 'GET station/store/3';

test.each([
  [
    "the station's own drawer replaces the chosen one, and says so",
    6,
    8,
    6,
    ["Cash now counts for Till, this station's own drawer."],
  ],
  ["the station's own drawer comes where none was chosen", 6, null, 6, []],
  ["the station's own drawer stays", 6, 6, 6, []],
  ['a locked one does not replace another', 8, 6, 6, []],
  ['a stored locked one stays', 8, 8, 8, []],
])('at the start %s', async (_, assigned, stored, active, told) => {
  const tell = vi.spyOn(toastMessage, 'warningToastWith15Seconds').mockClear().mockReturnValue();
  await prepareStore({ script: { [STATIONS]: [{ id: 4, drawerId: assigned }] } });
  await sessionRepository.setSelectedStation({ id: 4 });
  await sessionRepository.setActiveDrawer(stored === null ? null : { id: stored });
  await sessionRepository.setActingCashier({ id: 99 });
  lockNativeRegister();
  const { actions, session, state } = await startRegister();
  expect(tell).not.toHaveBeenCalled();
  unlockNativeRegister('register', 99);
  expect(session()).toMatchObject({ status: 'ready', error: null, selectedDrawerId: active, selectedCashierId: null });
  expect(getActiveCashierSession()).toMatchObject({ drawerId: active, cashierId: 99, deviceId: expect.any(String) });
  expect(state().status).toBe('ready');

  await actions.onDrawerSelectContext(8);
  await actions.onRefresh();
  await settle();
  expect(tell.mock.calls.flat()).toEqual(told);
});

test('a station brings its drawer, a locked one or a handheld takes it away, and a hand may choose a locked one', async () => {
  const stations = [{ id: 4, drawerId: 6 }, { id: 5, stationType: 'MOBILE' }, { id: 7, drawerId: 8 }, { id: 9 }];
  const { actions, session } = await openRegister({ script: { [STATIONS]: stations } });
  const drawer = () => [session().selectedDrawerId, getActiveCashierSession().drawerId];

  await actions.onStationSelectContext(4);
  await actions.onStationSelectContext(9);
  expect(drawer()).toEqual([6, 6]);
  await actions.onStationSelectContext(7);
  expect(session().error).toBe('Assigned drawer "Spare" is locked. Unlock it or choose another drawer.');
  expect(drawer()).toEqual([null, null]);
  await actions.onDrawerSelectContext(8);
  expect(drawer()).toEqual([8, 8]);
  await actions.onStationSelectContext(5);
  await actions.onDrawerSelectContext(6);
  expect(session().error).toBe('Mobile handheld stations do not use cash drawers.');
  expect(drawer()).toEqual([null, null]);
});

test('a dispensary lists its employees', async () => {
  const { session } = await openRegister({ businessType: 'cannabis', script: { 'GET user/employee': [{ id: 31 }] } });
  expect(session().cashiers).toEqual([{ id: 31, label: 'Cashier 31', meta: '' }]);
});

const KIM = { firstName: 'Kim', userRole: 'CASHIER', storeId: 3, password: 'x' };

test.each<[string, (actions: RestaurantPosActions) => unknown]>([
  ['on the staff screen', () => brivelApi.workspace.createCashier(KIM)],
  ['at another station, after a refresh,', ({ onRefresh }) => onRefresh()],
])('who was added %s may be chosen, and the drawer stays', async (_, act) => {
  const { actions, session, service } = await openRegister({ script: { 'POST user/create/cashier': {} } });
  await actions.onDrawerSelectContext(8);
  const drawer = session().selectedDrawerId;
  sharedRequestCoordinator.invalidateAll();
  service.script['GET user/cashier'] = [{ id: 31, firstName: 'Kim' }];
  await act(actions);
  await settle();
  expect(session()).toMatchObject({ status: 'ready', cashiers: [{ label: 'Kim' }], selectedDrawerId: drawer });
});

test('a list that cannot be read anew is told, and the session stays ready with the earlier one', async () => {
  const { actions, session, service } = await openRegister();
  const { cashiers } = session();
  sharedRequestCoordinator.invalidateAll();
  service.script['GET user/cashier'] = failure(400, 'Gone');
  await actions.onRefresh();
  await settle();
  expect(session()).toMatchObject({ status: 'ready', error: 'Gone', cashiers });
});

test('a profile that cannot be read is shown, and the store loads all the same', async () => {
  const { session, state } = await openRegister({ script: { 'GET user/profile': failure(400, 'Gone') } });
  expect(session()).toMatchObject({ status: 'error', error: 'Gone', tokenConfigured: true });
  expect(state().status).toBe('ready');
});

test('a tap on "Clear session" is asked about, and refused while nobody could sign in again', async () => {
  const { actions, session, state } = await openRegister();
  await answeringDialogs(actions.onClearSession(), 'Cancel');
  expect([session().tokenConfigured, state().snapshot]).toEqual([true, expect.anything()]);

  const refused = { tokenConfigured: true, error: expect.stringMatching(/^Reconnect before/) };
  await answeringDialogs(actions.onClearSession(), () => {
    connectivityStore.setNetworkConnected(false);
    return 'Clear session';
  });
  expect(session()).toMatchObject(refused);
  await actions.onClearSession();
  expect(session()).toMatchObject(refused);
});

test('clearing the session empties the register and ends Test Mode, and a late list does not undo it', async () => {
  const { actions, session, state, service, register } = await openRegister();
  actions.onTestModeChange(true);
  const held = heldReply();
  service.script[STATIONS] = held.reply;
  sharedRequestCoordinator.invalidateAll();
  register.resume();
  await settle();
  await answeringDialogs(actions.onClearSession(), 'Clear session');
  await held.release([{ id: 4 }]);
  expect(session()).toMatchObject({ status: 'missing_token', stations: [], workspaceLoginFlow: { phase: 'email' } });
  expect(state()).toMatchObject({ status: 'idle', snapshot: null, testMode: false, ticket: { testMode: false } });
  expect(await loadPosTestMode()).toBe(false);
});

async function atCredentials(script: Script, tenant = 'acme', parts: Partial<RegisterParts> = {}) {
  const service = await prepareStore({ script });
  await sessionRepository.clearSession();
  const opened = await startRegister({ parts });
  const served = testDevice.fetch;
  testDevice.fetch = async (address, init) =>
    /jo%40|jo@/.test(new Request(address).url) ? Response.json({ data: tenant }) : served(address, init);
  opened.actions.onWorkspaceLoginEmailChange(' jo@mesa.test ');
  await opened.actions.onWorkspaceResolveTenant();
  return { ...opened, service };
}

test('a PIN signs in and loads the store', async () => {
  const { actions, session, state, service } = await atCredentials({ 'POST authenticate': { jwttoken: 'test-token' } });
  expect(state().status).toBe('idle');
  actions.onWorkspaceSignInMethodChange('pin');
  actions.onWorkspaceCredentialFieldChange('pin', ' 123456 ');
  await actions.onWorkspaceSignInSubmit();
  await settle();
  expect(service.requests.find(({ path }) => path === 'authenticate')?.body).toMatchObject({
    pin: '123456',
    device: { deviceId: getActiveCashierSession().deviceId },
  });
  expect(session()).toMatchObject({ status: 'ready', workspaceLoginFlow: null, profileName: 'Jo Owner' });
  expect(state().status).toBe('ready');
});

test("another business's sign-in carries nothing of the account, replaces it, and waits for its device work", async () => {
  const signOutBlocker = vi.fn(async (): Promise<string | null> => 'Finish the current payment.');
  const parts = { signOutBlocker };
  const { actions, session, service } = await atCredentials({ 'POST authenticate': { token: 'new' } }, 'other', parts);
  actions.onWorkspaceCredentialFieldChange('password', 'secret');
  await actions.onWorkspaceSignInSubmit();
  expect(session()).toMatchObject({ error: 'Finish the current payment.', workspaceLoginFlow: { busy: false } });
  const logins = () => service.requests.filter(({ path }) => path === 'authenticate');
  expect([logins(), authStore.getState().tenantSlug]).toEqual([[], 'acme']);

  signOutBlocker.mockResolvedValue(null);
  await actions.onWorkspaceSignInSubmit();
  expect(logins()).toMatchObject([{ headers: { 'tenant-name': 'other' } }]);
  expect(logins()[0]?.headers).not.toHaveProperty('authorization');
  expect(authStore.getState()).toMatchObject({ tenantSlug: 'other', token: 'new' });
  expect(getActiveCashierSession()).toMatchObject({ tenantName: 'other', bearerToken: 'new' });
});

test.each([
  ['pin', '12345a', 'PIN must be six digits.'],
  ['otp', '123', 'Enter the OTP code sent to your device.'],
  ['password', '  ', 'Password is required.'],
  ['password', 'secret', 'Login succeeded but no token was returned.'],
] as const)('the %s "%s" does not sign in', async (method, typed, error) => {
  const { actions, session } = await atCredentials({ 'POST authenticate': {} });
  actions.onWorkspaceSignInMethodChange(method);
  actions.onWorkspaceCredentialFieldChange(method, typed);
  await actions.onWorkspaceSignInSubmit();
  expect(session()).toMatchObject({
    error,
    workspaceLoginFlow: { phase: 'credentials', busy: false, [method]: typed },
  });
  expect(getActiveCashierSession().bearerToken).toBeNull();
});

test('a wrong password is not told as an expired session', async () => {
  const { actions, session } = await atCredentials({ 'POST authenticate': failure(401, 'Wrong.') });
  actions.onWorkspaceCredentialFieldChange('password', 'secret');
  await actions.onWorkspaceSignInSubmit();
  expect(session()).toMatchObject({ error: 'Login failed.', workspaceLoginFlow: { phase: 'credentials' } });
});

test('"null" is no business, and going back forgets the business but not the e-mail', async () => {
  const unknown = await atCredentials({}, 'NULL');
  expect(unknown.session().error).toContain('No tenant found');
  unknown.close();

  const { actions, session } = await atCredentials({});
  await actions.onWorkspaceBackToEmailStep();
  await actions.onWorkspaceGenerateOtp();
  expect(session()).toMatchObject({
    error: 'Resolve your tenant first, then request an OTP.',
    workspaceLoginFlow: { phase: 'email', email: ' jo@mesa.test ' },
  });
});

async function atHandheld(script: Script, businessType?: string) {
  const kitchenPrinter = { host: ' 10.0.0.5 ', label: '' };
  const opened = await openRegister({
    businessType,
    script: {
      [STATIONS]: [{ id: 5, stationName: 'Patio', stationType: 'MOBILE', kitchenPrinter }],
      'GET devices/personal/readers/store/3': [{ deviceCode: 'R1', deviceType: 'M2', stationId: 4 }],
      ...script,
    },
  });
  await opened.actions.onCashierContextSelect(20);
  await opened.actions.onStationSelectContext(5);
  await settle();
  await opened.actions.onRegisterPersonalDevice();
  const registration = opened.service.requests.find(({ path }) => path === 'devices/personal/register')?.body;
  return { ...opened, registration };
}

test("a personal handheld takes the one reader and the station's network printers, also after a restart", async () => {
  await saveRoledPrinters([
    {
      id: 'tcp:10.0.0.1:9100',
      label: 'Old',
      role: 'receipt',
      transport: { kind: 'tcp', host: '10.0.0.1', port: 9100 },
    },
    { id: 'bt:AA', label: 'Belt', role: 'receipt', transport: { kind: 'bluetooth', address: 'AA' } },
  ]);
  const printers = [
    { id: 1, connectionType: ' IP ', ipAddress: '10.0.0.9', port: 0, isKitchenPrinter: true, rawProtocol: 'STARLINE' },
    { id: 2, connectionType: 'usb', ipAddress: '10.0.0.8' },
  ];
  const { registration, close } = await atHandheld({ 'GET printer/station/5': printers });
  expect(registration).toMatchObject({ employeeId: 20, stationId: 5, storeId: 3, readerDeviceCode: 'R1' });
  expect(await loadRoledPrinters()).toMatchObject([
    { id: 'bt:AA' },
    { id: 'tcp:10.0.0.9:9100', label: 'Patio Kitchen', role: 'kitchen', rawProtocol: 'escpos' },
  ]);

  close();
  const { session } = await openRegister({ script: { 'GET printer/station/5': printers } });
  expect([session().isPersonalDevice, getActiveCashierSession().personalDevice]).toEqual([true, true]);
  expect((await loadRoledPrinters())[1]?.label).toBe('Station 5 Kitchen');
});

test('a phone that changes hands is only the handheld of whoever registered it', async () => {
  const printers = [{ id: 1, connectionType: 'ip', ipAddress: '10.0.0.9' }];
  const { close } = await atHandheld({ 'GET printer/station/5': printers });
  close();
  await saveRoledPrinters([]);
  const seen: unknown[] = [];
  for (const tenant of ['other', 'acme']) {
    await signInForTest({ tenant });
    const { session, close: leave } = await startRegister();
    seen.push([session().isPersonalDevice, (await loadRoledPrinters()).length]);
    leave();
  }
  expect(seen).toEqual([
    [false, 0],
    [true, 1],
  ]);
});

test("a handheld's printers that come after a change of store stay with neither", async () => {
  const { service, close } = await atHandheld({ 'GET printer/station/5': [] });
  close();
  await saveRoledPrinters([]);
  const printers = heldReply();
  Object.assign(service.script, { 'GET printer/station/5': printers.reply });
  sharedRequestCoordinator.invalidateAll();
  await startRegister();
  await authStore.setStoreId(4);
  await printers.release([{ id: 1, connectionType: 'ip', ipAddress: '10.0.0.9' }]);
  expect(await loadRoledPrinters()).toEqual([]);
  await authStore.setStoreId(3);
  expect(await loadRoledPrinters()).toEqual([]);
});

test('a registration that an earlier version stored belongs to the first that signs in, at its own store', async () => {
  await prepareStore();
  testDevice.stored.set('brivel_personal_device', '{"registered":true,"stationId":5,"storeId":3}');
  const seen: boolean[] = [];
  for (const place of [{}, { tenant: 'other' }, { storeId: 4 }, {}]) {
    await signInForTest(place);
    seen.push((await personalDeviceRepository.getState()).registered);
  }
  expect(seen).toEqual([true, false, false, true]);
});

test("a dispensary's handheld has no reader, and prints on the station's own printer where none is listed", async () => {
  const { registration, session } = await atHandheld({ 'GET printer/station/5': failure(400) }, 'cannabis');
  expect(registration).toMatchObject({ readerDeviceCode: null, readerDeviceType: null, readerStationId: null });
  expect(session().message).toBe('Registered. Kitchen tickets route to Patio.');
  expect(await loadRoledPrinters()).toMatchObject([{ id: 'tcp:10.0.0.5:9100', role: 'kitchen' }]);
});

test('a list of receipt printers alone leaves a handheld its kitchen, on paper of its own, also after restarts', async () => {
  const listing = (ipAddress: string) => ({ 'GET printer/station/5': [{ id: 1, connectionType: 'ip', ipAddress }] });
  const printers = async () => (await loadRoledPrinters()).map(({ id, role }) => `${id} ${role}`);
  const { service, close } = await atHandheld(listing('10.0.0.9'));
  close();
  const seen = [await printers()];
  for (const listed of ['10.0.0.9', '10.0.0.5', '10.0.0.9']) {
    Object.assign(service.script, listing(listed));
    sharedRequestCoordinator.invalidateAll();
    (await startRegister()).close();
    seen.push(await printers());
  }
  const apart = ['tcp:10.0.0.9:9100 receipt', 'tcp:10.0.0.5:9100 kitchen'];
  expect(seen).toEqual([apart, apart, ['tcp:10.0.0.5:9100 both'], apart]);
});

test('a refused registration leaves the phone as it was', async () => {
  const { session } = await atHandheld({ 'POST devices/personal/register': failure(409, 'Taken') });
  expect(session()).toMatchObject({ status: 'ready', error: 'Taken', isPersonalDevice: false });
  expect(await loadRoledPrinters()).toEqual([]);
});
