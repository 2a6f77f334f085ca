import { expect, test, vi } from 'vitest';
import { getDeviceInfoSnapshot } from './device-info';
import { readBuildConstants, readDeviceInfo } from './native-facts';
import { device } from './platform';

test('device information of the wrong type counts as missing', () => {
  const answer = {
    model: 'S700',
    isStripeReader: 'false',
    interfaces: [null, { type: 'wifi', ipAddress: '10.0.0.2' }],
  };
  expect(readDeviceInfo(answer)).toEqual({
    model: 'S700',
    interfaces: [{ type: 'wifi', name: '', ipAddress: '10.0.0.2', isConnected: false }],
  });
  expect(readDeviceInfo(undefined)).toBeNull();
});

test('a failing device tells nothing', async () => {
  vi.spyOn(device.deviceInfo, 'snapshot').mockRejectedValue(new Error('native crash'));
  expect(await getDeviceInfoSnapshot()).toBeNull();
});

test("a native module's members get the names of the build settings", () => {
  const module = { placesAndroidSha1: 'ab', tapToPayEnabled: false, SERVICE_URL: 'u', distribution: null, call() {} };
  expect(readBuildConstants(module)).toEqual({
    PLACES_ANDROID_SHA1: 'ab',
    TAP_TO_PAY_ENABLED: 'false',
    SERVICE_URL: 'u',
  });
});
