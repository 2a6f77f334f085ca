import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import { paymentCapability } from '../testing';
import {
  terminalReaderBlocksWindows,
  terminalReaderCanRelease,
  terminalReaderModeAfterConnectivityLoss,
  terminalReaderModeAfterConnectivityRestore,
  type TerminalReaderState,
} from './reader-modes';
import { filterStationPaymentCapabilities } from './station-rule';

test.each([
  ['its own station', ' Mesa_BRIVEL ', 1, 2, [1, 2, 3, 4]],
  ['another station', ' Mesa_BRIVEL ', 1, 3, [2, 3, 4]],
  ['another store', 'mesa', 2, 2, [2, 3, 4]],
  ['a tenant without a rule', 'acme', 9, null, [1, 2, 3, 4]],
  ['a rule that can’t be read', 'broken', 1, null, [2, 3, 4]],
])('Square hardware at %s', (_, tenant, storeId, stationId, ids) => {
  testDevice.buildConfig.SQUARE_HARDWARE_STATIONS = 'broken:1, mesa:1:2';
  const methods = [
    paymentCapability(1, 'Square Reader', { supportsCardPresent: true }),
    paymentCapability(2, 'Square keyed', { supportsManualCard: true }),
    paymentCapability(3, 'Card Reader', { supportsCardPresent: true }),
    paymentCapability(4, 'Cash', { supportsCash: true }),
  ];
  expect(filterStationPaymentCapabilities(methods, tenant, storeId, stationId).map(({ id }) => id)).toEqual(ids);
});

// Blocks the Windows register, may be released, mode after a loss, mode after a return.
test.each<[Partial<TerminalReaderState>, unknown[]]>([
  [{ outstandingOfflinePayments: 2 }, [true, false, 'APP_POS_OFFLINE', 'OFFLINE_FORWARDING']],
  [{ mode: 'APP_POS_ONLINE', offlineReady: false }, [true, true, 'RECOVERY_REQUIRED', 'APP_POS_ONLINE']],
  [{ mode: 'APP_POS_OFFLINE' }, [true, true, 'APP_POS_OFFLINE', 'OFFLINE_FORWARDING']],
  [{ mode: 'RECOVERY_REQUIRED' }, [true, false, 'APP_POS_OFFLINE', 'APP_POS_ONLINE']],
  [
    { mode: 'WINDOWS_PAYMENT', owner: 'PC', activePaymentAttemptId: 'a' },
    [false, false, 'WINDOWS_PAYMENT', 'READER_STANDBY'],
  ],
])('a shared reader with %j', (fields, expected) => {
  const idle = { mode: 'READER_STANDBY', owner: 'S710', outstandingOfflinePayments: 0, offlineReady: true } as const;
  const state = { ...idle, ...fields };
  expect([
    terminalReaderBlocksWindows(state),
    terminalReaderCanRelease(state),
    terminalReaderModeAfterConnectivityLoss(state, true),
    terminalReaderModeAfterConnectivityRestore(state),
  ]).toEqual(expected);
});
