// No caller in the app.
import {
  loyaltyConditionMatches,
  loyaltyConditionValueKey,
  newLoyaltyCondition,
  type LoyaltyCondition,
} from './conditions';

/** One reward option of a milestone or a rank band. */
export interface LoyaltyReward {
  readonly offerId: number;
  readonly audienceMode: 'TENANT_ALL_CUSTOMERS' | 'MATCH_RULES';
  /** Higher wins. */
  readonly priority: number;
  readonly validityDays: number;
  readonly conditionOperator: 'ALL' | 'ANY';
  readonly conditions: readonly LoyaltyCondition[];
}

/** A customer's figures under their `loyaltyConditionValueKey`. */
export type LoyaltyMetricValues = Readonly<Record<string, number>>;

/**
 * A personalized option starts with one condition because `MATCH_RULES` without any qualifies
 * nobody.
 */
export function newLoyaltyReward(offerId = 0, personalized = false, priority = 0): LoyaltyReward {
  return {
    offerId,
    audienceMode: personalized ? 'MATCH_RULES' : 'TENANT_ALL_CUSTOMERS',
    priority,
    validityDays: 30,
    conditionOperator: 'ALL',
    conditions: personalized ? [newLoyaltyCondition()] : [],
  };
}

export function patchLoyaltyReward(
  rewards: readonly LoyaltyReward[],
  index: number,
  patch: Partial<LoyaltyReward>,
): LoyaltyReward[] {
  // Gives a new list in which the other rewards stay the same objects. An index outside the list
  // changes nothing.
  return rewards.map((reward, position) => (position === index ? { ...reward, ...patch } : reward));
}

/** The option that a customer with these figures would get. */
export function previewLoyaltyReward(
  rewards: readonly LoyaltyReward[],
  values: LoyaltyMetricValues,
): LoyaltyReward | null {
  let chosen: LoyaltyReward | null = null;
  for (const reward of rewards) {
    // Strictly greater keeps the earlier of equals: with priorities 0, 1, 1 that all qualify, the
    // second option is chosen. Rank is tested first, so conditions are worked out only for options
    // that could still win.
    const outranksChosen = chosen === null || reward.priority > chosen.priority;
    if (outranksChosen && qualifiesFor(reward, values)) chosen = reward;
  }
  return chosen;
}

export function isForEveryone(reward: LoyaltyReward): boolean {
  return reward.audienceMode === 'TENANT_ALL_CUSTOMERS';
}

/**
 * Both ends count: 1 and 365 pass, while 0, 366, 1.5 and NaN fail.
 */
export function isValidRewardValidity(days: number): boolean {
  return Number.isInteger(days) && days >= 1 && days <= 365;
}

function qualifiesFor(reward: LoyaltyReward, values: LoyaltyMetricValues): boolean {
  if (isForEveryone(reward)) return true;
  // `every` is true for an empty list, so without this line an `ALL` option with no conditions
  // would go to every customer.
  if (reward.conditions.length === 0) return false;
  // A figure missing from `values` counts as 0.
  const holds = (condition: LoyaltyCondition) =>
    loyaltyConditionMatches(condition, values[loyaltyConditionValueKey(condition)] ?? 0);
  return reward.conditionOperator === 'ANY' ? reward.conditions.some(holds) : reward.conditions.every(holds);
}
