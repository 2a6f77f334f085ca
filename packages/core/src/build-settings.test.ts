import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test } from 'vitest';
import { activateDemoApiRuntime, apiRuntimeConfig, restoreProductionApiRuntime } from './account';
import { mobileBuildConfig, supportsTapToPay } from './mobile-build-config';

beforeEach(restoreProductionApiRuntime);

test('the addresses switch to the demo service and back, and the registry follows the service by default', () => {
  Object.assign(testDevice.buildConfig, {
    SERVICE_URL: ' https://pos.test/app/v2 ',
    DEMO_SERVICE_URL: 'https://demo.test/app/v2/',
    DEMO_TENANT_REGISTRY_URL: 'https://demo.test/registry/',
  });
  activateDemoApiRuntime();
  expect(apiRuntimeConfig).toMatchObject({
    baseUrl: 'https://demo.test/app/v2/',
    tenantApi: 'https://demo.test/registry/',
  });
  restoreProductionApiRuntime();
  expect(apiRuntimeConfig).toMatchObject({
    baseUrl: 'https://pos.test/app/v2/',
    tenantApi: 'https://pos.test/app/v2/',
  });
});

test.each([undefined, ' ', 'HTTPS://service.invalid/app/v2//'])('%j is no isolated demo service', (address) => {
  testDevice.buildConfig.DEMO_SERVICE_URL = address;
  expect(activateDemoApiRuntime).toThrow('This app build does not have an isolated demo service configured.');
  expect(apiRuntimeConfig.baseUrl).toBe('https://service.invalid/app/v2/');
});

test('a feature is on unless the native build, or else a setting, turns it off', () => {
  expect([supportsTapToPay(true), supportsTapToPay(false)]).toEqual([true, false]);
  Object.assign(testDevice.buildConfig, { PASSKEYS_ENABLED: 'FALSE', GOOGLE_PAY_ENABLED: 'false' });
  testDevice.nativeModules.set('BrivelBuildConfig', { tapToPayEnabled: false, googlePayEnabled: true });
  expect(supportsTapToPay(true)).toBe(false);
  expect(mobileBuildConfig).toMatchObject({
    passkeysEnabled: false,
    googlePayEnabled: true,
    googleSignInEnabled: true,
  });
});
