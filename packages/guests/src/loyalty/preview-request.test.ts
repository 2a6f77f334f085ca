/*
 * Pins down how loosely typed reward rows and cart lines become a loyalty preview request, and how
 * a discount is taken off a total. The rule table uses toMatchObject, so each row states only the
 * fields it is about.
 */
import type { CartLineItem } from '@brivel/records';
import { expect, test } from 'vitest';
import { applyRewardDiscountToTotal, buildLoyaltyPreviewRequest, rewardRowToLoyaltyRule } from './preview-request';

// "Fixed amount" is a percentage because only the exact word "fixed" counts as a fixed amount. A
// null category becomes 0, as Number(null) does, while "x" is dropped.
test.each([
  [{ discountType: 'Buy 1 Get 1' }, { type: 'FREE_ITEM', id: 'reward', name: 'Reward' }],
  [{ discountType: 'BOGO weekend' }, { type: 'BOGO' }],
  [{ discountType: 'FIXED' }, { type: 'FIXED_AMOUNT' }],
  [{ discountType: 'Fixed amount' }, { type: 'PERCENTAGE_DISCOUNT' }],
  [
    { itemPercentage: '0', rewardAmount: 15, itemAmount: '2.5' },
    { percentOff: 15, amountOff: 2.5 },
  ],
  [
    { productIds: '3, 5, x', categoryIds: [null, '7'] },
    { productIds: [3, 5], categoryIds: [0, 7] },
  ],
  [
    { id: 8, thresholdAmount: '25', pointsRequired: 'x' },
    { id: '8', thresholdAmount: 25, pointsRequired: 0 },
  ],
])('the reward %j becomes %j', (row, rule) => expect(rewardRowToLoyaltyRule(row)).toMatchObject(rule));

test('a preview asks for the active rewards on what the lines really cost', () => {
  const ids = { lineId: 'a', productId: 0, categoryId: 2, lineType: 'custom' } as const;
  // Three at 4 would be 12, but the line's net is 10, so the expected unit price is 10 / 3.
  const line: CartLineItem = { ...ids, name: 'Tea', quantity: 3, unitPrice: 4, discountedLineTotal: 10 };
  const rewards = [
    { id: 1, active: false },
    { id: 2, thresholdAmount: '' },
  ];
  const request = buildLoyaltyPreviewRequest({ cart: [line], rewards, customerId: 9 });

  expect(request).toMatchObject({
    customerId: 9,
    customerPoints: 0,
    program: { enabled: true, pointsPerDollar: 1 },
    lines: [{ id: 'a', productId: null, categoryId: 2, unitPrice: 10 / 3, cannabis: false }],
    rewards: [{ id: '2' }],
  });
  // The key itself must be gone; one that is present but undefined would fail here.
  expect(request.rewards[0]).not.toHaveProperty('thresholdAmount');
});

test('a reward never raises a total or takes it below 0', () => {
  // 12.5 off 10 stops at 0, NaN and -1 take nothing off, and 3.333 leaves 6.667, rounded to 6.67.
  expect([12.5, Number.NaN, -1, 3.333].map((off) => applyRewardDiscountToTotal(10, off))).toEqual([0, 10, 10, 6.67]);
});
