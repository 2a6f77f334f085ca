export { formatScannedAddress, guestHasStoredAddress } from './address';
export { ageFromDateOfBirth, dateOnlyFromEpoch, medicalCardExpiresAt, storedDateText } from './dates';
export {
  ADULT_USE_MINIMUM_AGE,
  evaluateCannabisGuestId,
  evaluateCannabisId,
  scannedGuestReviewReason,
  type CannabisIdCheck,
  type CannabisIdOptions,
} from './id-check';
export {
  medicalGuestIssue,
  orderGuestPayload,
  restoreOrderGuest,
  type OrderGuestPayload,
  type RestoredOrderGuest,
} from './order-guest';
