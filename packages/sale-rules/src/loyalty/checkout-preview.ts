// No caller in the app.
import { ARITHMETIC_NOISE, notBelowZero, roundPlainCurrency } from '../money';
import { isCannabisBusiness } from '../order-types/business-types';
import type {
  LoyaltyCheckoutPreview,
  LoyaltyPreviewLine,
  LoyaltyPreviewRequest,
  LoyaltyProgram,
  LoyaltyRewardOption,
  LoyaltyRewardRule,
} from './preview-records';
import { loyaltyLines, rewardDiscount, valueOfLines } from './reward-discount';

/**
 * Sums price times quantity over the lines that are not excluded from loyalty and rounds once at
 * the end, so fractions of a cent on single lines aren't lost one by one.
 */
export function calculateEligibleLoyaltySpend(lines: readonly LoyaltyPreviewLine[]): number {
  return roundPlainCurrency(valueOfLines(loyaltyLines(lines)));
}

/**
 * The bonus multiplier needs the exact channel "online". At 5 points a dollar, 12.34 gives 61.7
 * and so 61 points, and with a multiplier of 2 online it gives 123.
 */
export function calculatePointsEarned(program: LoyaltyProgram, channel: string, eligibleSpend: number): number {
  if (!program.enabled) return 0;
  const multiplier = channel === 'online' ? (program.directOrderingBonusMultiplier ?? 1) : 1;
  // 8.20 at 15 points a dollar multiplies to a hair under 123.
  return Math.floor(notBelowZero(eligibleSpend * program.pointsPerDollar * multiplier) + ARITHMETIC_NOISE);
}

/**
 * The checks run in a fixed order, inactive, then points, then cart, and the first one that fails
 * supplies the reason.
 */
function rewardOption(reward: LoyaltyRewardRule, request: LoyaltyPreviewRequest): LoyaltyRewardOption {
  const option = {
    rewardId: reward.id,
    rewardName: reward.name,
    eligible: false,
    pointsRequired: reward.pointsRequired,
    discountAmount: 0,
    pennySaleAmount: 0,
  };
  // Only an explicit false turns a reward off; a rule without the field counts as active.
  if (reward.active === false) return { ...option, reason: 'Reward is inactive.' };
  if (request.customerPoints < reward.pointsRequired) {
    return { ...option, reason: 'Customer does not have enough points.' };
  }

  const fullDiscount = rewardDiscount(reward, request.lines);
  const pennySale = isCannabisBusiness(request.businessType) && reward.cannabisPennyPricing && fullDiscount > 0;
  const pennySaleAmount = pennySale ? 0.01 : 0;
  // Null, absent and 0 all lift the cap. A negative cap stays in force, makes the amount negative
  // and so leaves the reward ineligible.
  const cap = request.program.maxRedemptionValue || Infinity;
  // The cent comes off before the cap applies: 6.00 becomes 5.99, but under a cap of 2.50 the
  // result is 2.50 either way.
  const discountAmount = roundPlainCurrency(Math.min(fullDiscount - pennySaleAmount, cap));
  // An item of exactly one cent ends here too, because the penny price uses up its whole discount.
  if (discountAmount <= 0) return { ...option, pennySaleAmount, reason: 'No eligible items are in the cart.' };
  return { ...option, eligible: true, discountAmount, pennySaleAmount };
}

export function previewLoyaltyRewards(request: LoyaltyPreviewRequest): LoyaltyRewardOption[] {
  return request.program.enabled ? request.rewards.map((reward) => rewardOption(reward, request)) : [];
}

/** What the guest would earn with this cart, and which rewards it allows. */
export function buildLoyaltyCheckoutPreview(request: LoyaltyPreviewRequest): LoyaltyCheckoutPreview {
  const eligibleSpend = calculateEligibleLoyaltySpend(request.lines);
  return {
    eligibleSpend,
    pointsEarned: calculatePointsEarned(request.program, request.channel, eligibleSpend),
    rewardOptions: previewLoyaltyRewards(request),
  };
}
