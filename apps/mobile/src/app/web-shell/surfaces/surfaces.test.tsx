import { heldReply, settle } from '@brivel/api/testing';
import {
  authStore,
  beginNativeRegisterOperation,
  connectivityStore,
  demoOfflineRuntimeScope,
  getActiveCashierSession,
  getNativeRegisterAccess,
  setActiveCashierSession,
  setActiveOfflineRuntimeScope,
  unlockNativeRegister,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakeSecondScreen, testDevice } from '@brivel/device/testing';
import { beginNativeCard, nativeCardRows, prepareNativeOfflineCard } from '@brivel/offline';
import { answeringDialogs, cashRequest, ENABLE_OFFLINE, openPreparedRegister } from '@brivel/offline/testing';
import { render } from '@testing-library/react';
import { Fragment } from 'react';
import { expect, test, vi } from 'vitest';
import { createSharedProductionScreen, handInWebShellScreen, NativeProductSurfaceProvider } from '../../common';
import { createOfflineRegisterMode, type OfflineRegisterMode } from './offline-register-mode';

async function tryToReturn(mode: OfflineRegisterMode, button = 'Return to main app'): Promise<boolean> {
  const asking = mode.confirmReturn();
  await settle();
  testDevice.dialogs.at(-1)?.press(button);
  await asking;
  return !mode.getState().isOn;
}

test('a prepared card does not hold the way back, but one whose outcome is unknown does', async () => {
  const { snapshot } = await openPreparedRegister();
  const { ticket, payload } = cashRequest('pos:card');
  await answeringDialogs(prepareNativeOfflineCard(snapshot, ticket, payload, 1250), ENABLE_OFFLINE);
  const mode = createOfflineRegisterMode();

  await mode.open();
  expect([await tryToReturn(mode, 'Stay here'), await tryToReturn(mode)]).toEqual([false, true]);

  for (const { intent } of await nativeCardRows()) await beginNativeCard(intent.id);
  await mode.open();
  expect(await tryToReturn(mode)).toBe(false);
  expect(testDevice.dialogs.at(-1)?.title).toBe('Review device work');
  expect(mode.getState().isReturning).toBe(false);

  // Only the page can renew a sign-in that has expired, and nobody else can settle the card.
  await authStore.clearAuth({ hasExpired: true });
  unlockNativeRegister('register', 7);
  const endOperation = beginNativeRegisterOperation();
  expect(await tryToReturn(mode)).toBe(false);
  expect(testDevice.dialogs.at(-1)?.message).toBe('Finish the current payment or order operation first.');
  endOperation();
  expect(await tryToReturn(mode)).toBe(true);
  await signInForTest();
  expect(await nativeCardRows()).toMatchObject([{ state: 'COLLECTING' }]);
});

const lost = () => Promise.reject(new TypeError('Network request failed'));

test.each([
  ['online, to be set up', true, null, false, true],
  ['offline for whoever was prepared', false, lost, true, true],
  ['not offline for nobody', false, lost, false, false],
  ['in an outage that the device has yet to notice, for whoever was prepared', true, lost, true, true],
  ['not for nobody then', true, lost, false, false],
])('the offline register opens %s', async (_, isConnected, line, isPrepared, opens) => {
  await openPreparedRegister();
  if (!isPrepared) await authStore.setStoreId(4);
  connectivityStore.setNetworkConnected(isConnected);
  if (line) testDevice.fetch = line;
  const mode = createOfflineRegisterMode();
  void mode.open();
  await settle();
  expect([mode.getState().isOn, testDevice.dialogs.length]).toEqual(opens ? [true, 0] : [false, 1]);
});

test('whoever presses again and again while the service is silent still hears within seconds', async () => {
  await openPreparedRegister();
  await authStore.setStoreId(4);
  testDevice.fetch = () => new Promise(() => {});
  vi.useFakeTimers();
  const mode = createOfflineRegisterMode();
  for (let presses = 0; presses < 3; presses++) {
    void mode.open();
    await vi.advanceTimersByTimeAsync(2000);
  }
  expect(testDevice.dialogs).toMatchObject([{ title: 'Offline register is not prepared' }]);
});

test('whoever presses once more as the offline register opens keeps the cashier and station chosen there', async () => {
  await openPreparedRegister();
  const health = heldReply();
  await authStore.setStoreId(4);
  testDevice.fetch = () => health.reply().then(() => new Response());
  const mode = createOfflineRegisterMode();
  void mode.open();
  await settle();
  await health.release();
  void mode.open();
  await settle();
  expect(mode.getState().isOn).toBe(true);
  const cashier = setActiveCashierSession({ cashierId: 7, stationId: 2 });
  await health.release();
  expect([getActiveCashierSession(), testDevice.dialogs]).toEqual([cashier, []]);
});

test('the way back leaves no ticket on the guests’ screens, and a register that is locked but still its cashier’s', async () => {
  const display = heldReply();
  const { service } = await openPreparedRegister({
    script: {
      'GET customer-display/sessions/active?storeId=3&stationId=2': display.reply,
      'POST customer-display/sessions/s1/clear': {},
    },
  });
  const screen = (testDevice.secondScreen = createFakeSecondScreen());
  const mode = createOfflineRegisterMode();
  await mode.open();
  const cashier = setActiveCashierSession({ cashierId: 7, stationId: 2, drawerId: 4 });
  unlockNativeRegister('register', 7);
  await screen.show({ session: { sessionId: 's1' } });
  expect(await tryToReturn(mode)).toBe(true);
  await settle();
  expect([getNativeRegisterAccess().locked, getActiveCashierSession(), screen.shown?.session]).toEqual([
    true,
    cashier,
    null,
  ]);
  await display.release({ sessionId: 's1' });
  expect(service.sent()).toContain('POST customer-display/sessions/s1/clear');
});

test.each([
  ['outside the native surface', {}, '/orders/4'],
  ['inside it', { Around: NativeProductSurfaceProvider }, 'native'],
  ['for a visit that needs the reader', { needsReader: true }, 'native'],
  ['without an address', { address: ' ' }, 'native'],
  ['in a demo', { isDemo: true }, 'native'],
])('a shared screen %s', (_, given, shown) => {
  const { Around, address, needsReader, isDemo } = {
    Around: Fragment,
    address: 'https://pos.test/',
    needsReader: false,
    isDemo: false,
    ...given,
  };
  resetCoreState();
  testDevice.buildConfig.WEB_APP_URL = address;
  if (isDemo) setActiveOfflineRuntimeScope(demoOfflineRuntimeScope('demo-1', 1));
  handInWebShellScreen(({ initialHashRoute }) => initialHashRoute);
  const Shared = createSharedProductionScreen<{ route: object }>(
    () => 'native',
    ({ id }) => `/orders/${String(id)}`,
    { nativeHardwareHandoff: (params) => params.needsReader === true },
  );
  const { container } = render(
    <Around>
      <Shared route={{ params: { id: 4, needsReader } }} />
    </Around>,
  );
  expect(container.textContent).toBe(shown);
});
