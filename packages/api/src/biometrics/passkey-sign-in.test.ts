/*
 * Runs passkey enrolment and sign-in from end to end against a scripted service and a fake device
 * facility. The tests read the recorded requests to see what was sent and in which order, and the
 * thrown errors to see which stage failed. They also cover what the device offers and the tenant's
 * switch. Core state and the loaded facility outlive a single test, so both are reset before each
 * one.
 */
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { failure, scriptAppService } from '../testing';
import { forgetPasskeyFacility, getMobileBiometricCapability } from './capability';
import { authenticateMobileBiometric, enrollMobileBiometric, readBiometricToken } from './passkey-sign-in';
import { isMobileBiometricEnabledForTenant } from './tenant-switch';

/**
 * An Android device with a sensor and a finger enrolled, the state in which fingerprint sign-in
 * can be available.
 */
const finger = { hasFingerprintHardware: true, isFingerprintReady: true };

/** Its credential shows what it was asked. */
const passkeys = {
  // create and get return their options inside the credential, so the body of the verify request
  // reveals what the device was given.
  isSupported: async () => true,
  create: async (options: object) => ({ created: options }),
  get: async (options: object) => ({ signed: options }),
};

beforeEach(() => {
  resetCoreState();
  // The facility is loaded once and then kept, so without this a test would go on using the fake
  // of the test before it.
  forgetPasskeyFacility();
  testDevice.passkeys = passkeys;
  testDevice.buildConfig.PASSKEY_RP_ID = 'brivel.test';
});

describe('what the device offers', () => {
  test.each([
    ['supported', true, passkeys, finger],
    ['supported', false, passkeys, { ...finger, isFingerprintReady: null }],
    ['supported', false, passkeys, null],
    ['unsupported', false, { ...passkeys, isSupported: async () => false }, finger],
    ['check-failed', false, { ...passkeys, isSupported: () => Promise.reject(new Error('no')) }, finger],
    ['module-unavailable', false, null, finger],
  ])('%s, available: %s (%#)', async (passkeySupportStatus, available, facility, deviceInfo) => {
    // The device itself always has a ready finger here. The row that passes null must still come
    // out as not available, which shows that null is taken as the answer and the device isn't
    // asked.
    testDevice.passkeys = facility;
    testDevice.deviceInfo = finger;
    expect(await getMobileBiometricCapability(deviceInfo)).toMatchObject({ passkeySupportStatus, available });
  });

  test('a facility that failed to load is not tried again', async () => {
    // Only the first load throws. A second try would reach the working fake and give "supported",
    // so "module-unavailable" below proves that the failure was remembered.
    vi.spyOn(device, 'loadPasskeys').mockImplementationOnce(() => {
      throw new Error('missing');
    });
    await getMobileBiometricCapability();
    expect((await getMobileBiometricCapability()).passkeySupportStatus).toBe('module-unavailable');
  });

  test('a build without passkeys asks nothing of the service', async () => {
    testDevice.buildConfig.PASSKEYS_ENABLED = 'false';
    const service = scriptAppService();
    expect((await getMobileBiometricCapability()).passkeySupportStatus).toBe('disabled');
    // The refusal has to come before the options request, which the empty list of sent requests
    // confirms.
    await expect(authenticateMobileBiometric({})).rejects.toThrow('not available on this device build');
    expect(service.sent()).toEqual([]);
  });
});

describe('the tenant’s switch', () => {
  test('signed out, the default answers without a request', async () => {
    const service = scriptAppService();
    // The first name has blanks, capitals and a suffix, yet gets the same default, false, as the
    // plain rcv93bmtle in the table below.
    expect(await Promise.all([' RCV93BMTLE_brivel ', 'acme'].map(isMobileBiometricEnabledForTenant))).toEqual([
      false,
      true,
    ]);
    expect(service.sent()).toEqual([]);
  });

  // ' YES ' and 0 each overrule their tenant's default. 'maybe' can't be read as a yes or no and
  // the 404 brings no value, so both fall back to the default: false for rcv93bmtle, true for
  // acme.
  test.each([
    ['rcv93bmtle', { value: ' YES ' }, true],
    ['acme', { value: 0 }, false],
    ['rcv93bmtle', { value: 'maybe' }, false],
    ['acme', failure(404), true],
  ])('signed in to %s, the reply %j gives %s', async (tenant, reply, enabled) => {
    await signInForTest({ tenant });
    scriptAppService({ 'GET configuration/getByParameter/mobileBiometricEnabled': reply });
    expect(await isMobileBiometricEnabledForTenant()).toBe(enabled);
  });
});

// The service names the relying party but leaves out its id. The credential shows that the device
// got the name 'Cafe' together with the id from the build's setting, and the challenge unchanged.
test('enrolment hands the service’s challenge to the device and the new passkey back', async () => {
  await signInForTest();
  const { requests } = scriptAppService({
    'POST biometric/registration/options': { challengeId: 'c1', options: { challenge: 'abc', rp: { name: 'Cafe' } } },
    'POST biometric/registration/verify': { credentialId: 'p1' },
  });
  expect(await enrollMobileBiometric({ userId: 7, storeId: null })).toEqual({ credentialId: 'p1' });

  const deviceName = expect.stringMatching(/^Brivel android \(.{12}\)$/);
  const common = { tenant: 'acme', platform: 'mobile', storeId: null, deviceName };
  const credential = { created: { challenge: 'abc', rp: { name: 'Cafe', id: 'brivel.test' } } };
  // Only the options request carries the user's id; the verify request refers to the attempt by
  // challengeId.
  expect(requests.map(({ body }) => body)).toEqual([
    { ...common, userId: 7 },
    { ...common, challengeId: 'c1', credential },
  ]);
});

// Nobody is signed in, so the tenant is sent as null. The blank rpId is replaced by the build's id
// before the device is asked, and the token ' k ' comes back trimmed.
test('a passkey stands in for the PIN', async () => {
  const { requests } = scriptAppService({
    'POST biometric/pin-replacement/options': { challengeId: 'c1', options: { rpId: ' ' } },
    'POST biometric/pin-replacement/verify': { jwttoken: ' k ' },
  });
  const reply = await authenticateMobileBiometric({ email: 'jo@cafe.test', pinReplacement: true });
  expect(readBiometricToken(reply)).toBe('k');
  expect(requests.map(({ body }) => body)).toEqual([
    { tenant: null, platform: 'mobile', email: 'jo@cafe.test', purpose: 'pin_replacement' },
    { tenant: null, platform: 'mobile', challengeId: 'c1', credential: { signed: { rpId: 'brivel.test' } } },
  ]);
});

describe('a sign-in that fails', () => {
  const OPTIONS = 'POST biometric/authentication/options';
  const challenge = { challengeId: 'c1', options: { challenge: 'secret-challenge' } };

  // The first row has no code but a status, so the code becomes HTTP_403 and the message is the
  // service's. In the second the service answers with nothing, and the check of the options
  // refuses that. The third passes the prompt and fails only at verification.
  test.each([
    [{ [OPTIONS]: failure(403, 'Off.') }, { stage: 'authentication-options', code: 'HTTP_403', message: 'Off.' }],
    [{ [OPTIONS]: undefined }, { message: 'The biometric server returned invalid passkey options.' }],
    [
      { [OPTIONS]: challenge, 'POST biometric/authentication/verify': failure(400) },
      { stage: 'authentication-verify', httpMethod: 'POST', httpStatus: 400 },
    ],
  ])('says where (%#)', async (script, expected) => {
    scriptAppService(script);
    await expect(authenticateMobileBiometric({ userId: 7 })).rejects.toMatchObject(expected);
  });

  test('at the prompt verifies nothing, and tells only the challenge’s length', async () => {
    // The rejection is a plain object with neither name nor stack. That yields the name
    // PasskeyError and a stack ending in the cause's code.
    testDevice.passkeys = { ...passkeys, get: () => Promise.reject({ error: 'UserCancelled', message: 'Cancelled.' }) };
    const service = scriptAppService({ [OPTIONS]: challenge });
    const error = await authenticateMobileBiometric({ userId: 7 }).catch((thrown: unknown) => thrown);
    expect(error).toMatchObject({
      stage: 'credential-get',
      code: 'UserCancelled',
      originalErrorName: 'PasskeyError',
      detail: expect.stringContaining('"challengeLength":16'),
      stack: expect.stringMatching(/\nCause code: UserCancelled$/),
    });
    // 'secret-challenge' has 16 characters; the detail may tell that number but not the text.
    expect(JSON.stringify(error)).not.toContain('secret-challenge');
    // Only the options request went out, so a cancelled prompt ends the flow before verification.
    expect(service.sent()).toEqual([OPTIONS]);
  });
});
