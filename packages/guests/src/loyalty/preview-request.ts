/*
 * Builds the request that asks what a cart earns and which rewards apply. Reward rows come with
 * numbers as text, lists as comma-separated text and free wording for the type, so each is
 * normalised to a rule first and filtered afterwards. Cart lines are reduced to a quantity and an
 * effective unit price.
 */
import type { RewardRow } from '@brivel/api';
import { asList, numberOr, statedNumber, textOf, withoutAbsent } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import {
  computeCartLineSubtotal,
  roundPlainCurrency,
  type LoyaltyPreviewLine,
  type LoyaltyPreviewRequest,
  type LoyaltyRewardRule,
  type LoyaltyRewardType,
} from '@brivel/sale-rules';

export interface LoyaltyPreviewInput {
  readonly cart: readonly CartLineItem[];
  readonly rewards: readonly RewardRow[];
  readonly customerId?: number | null;
  readonly customerPoints?: number | null;
  readonly businessType?: string | null;
  readonly pointsPerDollar?: number | null;
}

/**
 * The first match wins, so exact names come before the looser contains checks, and wording with
 * both "bogo" and "threshold" is a BOGO. Anything unrecognised, an empty type included, counts as
 * a percentage.
 */
function rewardType(discountType: unknown): LoyaltyRewardType {
  const type = textOf(discountType).toLowerCase();
  if (type === 'item on discount' || type === 'buy 1 get 1') return 'FREE_ITEM';
  if (type === 'fixed') return 'FIXED_AMOUNT';
  if (type.includes('bogo')) return 'BOGO';
  if (type.includes('combo')) return 'COMBO';
  return type.includes('threshold') ? 'THRESHOLD' : 'PERCENTAGE_DISCOUNT';
}

/**
 * Accepts "3, 5, x" as well as an array. Number ignores the spaces and turns "x" into NaN, which
 * the filter drops, leaving 3 and 5.
 */
function idList(ids: unknown): number[] {
  const entries = typeof ids === 'string' ? ids.split(',') : asList(ids);
  return entries.map(Number).filter(Number.isFinite);
}

/**
 * A percentage or amount that is missing or 0, even as the text "0", falls back to rewardAmount:
 * "0" with a reward amount of 15 gives 15 percent off. A missing active flag counts as active.
 * Threshold and quantities have no default, so they are left out when the row doesn't state them.
 */
export function rewardRowToLoyaltyRule(row: RewardRow): LoyaltyRewardRule {
  return withoutAbsent<LoyaltyRewardRule>({
    id: textOf(row.id ?? row.name ?? 'reward'),
    name: textOf(row.name ?? 'Reward'),
    type: rewardType(row.discountType),
    pointsRequired: numberOr(row.pointsRequired, 0),
    active: row.active !== false,
    productIds: idList(row.productIds),
    categoryIds: idList(row.categoryIds),
    percentOff: numberOr(Number(row.itemPercentage ?? 0) === 0 ? row.rewardAmount : row.itemPercentage, 0),
    amountOff: numberOr(Number(row.itemAmount ?? 0) === 0 ? row.rewardAmount : row.itemAmount, 0),
    maxDiscountAmount: numberOr(row.maximumDiscountAmount, 0),
    thresholdAmount: statedNumber(row.thresholdAmount) ?? undefined,
    buyQuantity: statedNumber(row.buyQuantity) ?? undefined,
    getQuantity: statedNumber(row.getQuantity) ?? undefined,
    cannabisPennyPricing: true,
  });
}

export function cartLineToLoyaltyLine(line: CartLineItem): LoyaltyPreviewLine {
  // A negative or unreadable quantity becomes 0, and the unit price below then stays as listed to
  // avoid dividing by zero.
  const quantity = Math.max(0, numberOr(line.quantity, 0));
  return {
    id: line.lineId,
    productId: line.productId || null,
    categoryId: line.categoryId || null,
    name: line.name,
    quantity,
    // Not rounded: three units must come to the line's net again.
    unitPrice: quantity > 0 ? computeCartLineSubtotal(line) / quantity : line.unitPrice,
    cannabis: Boolean(line.productCannabisModel ?? line.productCannabis),
  };
}

/**
 * The active filter works on the finished rules, where a missing flag has already become true. The
 * business type is added only when known, so the key is otherwise absent.
 */
export function buildLoyaltyPreviewRequest(input: LoyaltyPreviewInput): LoyaltyPreviewRequest {
  return {
    customerId: input.customerId ?? null,
    customerPoints: input.customerPoints ?? 0,
    channel: 'pos',
    ...(input.businessType != null && { businessType: input.businessType }),
    program: { enabled: true, pointsPerDollar: input.pointsPerDollar ?? 1 },
    lines: input.cart.map(cartLineToLoyaltyLine),
    rewards: input.rewards.map(rewardRowToLoyaltyRule).filter((rule) => rule.active),
  };
}

/** No caller in the app. */
export function applyRewardDiscountToTotal(total: number, discount: number | null | undefined): number {
  // The inner limit stops a negative discount from raising the total, the outer one stops a large
  // discount from taking it below 0.
  return roundPlainCurrency(Math.max(0, total - Math.max(0, numberOr(discount, 0))));
}
