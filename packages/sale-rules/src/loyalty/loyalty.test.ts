/*
 * Checks the loyalty preview through the package's public functions: points earned, the amount of
 * each reward type, penny pricing and the reasons for refusal. Two builders supply a shared cart
 * and one reward, and each case overrides just the fields it is about. The expected amounts
 * therefore depend on the default cart of 10, 6 and 8 dollars plus an excluded line of 1 dollar.
 */
import { expect, test } from 'vitest';
import {
  buildLoyaltyCheckoutPreview,
  calculatePointsEarned,
  previewLoyaltyRewards,
  type LoyaltyPreviewLine,
  type LoyaltyPreviewRequest,
  type LoyaltyRewardRule,
} from '.';

const program = { enabled: true, pointsPerDollar: 5, directOrderingBonusMultiplier: 2 };

/**
 * The category id is ten times the product id, so a reward for category 20 picks product 2.
 */
function line(productId: number, unitPrice: number, quantity = 1): LoyaltyPreviewLine {
  return { id: `l${productId}`, productId, categoryId: productId * 10, name: 'Item', unitPrice, quantity };
}

/**
 * The guest holds exactly the 100 points that the reward needs, so a case that asks for 101 falls
 * one short. Overrides in `fields` come last and replace whole values such as `lines` or
 * `program`.
 */
function request(
  reward: Partial<LoyaltyRewardRule>,
  fields: Partial<LoyaltyPreviewRequest> = {},
): LoyaltyPreviewRequest {
  return {
    customerPoints: 100,
    channel: 'pos',
    program,
    lines: [line(1, 10), line(2, 6), line(3, 8), { ...line(4, 1), excludedFromLoyalty: true }],
    rewards: [{ id: 'r', name: 'Reward', type: 'FREE_ITEM', pointsRequired: 100, ...reward }],
    ...fields,
  };
}

// The excluded dollar is left out, so 10 + 6 + 8 gives 24 and 5 points a dollar gives 120.
test('points are earned on the eligible spend, with the bonus online only', () => {
  expect(buildLoyaltyCheckoutPreview(request({}))).toMatchObject({ eligibleSpend: 24, pointsEarned: 120 });
  expect(['pos', 'online'].map((channel) => calculatePointsEarned(program, channel, 12.34))).toEqual([61, 123]);
  expect(calculatePointsEarned({ enabled: true, pointsPerDollar: 15 }, 'pos', 8.2)).toBe(123);
  const off = buildLoyaltyCheckoutPreview(request({}, { program: { ...program, enabled: false } }));
  expect(off).toMatchObject({ pointsEarned: 0, rewardOptions: [] });
});

test.each<[Partial<LoyaltyRewardRule>, number, Partial<LoyaltyPreviewRequest>?]>([
  [{ type: 'FREE_ITEM' }, 6],
  [{ type: 'FREE_ITEM', productIds: [1], categoryIds: [20] }, 10],
  [{ type: 'FREE_ITEM' }, 2.5, { program: { ...program, maxRedemptionValue: 2.5 } }],
  [{ type: 'FIXED_AMOUNT', amountOff: 50, categoryIds: [30] }, 8],
  [{ type: 'BOGO' }, 6],
  [{ type: 'BOGO', buyQuantity: 2 }, 16, { lines: [line(1, 10, 5), line(2, 6, 1.9)] }],
  [{ type: 'COMBO', productIds: [1, 2], percentOff: 25 }, 4],
  [{ type: 'COMBO', productIds: [1, 4], amountOff: 3 }, 0],
  [{ type: 'THRESHOLD', thresholdAmount: 24, amountOff: 3, percentOff: 50 }, 3],
  [{ type: 'THRESHOLD', thresholdAmount: 24.01, amountOff: 3 }, 0],
  [{ type: 'THRESHOLD', thresholdAmount: 0.8, percentOff: 50 }, 0.4, { lines: [line(1, 0.7), line(2, 0.1)] }],
  [{ type: 'PERCENTAGE_DISCOUNT', percentOff: 50, maxDiscountAmount: 5 }, 5],
  [{ type: 'CATEGORY', percentOff: 50, maxDiscountAmount: 0 }, 12],
  [{ type: 'PRODUCT', percentOff: 17.6 }, 0.13, { lines: [line(1, 0.71)] }],
  [{ type: 'FREE_ITEM' }, 0, { program: { ...program, maxRedemptionValue: -1 } }],
])('the reward %j takes %d', (reward, discountAmount, fields) => {
  expect(previewLoyaltyRewards(request(reward, fields))).toMatchObject([
    { discountAmount, eligible: discountAmount > 0 },
  ]);
});

// The cheapest line costs 6, so 5.99 comes off. The strict comparison also proves that an eligible
// option carries no `reason` key.
test('a free item in a dispensary still costs a cent', () => {
  const reward = { cannabisPennyPricing: true };
  expect(previewLoyaltyRewards(request(reward, { businessType: 'Cannabis' }))).toStrictEqual([
    {
      rewardId: 'r',
      rewardName: 'Reward',
      eligible: true,
      pointsRequired: 100,
      discountAmount: 5.99,
      pennySaleAmount: 0.01,
    },
  ]);
  // The same rule without a cannabis business type takes the full 6.
  expect(previewLoyaltyRewards(request(reward))).toMatchObject([{ discountAmount: 6, pennySaleAmount: 0 }]);
});

// The first two rows break two conditions at once, which pins the order of the checks: inactive
// wins over missing points, and missing points win over a cart without a match.
test.each([
  [{ active: false, pointsRequired: 101 }, 'Reward is inactive.'],
  [{ pointsRequired: 101, productIds: [9] }, 'Customer does not have enough points.'],
  [{ productIds: [9] }, 'No eligible items are in the cart.'],
])('the first reason against %j', (reward, reason) => {
  expect(previewLoyaltyRewards(request(reward))).toMatchObject([{ eligible: false, discountAmount: 0, reason }]);
});
