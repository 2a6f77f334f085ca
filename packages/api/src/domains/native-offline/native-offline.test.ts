/*
 * Checks that the three offline uploads carry the caller's record with the token added, each under
 * its own idempotency key. The records are built by spreading, from seller to episode to sale to
 * cash and card, so a field changed early reaches the later ones. A scripted service keeps the
 * requests, which are then compared whole.
 */
import { expect, test } from 'vitest';
import { checkoutPayloadForTest, scriptedService } from '../../testing';
import { createNativeOfflineDomain } from './native-offline';
import type { NativeCardEvidence, NativeCashEvidence } from './offline-sales.types';

test('every upload goes under its record’s own key; only the episode’s version becomes text', async () => {
  const seller = { deviceId: 'd', storeId: 3, cashierId: 7, stationId: 1, businessType: 'restaurant' };
  // The version is a number here and is expected as the text "1" in the acknowledgement alone.
  const episode = { ...seller, activationId: 'offline-1', grantId: 'g', acknowledgementVersion: 1, acknowledgedAt: 5 };
  const payload = { ...checkoutPayloadForTest(), currencyCode: 'USD' };
  const cashEvidence: NativeCashEvidence = {
    currencyCode: 'USD',
    captureMode: 'OFFLINE_DEFERRED',
    schemaVersion: 1,
    saleMode: 'ADULT_USE',
    customerId: null,
    customer: null,
    medicalCardId: null,
    medicalUnits: 0,
    balanceAuthoritative: false,
    cachedRemainingUnits: null,
    cachedUsedUnits: null,
    balanceCheckedAt: null,
    tipAmount: 0,
    receiptSnapshot: payload,
  };
  // Holds the episode twice: spread over the top level and nested whole.
  const cardEvidence: NativeCardEvidence = {
    ...episode,
    episode,
    businessType: 'restaurant',
    currencyCode: 'USD',
    processingFeeCents: 0,
    applicationFeeCents: 20,
    feePolicyVersion: 'v1',
    policySnapshotId: 4,
  };
  const sale = { ...episode, clientSaleId: 's', capturedAt: 6, amountCents: 900, payload };
  // 1000 cents tendered less the 900 of the sale gives 100 in change.
  const cash = {
    ...sale,
    idempotencyKey: 'cash-1',
    cashTenderedCents: 1000,
    changeDueCents: 100,
    evidence: cashEvidence,
  };
  const charge = { stripePaymentIntentId: 'pi', paymentCorrelationId: 'c', currencyCode: 'USD', processingFeeCents: 0 };
  const card = { ...sale, ...charge, idempotencyKey: 'pos:1', evidence: cardEvidence };
  const { client, requests } = scriptedService();
  const offline = createNativeOfflineDomain(client);

  await offline.acknowledge(episode, 'grant-token');
  await offline.recordCash(cash, 'grant-token');
  await offline.recordCard(card, 'grant-token');

  // Comparing the whole list also fixes the order of the calls. In the cash and card bodies the
  // version copied from the episode stays a number.
  expect(requests.map(({ headers, body }) => [headers['x-idempotency-key'], body])).toEqual([
    ['offline-1', { ...episode, acknowledgementVersion: '1', authorizationToken: 'grant-token' }],
    ['cash-1', { ...cash, authorizationToken: 'grant-token' }],
    ['pos:1', { ...card, authorizationToken: 'grant-token' }],
  ]);
});
