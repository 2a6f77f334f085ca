import { expect, test } from 'vitest';
import type { ApiClient, ApiSession } from '../client';
import { type Script, scriptedService } from '../testing';
import { createCatalogDomain } from './catalog';
import { createLoyaltyDomain } from './loyalty';
import {
  createAdminUserSetupDomain,
  createOnboardingDomain,
  createSetupWizardDomain,
  createWorkspaceSetupDomain,
} from './onboarding';
import { createWorkspaceDomain } from './workspace';

const SOUTH = { tenantName: 'south', bearerToken: 's' };
const AWARD = { orderId: 7, pointsEarned: 5 };
const REPLIES: Script = { 'GET user/owner-setup': { required: false }, 'GET user/profile': { id: 3 } };

/** The session changes while the reply to the `count`th request is open. */
function changingAt(count: number, change: ApiSession) {
  const service = scriptedService(REPLIES);
  const north = { tenantName: 'north', bearerToken: 'n' };
  Object.assign(service.adapter, {
    getSession: () => (service.requests.length < count ? north : { ...north, ...change }),
  });
  return service;
}

test.each<[string, number, (client: ApiClient) => Promise<unknown>]>([
  ['onboarding', 1, (client) => createOnboardingDomain(client).completeOnboarding({ businessName: 'North' })],
  ['the wizard', 1, (client) => createSetupWizardDomain(client).persistSetupWizard({ storeId: 1, taxRate: '8' })],
  ['the first station', 1, (client) => createWorkspaceSetupDomain(client).ensureStationForStore(1)],
  [
    "the admin's setup",
    3,
    (client) => createAdminUserSetupDomain(client).setupAdminUser({ firstName: 'A', lastName: 'B', pin: '123456' }),
  ],
  ['an award of points', 1, (client) => createLoyaltyDomain(client).awardPosOrderPoints(AWARD)],
])('%s sends nothing to the next business', async (_, count, operation) => {
  const { client, requests } = changingAt(count, SOUTH);
  await expect(operation(client)).rejects.toThrow('The signed-in session changed.');
  expect(requests).toHaveLength(count);
});

test('a bulk update lists the remaining products as failed', async () => {
  const { client, requests } = changingAt(4, SOUTH);
  const productIds = [11, 12, 13, 14, 15, 16];
  const request = { productIds, storeId: 1, availableQuantity: 2, reason: 'Weekly stock count', requestKey: 'k' };
  const { failed } = await createCatalogDomain(client).bulkUpdateCannabisProducts(request);
  expect(failed.map(({ productId }) => productId)).toEqual(expect.arrayContaining([15, 16]));
  expect(requests).toHaveLength(4);
});

test("another cashier doesn't stop an award from being reconciled", async () => {
  const { client } = changingAt(1, { cashierId: 8 });
  expect(await createLoyaltyDomain(client).awardPosOrderPoints(AWARD)).toMatchObject({ method: 'RECONCILED' });
});

test("one's own contact details say that the account changed", async () => {
  const { client } = changingAt(2, SOUTH);
  const saved = createWorkspaceDomain(client).completeOwnContact({ emailId: 'a@north.test' });
  await expect(saved).rejects.toThrow('Your account changed. Please try again.');
});
