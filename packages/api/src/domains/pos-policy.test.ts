/*
 * Checks what the register's policy requests put in their bodies and idempotency keys, using a
 * scripted service that records them.
 */
import { expect, test } from 'vitest';
import { scriptedService } from '../testing';
import { createPosPolicyDomain } from './pos-policy';

test('a discount override is always one of an order’s discount, under the caller’s key', async () => {
  const { client, requests } = scriptedService();
  // The type is deliberately the wrong one, 'OTHER', to show that the domain replaces it.
  const request = {
    cashierId: 1,
    storeId: 3,
    amount: 5,
    reason: 'Regular',
    transactionType: 'OTHER',
    requestKey: 'r1',
  };
  await createPosPolicyDomain(client).requestDiscountOverride(request);
  expect(requests).toMatchObject([
    { body: { transactionType: 'DISCOUNT', entityType: 'ORDER' }, headers: { 'x-idempotency-key': 'r1' } },
  ]);
});

test('two lounge check-ins of one guest are two visits', async () => {
  const { client, requests } = scriptedService();
  const policy = createPosPolicyDomain(client);
  // Identical calls made at once are the hardest case: merging them or sharing a key would lose a
  // visit.
  await Promise.all([policy.checkInLoungeMember(5, 3), policy.checkInLoungeMember(5, 3)]);
  const keys = requests.map(({ headers }) => headers['x-idempotency-key']);
  expect(new Set(keys).size).toBe(2);
  // The key in each body must equal the one in its own header.
  expect(requests.map(({ body }) => body)).toEqual(keys.map((requestKey) => ({ storeId: 3, requestKey })));
});
