import { chooseSingleStoreId, requiresStoreSelection } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test } from 'vitest';
import { failure, scriptAppService } from '../testing';
import { onboardingRepository } from '.';

beforeEach(resetCoreState);

const ASSUMED = { status: { onboardingComplete: true }, stale: true };

test('the access status is asked for only once there is a tenant', async () => {
  const service = scriptAppService({ 'GET tenant-access/status?storeId=3': { onboardingComplete: false } });
  expect(await onboardingRepository.fetchAccessStatus(3)).toEqual(ASSUMED);
  expect(service.sent()).toEqual([]);

  await signInForTest();
  expect(await onboardingRepository.fetchAccessStatus(3)).toEqual({
    status: { onboardingComplete: false },
    stale: false,
  });
});

test('the boot gate gets its inputs when the service refuses', async () => {
  scriptAppService({
    'GET tenant-access/status': failure(403),
    'GET store': failure(403),
    'GET account-settings': failure(403),
    'GET legal/policies/active?locale=en-US': { bundleVersion: 'v2' },
    'GET legal/policies/acceptance-status?locale=en-US': failure(403),
  });
  await signInForTest();
  expect(await onboardingRepository.fetchAccessStatus(null)).toEqual(ASSUMED);
  expect(await onboardingRepository.fetchStores()).toEqual([]);
  expect(await onboardingRepository.fetchBasicInfo()).toBeNull();
  expect(await onboardingRepository.fetchLegalGate()).toEqual({ bundle: null, status: null });
});

test("a business with one store isn't asked for it at each start because the list has its id as a text", async () => {
  scriptAppService({ 'GET store': [{ id: '7' }, { id: null }, null] });
  await signInForTest();
  const stores = await onboardingRepository.fetchStores();
  expect([chooseSingleStoreId(stores), requiresStoreSelection(stores, 7)]).toEqual([7, false]);
});

test('an acceptance carries the answer to the disclosures, and its refusal reaches the caller', async () => {
  const service = scriptAppService({ 'POST legal/policies/acceptance': failure(409, 'The policy has changed.') });
  await signInForTest();
  await expect(onboardingRepository.acceptLegalPolicy('v2', false)).rejects.toThrow('The policy has changed.');
  expect(service.requests[0]?.body).toMatchObject({ bundleVersion: 'v2', locale: 'en-US', acceptedDisclosures: false });
});

test('a flag is set by exactly "true"', async () => {
  await onboardingRepository.completeOnboardingProfile();
  testDevice.stored.set('brivel_mobile_setup_wizard_complete', 'TRUE');
  expect(await onboardingRepository.getCompletionFlags()).toEqual({ profileComplete: true, setupComplete: false });
});
