import { asRecord, isPositiveId, numberOr, textOf, trimmedText } from '@brivel/core/values';

const PRICE_TOLERANCE = 0.000001;

/** Whether the state's profile of this very batch is complete and carries the price that is about to be charged. */
export function rldCartProfileMatchesPrice(record: unknown, unitPrice: number): boolean {
  const facts = asRecord(record);
  const profile = asRecord(facts.complianceProfile);
  const inventoryId = Number(facts.rldInventoryId ?? facts.providerInventoryId);
  const ofThisBatch =
    isPositiveId(inventoryId) &&
    textOf(profile.metadataVersion).startsWith('RLD:') &&
    trimmedText(profile.providerInventoryId) === String(inventoryId);
  if (!ofThisBatch || !(unitPrice > 0)) return false;

  const adultPrice = numberOr(profile.adultUnitPrice, 0);
  const medicalPrice = numberOr(profile.medicalUnitPrice, 0);
  const isCharged = (price: number) => price > 0 && Math.abs(price - unitPrice) < PRICE_TOLERANCE;
  switch (profile.inventoryMarket) {
    case 'MEDICAL':
      return isCharged(medicalPrice);
    case 'ADULT_USE':
      return isCharged(adultPrice);
    case 'DUAL':
      return isCharged(adultPrice) && medicalPrice > 0;
    default:
      return false;
  }
}
