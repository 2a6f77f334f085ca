import { failure, heldReply, inTurn, scriptAppService, settle, shown } from '@brivel/api/testing';
import { authStore, connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakeCardReader, testDevice } from '@brivel/device/testing';
import { NavigationContainer } from '@react-navigation/native';
import { act, render } from '@testing-library/react';
import type { ReactElement } from 'react';
import { beforeEach, describe, expect, test } from 'vitest';
import { createCardDeviceScreen, DeviceNetworkScreen, SetupTerminalScreen } from '.';
import { press } from '../../testing/controls';
import { stripeSetupBrowserUrl } from './stripe-connect/setup-address';
import { createStripeConnectFlow } from './stripe-connect/stripe-connect-flow';
import { loadPairingCheckpoint, pairingCheckpointKey } from './terminal-setup/pairing-checkpoint';

const SQUARE = 'payment-providers/square';
const ACCOUNTS = 'GET payment-gateway/client/stripe/accounts';
const shownText = () => document.body.textContent;

async function show(view: ReactElement) {
  const rendered = render(view, { wrapper: NavigationContainer });
  await act(settle);
  return rendered;
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

test.each([
  [' Retail ', 'Readers'],
  ['CANNABIS', 'Card reader settings are unavailable for cannabis.'],
  ['', 'Select a supported restaurant or retail store'],
])('the readers’ settings for the business type "%s"', async (businessType, text) => {
  await signInForTest({ businessType });
  const Gated = createCardDeviceScreen(() => 'Readers');
  await show(<Gated />);
  expect(shownText()).toContain(text);
});

test('the connection page tells a silent service from a lost network, and follows a new address', async () => {
  connectivityStore.setState({ serverReachable: false });
  await show(<DeviceNetworkScreen />);
  expect(shownText()).toMatch(/Brivel APIOffline.*Network transportConnected.*No IPv4 addresses detected/);

  testDevice.deviceInfo = { interfaces: [{ type: 'vpn', name: 'tun0', ipAddress: '10.8.0.2', isConnected: true }] };
  act(() => testDevice.changeNetwork({ isConnected: true, isInternetReachable: true }));
  await act(settle);
  expect(shownText()).toContain('Network · tun0 (active)10.8.0.2');
});

describe('the Stripe page', () => {
  test('lists each account once, and a list that failed is not an empty one', async () => {
    scriptAppService({ [ACCOUNTS]: ['A', 'B'], [`${ACCOUNTS}/standard`]: inTurn(failure(400, 'No.'), ['B', 'C']) });
    const flow = await shown(createStripeConnectFlow());
    expect(flow.getState().error).toContain('No.');
    await flow.load();
    expect(flow.getState()).toMatchObject({ error: null, accountIds: ['A', 'B', 'C'] });
  });

  test.each([
    [1, { title: 'Stripe Terminal SDK', message: 'Found 1 reader(s).' }],
    [2, { title: 'Error', message: 'Search 2 failed.' }],
  ])('goes on to Bluetooth, and reports only the last of %i failed searches', async (failures, dialog) => {
    const reader = createFakeCardReader();
    let searches = 0;
    reader.before = (name) =>
      name === 'discoverReaders' && ++searches <= failures
        ? { code: 'Failed', message: `Search ${searches} failed.` }
        : undefined;
    reader.configure({ tokenProvider: async () => 'token', logLevel: 'error' });
    await reader.initialize();
    testDevice.cardReader = reader;
    await createStripeConnectFlow().handleDiscoverReaders();
    expect(testDevice.dialogs).toMatchObject([dialog]);
    expect(reader.calls.filter(({ name }) => name === 'cancelDiscovering')).toHaveLength(2);
    expect(reader.connected).toBeNull();
  });

  test('hands the browser no credentials, and nothing over plain HTTP', () => {
    expect(stripeSetupBrowserUrl('https://jo:secret@pos.example:8443/app/?token=1#/home')).toBe(
      'https://pos.example:8443/app/#/settings/stripe-setup',
    );
    expect(() => stripeSetupBrowserUrl('http://pos.example')).toThrow('Stripe setup requires the Brivel website.');
  });
});

describe('pairing a terminal', () => {
  const CODE = { deviceCodeId: 'dc-1', code: 'KX42PL' };
  const production = () => ({
    [`GET ${SQUARE}/status/3`]: { environment: 'PRODUCTION' },
    [`POST ${SQUARE}/terminal/device-codes/3`]: CODE,
    [`GET ${SQUARE}/terminal/device-codes/3/dc-1`]: inTurn({}, { status: 'paired', deviceId: 'T7' }),
  });

  test('can go on after the store could not be asked', async () => {
    scriptAppService({
      [`GET ${SQUARE}/status/3`]: inTurn(failure(409, 'Square is busy.'), { environment: 'PRODUCTION' }),
    });
    await show(<SetupTerminalScreen />);
    expect(shownText()).toContain('Square is busy.');
    await press('Retry');
    expect(shownText()).not.toContain('Square is busy.');
    expect(shownText()).toContain('Create pairing code');
  });

  test('needs a station, and can be finished after the page was left', async () => {
    const service = scriptAppService(production());
    const { unmount } = await show(<SetupTerminalScreen />);
    await press('Create pairing code');
    expect(shownText()).toContain('Select an active station before pairing a terminal.');

    setActiveCashierSession({ stationId: 4, stationName: ' ' });
    await press('Create pairing code');
    expect(service.requests.filter(({ method }) => method === 'POST')).toMatchObject([
      { body: { stationId: 4, displayName: 'Brivel Station 4' } },
    ]);
    unmount();

    await show(<SetupTerminalScreen />);
    expect(shownText()).toContain('KX42PL');
    await press('Check pairing status');
    expect(shownText()).toContain('Not paired yet.');
    await press('Check pairing status');
    expect(shownText()).toContain('Device T7 is paired.');
  });

  test('gives another store no code that comes after the change to it', async () => {
    const late = heldReply();
    scriptAppService({ ...production(), [`POST ${SQUARE}/terminal/device-codes/3`]: late.reply });
    setActiveCashierSession({ stationId: 4 });
    await show(<SetupTerminalScreen />);
    await press('Create pairing code');
    await act(() => authStore.setStoreId(5));
    await act(() => late.release(CODE));
    expect(shownText()).not.toContain('KX42PL');
    expect(await loadPairingCheckpoint(5)).toBeNull();
  });

  const PAST = { deviceCodeId: 'dc-1', deviceCode: 'KX42PL', pairBy: '2020-01-01T00:00:00Z' };
  test.each([
    [JSON.stringify(PAST), 'EXPIRED', true],
    [JSON.stringify({ ...PAST, pairedDeviceId: 'T7', pairingStatus: 'PAIRED' }), 'PAIRED', true],
    [JSON.stringify({ ...PAST, pairBy: '1970-01-01T00:00:00Z' }), 'UNPAIRED', true],
    [JSON.stringify({ ...PAST, deviceCode: ' ' }), undefined, true],
    [JSON.stringify({ ...PAST, deviceCodeId: 1 }), undefined, false],
    ['{', undefined, false],
  ])('opens on %s as %s', async (stored, status, isKept) => {
    testDevice.stored.set(pairingCheckpointKey(3), stored);
    expect((await loadPairingCheckpoint(3))?.pairingStatus).toBe(status);
    expect(testDevice.stored.has(pairingCheckpointKey(3))).toBe(isKept);
  });
});
