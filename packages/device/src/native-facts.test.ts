import { expect, test, vi } from 'vitest';
import { getDeviceInfoSnapshot } from './device-info';
import { readBuildConstants } from './native-facts';
import { device } from './platform';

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
