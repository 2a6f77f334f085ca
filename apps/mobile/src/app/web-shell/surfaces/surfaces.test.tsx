import { settle } from '@brivel/api/testing';
import { demoOfflineRuntimeScope, setActiveOfflineRuntimeScope } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beginNativeCard, nativeCardRows, prepareNativeOfflineCard } from '@brivel/offline';
import { answeringDialogs, cashRequest, ENABLE_OFFLINE, openPreparedRegister } from '@brivel/offline/testing';
import { render } from '@testing-library/react';
import { Fragment } from 'react';
import { expect, test } from 'vitest';
import { createSharedProductionScreen, handInWebShellScreen, NativeProductSurfaceProvider } from '../../common';
import { createOfflineRegisterMode } from './offline-register-mode';

test('a prepared card does not hold the way back, but one whose outcome is unknown does', async () => {
  const { snapshot } = await openPreparedRegister();
  const { ticket, payload } = cashRequest('pos:card');
  await answeringDialogs(prepareNativeOfflineCard(snapshot, ticket, payload, 1250), ENABLE_OFFLINE);
  const mode = createOfflineRegisterMode();
  async function tryToReturn(button: string): Promise<boolean> {
    const asking = mode.confirmReturn();
    await settle();
    testDevice.dialogs.at(-1)?.press(button);
    await asking;
    return !mode.getState().isOn;
  }

  await mode.open();
  expect([await tryToReturn('Stay here'), await tryToReturn('Return to main app')]).toEqual([false, true]);

  for (const { intent } of await nativeCardRows()) await beginNativeCard(intent.id);
  await mode.open();
  expect(await tryToReturn('Return to main app')).toBe(false);
  expect(testDevice.dialogs.at(-1)?.title).toBe('Review device work');
  expect(mode.getState().isReturning).toBe(false);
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
