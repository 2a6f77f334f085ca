import { inTurn, settle } from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, describe, expect, test } from 'vitest';
import { openStripeDeviceSettings } from '.';
import { startApp, taken, TOKEN } from '../testing/start-app';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 2 });
});

describe('the reader is started', () => {
  test('on a tablet only for waiting payments, and only with a connection', async () => {
    const idle = await startApp();
    expect(idle.reader.isInitialized()).toBe(false);
    await idle.reconcile.enqueue(taken());
    idle.stop();

    connectivityStore.setState({ networkConnected: false });
    const { reader } = await startApp();
    expect(reader.isInitialized()).toBe(false);
    connectivityStore.setState({ networkConnected: true });
    await settle();
    expect(reader.isInitialized()).toBe(true);
  });

  test("for the card ledger's sales, which it uploads only then", async () => {
    const { reader } = await startApp({}, { hasSalesOnReader: true });
    expect(reader.isInitialized()).toBe(true);
  });

  test.each([async () => 'own', null])(
    "on a smart reader at once, if it serves tokens, with the reader's very provider (%#)",
    async (hostTokenProvider) => {
      testDevice.deviceInfo = { isStripeReader: true };
      connectivityStore.setState({ networkConnected: false });
      const { reader, terminal } = await startApp({}, { hostTokenProvider });
      const servesTokens = hostTokenProvider !== null;
      expect(terminal.getTerminalService()?.getConfig().discoveryMethod).toBe('appsOnDevices');
      expect([reader.isInitialized(), reader.settings?.tokenProvider === hostTokenProvider]).toEqual([
        servesTokens,
        servesTokens,
      ]);
    },
  );

  test('once for all who ask, and again after a failure', async () => {
    const { reader, terminal } = await startApp({ [TOKEN]: inTurn({ secret: '' }, { secret: 'pst_1' }) });
    const ensure = () => terminal.ensureStripeTerminalInitialized();
    await expect(Promise.all([ensure(), ensure()])).rejects.toThrow('No Stripe Terminal connection token returned.');
    await Promise.all([ensure(), ensure()]);
    await ensure();
    expect(reader.calls).toHaveLength(2);
  });
});

test("the reader's settings open by its module, else by the link if the build has one", async () => {
  expect(await openStripeDeviceSettings()).toBe(false);
  testDevice.buildConfig.READER_SETTINGS_URL = 'reader://settings';
  testDevice.deviceInfoOperations = { openStripeDeviceSettings: async () => false };
  expect(await openStripeDeviceSettings()).toBe(false);
  testDevice.deviceInfoOperations = { openStripeDeviceSettings: () => Promise.reject(new Error('No activity')) };
  expect([await openStripeDeviceSettings(), testDevice.openedLinks]).toEqual([true, ['reader://settings']]);
});
