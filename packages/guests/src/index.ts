// Guest profiles and loyalty.
export { nativeAddressFromPlace, type PlaceAddress } from './address/place-address';
export {
  createNativePlacesClient,
  nativePlacesClient,
  nativePlacesHeaders,
  type PlacesClient,
  type PlaceSuggestion,
} from './address/places-client';
export { guestCreationSourceLabel } from './creation-source';
export { guestCrmRepository, type MedicalCardLookup } from './guest-repository';
export {
  clearPendingGuestHandoffs,
  consumePendingGuestForPos,
  consumePendingGuestUpdateForPos,
  setPendingGuestForPos,
  setPendingGuestUpdateForPos,
} from './hand-offs';
export { guestListProfileStatus } from './list-status';
export {
  applyRewardDiscountToTotal,
  buildLoyaltyPreviewRequest,
  cartLineToLoyaltyLine,
  rewardRowToLoyaltyRule,
  type LoyaltyPreviewInput,
} from './loyalty/preview-request';
export * from './profile';
