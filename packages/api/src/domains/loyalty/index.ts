export {
  changeLoyaltyConditionMetric,
  loyaltyConditionMatches,
  loyaltyConditionMetrics,
  loyaltyConditionScopes,
  loyaltyConditionTarget,
  loyaltyConditionValueKey,
  newLoyaltyCondition,
  type LoyaltyCondition,
  type LoyaltyMetric,
} from './conditions';
export {
  leaderboardGiftOptions,
  prepareFirstPlaceGiftPreset,
  serializeLeaderboardRewardRule,
  validateLeaderboardRewardRules,
  type LeaderboardProgram,
  type LeaderboardRewardRule,
} from './leaderboard';
export { createLoyaltyDomain, type LoyaltyAwardResult, type LoyaltyEarnRequest } from './loyalty';
export { validateLoyaltyMilestones, type LoyaltyMilestone } from './milestones';
export {
  defaultLoyaltyProgram,
  loyaltyProgramScope,
  storeIdForLoyaltyProgramScope,
  type LoyaltyProgram,
  type LoyaltyProgramScope,
} from './program';
export {
  readLoyaltyBalance,
  readLoyaltyPreview,
  readRewardRows,
  type LoyaltyBalance,
  type LoyaltyPreviewReply,
  type LoyaltyReservationRequest,
  type RewardRow,
} from './redeeming';
export {
  newLoyaltyReward,
  patchLoyaltyReward,
  previewLoyaltyReward,
  type LoyaltyMetricValues,
  type LoyaltyReward,
} from './rewards';
