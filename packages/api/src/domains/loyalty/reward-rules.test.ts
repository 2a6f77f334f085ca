/*
 * Pins down how loyalty rewards are edited, previewed and validated, from single conditions
 * through milestones to leaderboard rank bands. The fixtures at the top are shared, and cases
 * spread them into new objects instead of changing them, so one test does not affect another.
 * Offers 1 and 2 count as active; offer 9 stands for one that is not. Validators are compared by
 * the sentences they return, so rewording a message means changing these cases too.
 */
import { describe, expect, test } from 'vitest';
import { changeLoyaltyConditionMetric, newLoyaltyCondition, type LoyaltyCondition } from './conditions';
import {
  prepareFirstPlaceGiftPreset,
  serializeLeaderboardRewardRule,
  validateLeaderboardRewardRules,
  type LeaderboardRewardRule,
} from './leaderboard';
import { validateLoyaltyMilestones, type LoyaltyMilestone } from './milestones';
import { newLoyaltyReward, previewLoyaltyReward, type LoyaltyReward } from './rewards';

const activeOffers = new Set([1, 2]);
const productSpend: LoyaltyCondition = {
  ...newLoyaltyCondition(),
  metricType: 'PRODUCT_SPEND',
  targetType: 'PRODUCT',
  targetId: 42,
};
const everyone = newLoyaltyReward(1);
/**
 * The given conditions replace the default one, so `personal()` has none at all. Priority 1 puts
 * it above `everyone`, which has 0.
 */
const personal = (...conditions: LoyaltyCondition[]): LoyaltyReward => ({
  ...newLoyaltyReward(2, true, 1),
  conditions,
});

// Each case starts from product 42 with a threshold of -5. `PRODUCT_QUANTITY` keeps the product
// and lifts the threshold to 0, while `CATEGORY_SPEND` loses the id because 42 names a product.
test.each([
  ['PRODUCT_QUANTITY', { targetType: 'PRODUCT', targetId: 42, thresholdValue: 0 }],
  ['CATEGORY_SPEND', { targetType: 'CATEGORY', targetId: null }],
  ['PRODUCT_PREFERENCE', { thresholdValue: 1 }],
  ['CURRENT_CYCLE_SPEND', { metricScope: 'CURRENT_CYCLE', targetType: null, targetId: null }],
] as const)('a product condition changed to %s', (metric, expected) => {
  expect(changeLoyaltyConditionMetric({ ...productSpend, thresholdValue: -5 }, metric)).toMatchObject(expected);
});

test('the preview takes the highest option that the customer qualifies for, the earlier of equals', () => {
  // The key joins metric, scope, target type and target id; a difference in one part would read as
  // a missing figure.
  const values = { 'PRODUCT_SPEND:TENANT_LIFETIME:PRODUCT:42': 150 };
  const matching = personal(productSpend);
  const halfMatching = personal(productSpend, newLoyaltyCondition());
  expect(previewLoyaltyReward([everyone, matching], values)).toBe(matching);
  // Both have priority 1, so the earlier one stays.
  expect(previewLoyaltyReward([matching, newLoyaltyReward(1, false, 1)], values)).toBe(matching);
  // The default condition has no figure here and fails under `ALL`. An empty condition list does
  // not qualify either, which leaves the option with priority 0.
  expect(previewLoyaltyReward([halfMatching, personal(), everyone], values)).toBe(everyone);
  expect(previewLoyaltyReward([{ ...halfMatching, conditionOperator: 'ANY' }], values)?.offerId).toBe(2);
  expect(previewLoyaltyReward([matching], {})).toBeNull();
});

describe('milestones', () => {
  const milestone = (threshold: number, ...rewards: LoyaltyReward[]): LoyaltyMilestone => ({
    key: 'm',
    sequence: 1,
    label: 'Peak',
    type: 'TREASURE',
    threshold,
    rewards,
  });

  // The first milestone is sound in each case, so the fault lies in the second. The last case
  // keeps target type `PRODUCT` under a category metric and so has no selected category.
  test.each([
    [milestone(100, everyone), 'needs a unique positive threshold.'],
    [milestone(200), 'needs a reward.'],
    [milestone(200, newLoyaltyReward(9)), 'needs an active offer for every reward option.'],
    [milestone(200, { ...everyone, validityDays: 366 }), 'reward validity must be 1–365 days.'],
    [milestone(200, personal({ ...productSpend, thresholdValue: -1 })), 'has an invalid condition value.'],
    [
      milestone(200, personal({ ...productSpend, metricType: 'CATEGORY_SPEND' })),
      'needs a selected category for this condition.',
    ],
  ])('the first fault is named with its position (%#)', (second, ending) => {
    expect(validateLoyaltyMilestones([milestone(100, everyone), second], activeOffers)).toBe(`Milestone 2 ${ending}`);
  });

  test('only publishing needs an option for everyone', () => {
    // A value of -1 is valid only because the metric is a preference. The option still matches by
    // rules, so it is no fallback.
    const milestones = [
      milestone(100, personal({ ...productSpend, metricType: 'PRODUCT_PREFERENCE', thresholdValue: -1 })),
    ];
    expect(validateLoyaltyMilestones(milestones, activeOffers)).toBeNull();
    expect(validateLoyaltyMilestones(milestones, activeOffers, true)).toContain('fallback before publishing');
  });
});

describe('rank bands', () => {
  const band = (rankFrom: number, rankTo: number, more?: Partial<LeaderboardRewardRule>): LeaderboardRewardRule => ({
    rankFrom,
    rankTo,
    offerId: 1,
    validityDays: 14,
    purchaseRequired: false,
    active: true,
    ...more,
  });

  // Bands 1–3 and 3–5 share rank 3. In the case with offer 9, the inactive first band is passed
  // over and the message names band 2.
  test.each([
    [[band(1, 3), band(3, 5)], 'must not overlap'],
    [[band(1, 11)], 'Rank band 1 must be within ranks 1–10.'],
    [[band(1, 1, { prizeValue: 25.005 })], 'two decimal places'],
    [[band(1, 2, { prizeValue: 25, validityDays: 30 })], 'for rank 1 only'],
    [[band(1, 1, { offerId: 9, active: false }), band(2, 2, { offerId: 9 })], 'Rank band 2 needs an active offer'],
    [[band(1, 1, { alternatives: [personal(productSpend)] })], 'fallback before saving monthly prizes.'],
  ])('a faulty set is refused (%#)', (bands, message) => {
    expect(validateLeaderboardRewardRules(bands, 10, activeOffers)).toContain(message);
  });

  test('a band is stored with alternatives only when they say more than its own offer', () => {
    expect(serializeLeaderboardRewardRule(band(1, 1, { alternatives: [everyone] })).alternatives).toEqual([]);
    expect(serializeLeaderboardRewardRule(band(1, 1, { alternatives: null })).alternatives).toEqual([]);
    // Offer 2 of the alternative becomes the band's own offer, and the band's 14 days replace the
    // option's default of 30.
    expect(serializeLeaderboardRewardRule(band(1, 1, { alternatives: [newLoyaltyReward(2)] }))).toMatchObject({
      offerId: 2,
      alternatives: [{ offerId: 2, validityDays: 14 }],
    });
  });

  test('the first-place preset splits the top band and gives a set that can be saved', () => {
    const { program, rules } = prepareFirstPlaceGiftPreset(
      { name: 'Top' },
      [band(4, 10, { id: 8 }), band(1, 3, { id: 7 })],
      2,
    );
    // Band 1–3 is split into 1–1, which keeps id 7 and gets the prize of 25, and 2–3, which has no
    // id. The bands went in with 4–10 first, so the result is also shown to be sorted.
    expect(rules.map(({ id, rankFrom, rankTo, prizeValue }) => [id, rankFrom, rankTo, prizeValue])).toEqual([
      [7, 1, 1, 25],
      [undefined, 2, 3, undefined],
      [8, 4, 10, undefined],
    ]);
    expect(program).toMatchObject({ name: 'Top', scoringMode: 'QUALIFYING_VISITS' });
    expect(validateLeaderboardRewardRules(rules, 10, activeOffers)).toBeNull();
  });
});
