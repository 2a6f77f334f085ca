import {
  brivelApi,
  readLoyaltyBalance,
  readLoyaltyPreview,
  readMedicalCardValidation,
  readRewardRows,
  type GuestCheckInRequest,
  type Id,
  type LoyaltyReservationRequest,
  type OnlineOrderingBanRequest,
} from '@brivel/api';
import type { LoyaltyPreviewRequest } from '@brivel/sale-rules';

export interface MedicalCardLookup {
  readonly provider: 'RLD';
  readonly cardType: string | null;
  /** What may still be bought, where the regulator says so; else the card's whole limit. */
  readonly cardLimit: number | null;
  readonly usedLast90Days: number | null;
  readonly remaining: number | null;
  /** Read it with `parseBiotrackDate`. */
  readonly expirationDate: string | null;
}

async function lookupCannabisMedicalCard(cardId: string, storeId: number): Promise<MedicalCardLookup> {
  // A store whose setup can't be read is told the same as one without a setup.
  const capabilities = await brivelApi.cannabisCompliance.capabilities(storeId).catch(() => null);
  const provider = capabilities?.effectiveProvider;
  if (provider !== 'RLD' && provider !== 'DAV2I') {
    throw new Error('Complete DAV2I setup before validating a medical card.');
  }

  const card = readMedicalCardValidation(await brivelApi.cannabisCompliance.validateMedicalCard(storeId, cardId));
  return {
    provider: 'RLD',
    cardType: card.cardType,
    cardLimit: card.remaining ?? card.limit,
    usedLast90Days: card.usedLast90Days,
    remaining: card.remaining,
    expirationDate: card.caregiverExpirationDate ?? card.patientExpirationDate,
  };
}

/** A guest's points, rewards, medical card, ban and check-in. Every failure reaches the caller. */
export const guestCrmRepository = {
  fetchLoyaltyBalance: (guestId: number, storeId?: number | null) =>
    brivelApi.loyalty.fetchBalance(guestId, storeId).then(readLoyaltyBalance),
  fetchRewards: () => brivelApi.loyalty.fetchRewards().then(readRewardRows),
  previewLoyaltyCheckout: (request: LoyaltyPreviewRequest) =>
    brivelApi.loyalty.previewCheckout(request).then(readLoyaltyPreview),
  redeemAssignedOffer: (assignmentId: number, orderId: number) =>
    brivelApi.loyalty.redeemAssignedOffer(assignmentId, orderId),
  reserveRedemption: (request: LoyaltyReservationRequest) => brivelApi.loyalty.reserveRedemption(request),
  commitRedemption: (redemptionId: Id, orderId: number) =>
    brivelApi.loyalty.commitRedemption(redemptionId, { orderId }),
  lookupCannabisMedicalCard,
  setCustomerOnlineOrderingBan: (request: OnlineOrderingBanRequest) =>
    brivelApi.settings.setCustomerOnlineOrderingBan(request),
  checkInGuest: (request: GuestCheckInRequest, idempotencyKey: string) =>
    brivelApi.settings.checkInGuest(request, idempotencyKey),
};
