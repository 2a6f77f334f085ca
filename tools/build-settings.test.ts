import { buildSettings } from '@brivel/core';
import { expect, test, vi } from 'vitest';
import { buildSettingsFrom, settingNames } from './build-settings.cjs';

test('the tools know every setting that the app reads', () => {
  expect(settingNames()).toEqual(Object.keys(buildSettings));
});

test('nothing but settings gets from the environment into the app', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { NATIVE_BUILD_ID: _, ...settings } = buildSettingsFrom({
    BRIVEL_SERVICE_URL: 'https://shop.test/app/v2/',
    BRIVEL_SIGNING_PASSWORD: 'hunter2',
    BRIVEL_HOST_PORT: '1',
    SERVICE_URL: 'https://other.test/',
  });
  expect(settings).toEqual({ SERVICE_URL: 'https://shop.test/app/v2/' });
  expect(warn.mock.calls).toEqual([[expect.stringContaining('BRIVEL_SIGNING_PASSWORD is ignored')]]);
});

test.each([
  ['pk_own', 'pk_own'],
  ['', 'pk_customary'],
])('with our own publishable key set to %j, the app gets %s', (own, key) => {
  const env = { BRIVEL_STRIPE_PUBLISHABLE_KEY: own, STRIPE_PUBLISHABLE_KEY: 'pk_customary' };
  expect(buildSettingsFrom(env)).toMatchObject({ STRIPE_PUBLISHABLE_KEY: key });
});
