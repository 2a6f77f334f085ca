export {
  buildLoyaltyCheckoutPreview,
  calculateEligibleLoyaltySpend,
  calculatePointsEarned,
  previewLoyaltyRewards,
} from './checkout-preview';
export type {
  LoyaltyCheckoutPreview,
  LoyaltyPreviewLine,
  LoyaltyPreviewRequest,
  LoyaltyProgram,
  LoyaltyRewardOption,
  LoyaltyRewardRule,
  LoyaltyRewardType,
} from './preview-records';
