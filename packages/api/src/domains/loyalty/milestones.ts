// No caller in the app.
import { isPositiveId } from '@brivel/core/values';
import { loyaltyConditionTarget, type LoyaltyCondition } from './conditions';
import { isForEveryone, isValidRewardValidity, type LoyaltyReward } from './rewards';

/**
 * Validation reads only `threshold` and `rewards`. Messages count positions in the array from 1
 * and ignore `sequence`, so a caller should pass the list in the order the user sees.
 */
export interface LoyaltyMilestone {
  readonly key: string;
  readonly sequence: number;
  readonly label: string;
  readonly type: string;
  readonly threshold: number;
  readonly rewards: readonly LoyaltyReward[];
}

/** The first thing wrong with the milestones as a sentence, or null. */
export function validateLoyaltyMilestones(
  milestones: readonly LoyaltyMilestone[],
  activeOfferIds: ReadonlySet<number>,
  publishing = false,
): string | null {
  if (milestones.length === 0) return 'Add at least one milestone.';
  const thresholds = new Set<number>();
  for (const [index, { threshold, rewards }] of milestones.entries()) {
    const label = `Milestone ${index + 1}`;
    // The finite test catches NaN, which `threshold <= 0` would let through. Thresholds 100 and
    // 100 fail at the second entry, as "Milestone 2", because the set holds only the earlier ones.
    if (!Number.isFinite(threshold) || threshold <= 0 || thresholds.has(threshold)) {
      return `${label} needs a unique positive threshold.`;
    }
    thresholds.add(threshold);
    const problem = rewardOptionsProblem(rewards, activeOfferIds);
    if (problem) return `${label} ${problem}`;
    // A draft may hold nothing but personalized options. The offers were already found active
    // above, so the audience mode alone decides here.
    if (publishing && !rewards.some(isForEveryone))
      return `${label} needs an active “Everyone” fallback before publishing.`;
  }
  return null;
}

/** The first thing wrong with a list of reward options, worded to follow the name of what holds them. */
export function rewardOptionsProblem(
  rewards: readonly LoyaltyReward[],
  activeOfferIds: ReadonlySet<number>,
): string | null {
  if (rewards.length === 0) return 'needs a reward.';
  // The first sentence in list order wins. When all are null, `find` gives undefined, which
  // becomes null.
  return rewards.map((reward) => rewardProblem(reward, activeOfferIds)).find(Boolean) ?? null;
}

function rewardProblem(reward: LoyaltyReward, activeOfferIds: ReadonlySet<number>): string | null {
  if (!activeOfferIds.has(reward.offerId)) return 'needs an active offer for every reward option.';
  if (!Number.isInteger(reward.priority)) return 'reward priority must be a whole number.';
  if (!isValidRewardValidity(reward.validityDays)) return 'reward validity must be 1–365 days.';
  // Conditions left on an option for everyone are not checked, since matching ignores them too.
  if (reward.audienceMode !== 'MATCH_RULES') return null;
  if (reward.conditions.length === 0) return 'personalized rewards need at least one condition.';
  return reward.conditions.map(conditionProblem).find(Boolean) ?? null;
}

function conditionProblem({ metricType, thresholdValue, targetType, targetId }: LoyaltyCondition): string | null {
  // Zero is allowed. Only `PRODUCT_PREFERENCE` may go below it, so -1 passes there and fails for
  // `PRODUCT_SPEND`.
  if (!Number.isFinite(thresholdValue) || (thresholdValue < 0 && metricType !== 'PRODUCT_PREFERENCE')) {
    return 'has an invalid condition value.';
  }
  const target = loyaltyConditionTarget(metricType);
  // A metric without a target passes, whatever target fields the condition still carries.
  if (target === null) return null;
  const selected = targetType === target && isPositiveId(targetId);
  return selected ? null : `needs a selected ${target.toLowerCase()} for this condition.`;
}
