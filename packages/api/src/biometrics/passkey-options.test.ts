/*
 * Checks that a relying party id from the service is kept, and that a missing or blank one is
 * filled from the build's setting.
 */
import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import { prepareNativePasskeyOptions } from './passkey-options';

test.each([
  ['brivel.test', 'get', { rpId: 'cafe.test' }, { rpId: 'cafe.test' }],
  ['brivel.test', 'create', { rp: { id: 'cafe.test' } }, { rp: { id: 'cafe.test' } }],
  ['brivel.test', 'create', {}, { rp: { name: 'Brivel', id: 'brivel.test' } }],
  ['', 'get', { rpId: ' ' }, {}],
  ['', 'create', { rp: { name: 'Cafe', id: '' } }, { rp: { name: 'Cafe' } }],
] as const)('a build for "%s" asks the device to %s with %j completed', (ownId, kind, options, completed) => {
  testDevice.buildConfig.PASSKEY_RP_ID = ownId;
  // Strict equality also tells an absent key from one set to undefined, so with no id on either
  // side the key itself must be gone.
  expect(prepareNativePasskeyOptions(options, kind)).toStrictEqual(completed);
});
