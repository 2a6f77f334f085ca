/*
 * Checks that each seeded dispensary guest carries enough data for the cashier checkout payload to
 * be built, in the sale mode that fits the guest's customer type.
 */
import { buildCashierCheckoutPayload } from '@brivel/payments';
import { storeSnapshot, ticketWith } from '@brivel/payments/testing';
import { expect, test } from 'vitest';
import { seedGuests } from './guests';

test.each(seedGuests('cannabis', Date.now()))('the dispensary can sell to $firstName', (rawGuest) => {
  const ticket = ticketWith({
    selectedGuest: { id: rawGuest.id, displayName: '', loyaltyPoints: null, rawGuest },
    cannabisSaleMode: rawGuest.userOtherInfoModel?.customerType === 'Medical' ? 'MEDICAL' : 'ADULT_USE',
  });
  expect(buildCashierCheckoutPayload(storeSnapshot({ businessType: 'cannabis' }), ticket).customerId).toBe(rawGuest.id);
});
