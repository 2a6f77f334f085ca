/*
 * Runs the guest repository against a scripted app service, checking both what it returns and
 * which requests it sends. Most cases concern values that are easily confused: 0 and missing, a
 * refusal and an empty answer. State is reset and a user signed in before each test.
 */
import { failure, scriptAppService } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { guestCrmRepository } from './guest-repository';

const CAPABILITIES = 'GET cannabis-compliance/stores/3/capabilities';
const VALIDATION = 'POST cannabis-compliance/medical-card-validations';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

// The limit prefers remaining with ??, so 0 stays 0; with || it would fall through to 425. The
// capability DAV2I is accepted, yet the result names the provider RLD.
test('a patient with nothing left has a limit of 0, not the card’s whole limit', async () => {
  const service = scriptAppService({
    [CAPABILITIES]: { effectiveProvider: 'DAV2I' },
    [VALIDATION]: { limit: 425, remaining: 0, usedLast90Days: 425, patientExpirationDate: '20270131' },
  });
  expect(await guestCrmRepository.lookupCannabisMedicalCard(' M-1 ', 3)).toEqual({
    provider: 'RLD',
    cardType: null,
    cardLimit: 0,
    usedLast90Days: 425,
    remaining: 0,
    expirationDate: '20270131',
  });
  // The id went in as " M-1 " and must leave without its spaces.
  expect(service.requests.at(-1)?.body).toEqual({ storeId: 3, medicalCannabisCardId: 'M-1' });
});

// The two rows fail differently: "rld" doesn't match because case counts, and the 403 is caught
// and treated as no setup. Both end in the same message.
test.each([{ effectiveProvider: 'rld' }, failure(403)])(
  'no card is sent without a regulator setup (%#)',
  async (reply) => {
    const service = scriptAppService({ [CAPABILITIES]: reply });
    await expect(guestCrmRepository.lookupCannabisMedicalCard('M-1', 3)).rejects.toThrow('Complete DAV2I setup');
    // Only the capabilities were asked for, so the card number never left the app.
    expect(service.sent()).toEqual([CAPABILITIES]);
  },
);

// The setup is accepted here and the second request is answered, so the error has to come from the
// null reply itself.
test('an empty answer does not make a card valid', async () => {
  scriptAppService({ [CAPABILITIES]: { effectiveProvider: 'RLD' }, [VALIDATION]: null });
  await expect(guestCrmRepository.lookupCannabisMedicalCard('M-1', 3)).rejects.toThrow('Unable to verify');
});

test('rewards are kept, a balance is always asked for, and a missing one is not 0', async () => {
  const balance = 'GET loyalty/customers/9/balance?storeId=3';
  const service = scriptAppService({ 'GET reward/getAll': [{ id: 1 }], [balance]: { balance: 40 } });
  await guestCrmRepository.fetchRewards();
  expect(await guestCrmRepository.fetchRewards()).toEqual([{ id: 1 }]);
  expect(await guestCrmRepository.fetchLoyaltyBalance(9, 3)).toEqual({ balance: 40 });
  // The answer changes between two calls for the same guest; a kept balance would still show 40.
  service.script[balance] = {};
  expect(await guestCrmRepository.fetchLoyaltyBalance(9, 3)).toEqual({ balance: null });
  // Two calls for rewards made one request, two calls for the balance made two.
  expect(service.sent()).toEqual(['GET reward/getAll', balance, balance]);
});

test('a gift and a reservation are redeemed against the order', async () => {
  const service = scriptAppService();
  await guestCrmRepository.redeemAssignedOffer(6, 41);
  await guestCrmRepository.commitRedemption(7, 41);
  expect(service.requests).toMatchObject([
    { method: 'POST', path: 'customer-growth/offers/6/redeem', body: { orderId: 41 } },
    { method: 'POST', path: 'loyalty/redemptions/7/commit', body: { orderId: 41 } },
  ]);
});
