/*
 * Checks marketing calls through a scripted service that records requests and gives prepared
 * answers. The first two tests look at the bodies, methods and paths that the marketing domain
 * sends; the others take the store selection through refused input, success and failed answers.
 */
import { expect, test } from 'vitest';
import { failure, scriptedService } from '../../testing';
import { createMarketingDomain } from './marketing';
import { synchronizeMarketingStore } from './store-selection';

const SELECT = 'POST dashboard/auth/store/select';

test('an offer is resolved with only the keys that were given', async () => {
  const service = scriptedService();
  const marketing = createMarketingDomain(service.client);
  await marketing.resolvePersonalOffer('A1', 3, undefined, null, null);
  // Order type 0 must survive, since only null and undefined count as absent.
  await marketing.resolvePersonalOffer('A1', 3, 'QR_SCAN', 0, 8, true);
  expect(service.requests.map(({ body }) => body)).toEqual([
    { code: 'A1', storeId: 3, source: 'LOOKUP' },
    { code: 'A1', storeId: 3, source: 'QR_SCAN', orderTypeId: 0, productId: 8, configurationOnly: true },
  ]);
});

test('a campaign is created until it has an id', async () => {
  const service = scriptedService();
  // An id of 0 means not yet stored, so that draft is posted, while 12 is put to its own path.
  for (const id of [0, 12]) await createMarketingDomain(service.client).saveCampaign({ id });
  expect(service.sent()).toEqual(['POST marketing/platform/campaigns', 'PUT marketing/platform/campaigns/12']);
});

test('a store is selected without an idempotency key, and no request is made for what is no store', async () => {
  const service = scriptedService({ [SELECT]: { selectedStoreId: 3 } });
  for (const storeId of [0, 1.5, null])
    await expect(synchronizeMarketingStore(service.client, storeId)).rejects.toThrow('Choose a restaurant');
  await synchronizeMarketingStore(service.client, 3);
  // The one request comes from the call with store 3; the three refused values sent nothing.
  expect(service.sent()).toEqual([SELECT]);
  expect(service.requests[0]?.headers).not.toHaveProperty('x-idempotency-key');
});

// Only a denial is reworded, so the 500 keeps its own message. A reply that names store 4, or
// none, fails although the request itself went through.
test.each([
  ['a 403', failure(403), 'cannot access this restaurant'],
  ['a named denial', failure(400, 'STORE_ACCESS_DENIED: 3'), 'cannot access this restaurant'],
  ['another failure', failure(500, 'Try later.'), 'Try later.'],
  ['another store', { selectedStoreId: 4 }, 'Could not confirm'],
  ['an empty reply', undefined, 'Could not confirm'],
])('a selection answered with %s fails', async (_, answer, message) => {
  await expect(synchronizeMarketingStore(scriptedService({ [SELECT]: answer }).client, 3)).rejects.toThrow(message);
});
