import { rewardOptionsProblem } from './milestones';
import { isForEveryone, isValidRewardValidity, newLoyaltyReward, type LoyaltyReward } from './rewards';

/** One rank band of the monthly leaderboard and its prize. */
export interface LeaderboardRewardRule {
  readonly id?: number;
  readonly rankFrom: number;
  readonly rankTo: number;
  readonly offerId: number;
  /** Dollars. */
  readonly prizeValue?: number | null;
  readonly validityDays: number;
  readonly purchaseRequired: boolean;
  readonly active: boolean;
  readonly alternatives?: readonly LoyaltyReward[] | null;
}

/** The leaderboard settings that these rules set; the service's other fields pass through. */
export interface LeaderboardProgram {
  readonly scoringMode?: string;
  readonly minimumQualifyingEvents?: number;
  readonly minimumQualifyingVisitDays?: number;
  readonly [field: string]: unknown;
}

const FIRST_PLACE_GIFT = { rankFrom: 1, rankTo: 1, prizeValue: 25, validityDays: 30 } as const;

export function leaderboardGiftOptions(rule: LeaderboardRewardRule): LoyaltyReward[] {
  const ownOffer = rule.offerId > 0 ? [newLoyaltyReward(rule.offerId)] : [];
  const options = rule.alternatives?.length ? rule.alternatives : ownOffer;
  return options.map((option) => ({ ...option, validityDays: rule.validityDays }));
}

/** The band as the service stores it: one that only gives its own offer to everyone lists no alternatives. */
export function serializeLeaderboardRewardRule(rule: LeaderboardRewardRule): LeaderboardRewardRule {
  if (rule.prizeValue == null && givesOnlyOwnOffer(rule)) return { ...rule, alternatives: [] };
  const alternatives = leaderboardGiftOptions(rule);
  return { ...rule, alternatives, offerId: alternatives.find(isForEveryone)?.offerId ?? rule.offerId };
}

/**
 * Gives rank 1 a band of its own with the personalised gift, and scores the leaderboard by visits.
 * No caller in the app.
 */
export function prepareFirstPlaceGiftPreset(
  program: LeaderboardProgram,
  rules: readonly LeaderboardRewardRule[],
  offerId: number,
): { program: LeaderboardProgram; rules: LeaderboardRewardRule[] } {
  const holder = rules.find((rule) => rule.rankFrom <= 1 && rule.rankTo >= 1);
  const alternatives = holder ? leaderboardGiftOptions(holder) : [];
  if (!alternatives.some(isForEveryone)) alternatives.push(newLoyaltyReward(offerId));
  const firstPlace = serializeLeaderboardRewardRule({
    ...(holder ?? { offerId }),
    ...FIRST_PLACE_GIFT,
    purchaseRequired: true,
    active: true,
    alternatives,
  });
  const runnersUp = holder ? ranksAfterFirst(holder) : [];
  const others = rules.filter((rule) => rule !== holder);
  return {
    program: {
      ...program,
      scoringMode: 'QUALIFYING_VISITS',
      minimumQualifyingEvents: 4,
      minimumQualifyingVisitDays: 4,
    },
    rules: [firstPlace, ...runnersUp, ...others],
  };
}

/** The first thing wrong with the bands as a sentence, or null. No caller in the app. */
export function validateLeaderboardRewardRules(
  rules: readonly LeaderboardRewardRule[],
  maxRank: number,
  activeOfferIds: ReadonlySet<number>,
): string | null {
  for (const [index, rule] of rules.entries()) {
    const label = `Rank band ${index + 1}`;
    if (!isWithinRanks(rule, maxRank)) return `${label} must be within ranks 1–${maxRank}.`;
    if (rules.slice(0, index).some((earlier) => overlap(earlier, rule))) return 'Rank bands must not overlap.';
    if (!isValidRewardValidity(rule.validityDays)) return `${label} validity must be 1–365 days.`;
    if (rule.prizeValue != null) {
      if (!isPositiveDollarAmount(rule.prizeValue)) {
        return `${label} gift value must be a positive dollar amount with at most two decimal places.`;
      }
      if (!isFirstPlaceGift(rule))
        return 'The personalized first-place gift must be $25, valid for 30 days, for rank 1 only.';
    }
    if (!rule.active) continue;
    const options = leaderboardGiftOptions(rule);
    const problem = rewardOptionsProblem(options, activeOfferIds);
    if (problem) return `${label} ${problem}`;
    if (!options.some(isForEveryone))
      return `${label} needs an active “Everyone” fallback before saving monthly prizes.`;
  }
  return null;
}

function givesOnlyOwnOffer(rule: LeaderboardRewardRule): boolean {
  const alternatives = rule.alternatives ?? [];
  const isOwnOffer = (option: LoyaltyReward) =>
    isForEveryone(option) && option.offerId === rule.offerId && option.conditions.length === 0;
  return alternatives.length <= 1 && alternatives.every(isOwnOffer);
}

// The id stays with the first-place band, so what is left of the old one is a new band to the service.
function ranksAfterFirst({ id: _id, ...band }: LeaderboardRewardRule): LeaderboardRewardRule[] {
  return band.rankTo > 1 ? [{ ...band, rankFrom: 2 }] : [];
}

function isWithinRanks({ rankFrom, rankTo }: LeaderboardRewardRule, maxRank: number): boolean {
  return (
    Number.isInteger(rankFrom) && Number.isInteger(rankTo) && rankFrom >= 1 && rankFrom <= rankTo && rankTo <= maxRank
  );
}

function overlap(one: LeaderboardRewardRule, other: LeaderboardRewardRule): boolean {
  return one.rankFrom <= other.rankTo && other.rankFrom <= one.rankTo;
}

function isPositiveDollarAmount(amount: number): boolean {
  const cents = amount * 100;
  return Number.isFinite(amount) && amount > 0 && Math.abs(cents - Math.round(cents)) <= 0.000001;
}

function isFirstPlaceGift(rule: LeaderboardRewardRule): boolean {
  return (
    rule.rankTo === FIRST_PLACE_GIFT.rankTo &&
    rule.prizeValue === FIRST_PLACE_GIFT.prizeValue &&
    rule.validityDays === FIRST_PLACE_GIFT.validityDays
  );
}
