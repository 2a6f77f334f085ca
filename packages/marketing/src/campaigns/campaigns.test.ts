/*
 * Exercises the campaign functions through their index: the rules for one offer, how a campaign
 * stores its offers, validation, draft building, channels and totals. The two large tables list
 * only changes, which are laid over a valid offer or campaign, so a refusal comes from the change
 * in that row. A null or undefined expectation means acceptance, and a text has to occur somewhere
 * in the message. Two tests write to testDevice.buildConfig, because the draft and the channel
 * options depend on those settings.
 */
import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import {
  applyMarketingSegmentToCampaign,
  buildMarketingCampaignDraft,
  campaignCriteria,
  defaultPersonalOffer,
  MARKETING_DEFAULT_CRITERIA,
  marketingChannelOptions,
  marketingTotals,
  nativeMarketingOffersError,
  offerToppingGroups,
  parseMarketingCriteria,
  smsSegments,
  validateEmailOffer,
  validateMarketingCampaign,
  withNativeCampaignOffers,
  type CampaignValidationContext,
  type MarketingCampaign,
  type PersonalOfferConfig,
} from '.';

/**
 * The base offer, for product 1 in store 3, is valid by itself.
 */
const offer = (changes: PersonalOfferConfig = {}) => ({ ...defaultPersonalOffer(1, 3), ...changes });
/**
 * A leap day in a leap year, used as both start and end, shows that a range of one day is
 * accepted.
 */
const DATED = { startDate: '2028-02-29', endDate: '2028-02-29', timezone: 'America/Denver' };
const HOURS = { startsAt: '09:00', endsAt: '11:00', days: [1], timezone: 'America/Denver' };
/**
 * Offers products 1 and 2, with one choice for each. Product 1 is the base offer's own product.
 */
const GIFTS = { additionalProductIds: [2], productChoices: [{ productId: 1 }, { productId: 2 }] };

// The first row sits on the limits: a price with binary noise, 0 for unlimited visits, 365 days
// and a group of 64 letters. Further down, DINE_IN is a supported type and fails only because the
// base offer includes WEBSITE_PICKUP. An empty startDate is refused, though an absent one would
// pass. The choice with toppingGroupId 4 fails when it is validated as an offer of its own.
test.each<[PersonalOfferConfig, string | null]>([
  [{ price: 0.1 + 0.2, maxUsesPerGuest: 0, validityDays: 365, redemptionGroup: 'a'.repeat(64) }, null],
  [{ ...DATED, ...HOURS, ...GIFTS, qualifyingProductIds: [9], minimumQualifyingSpend: 5 }, null],
  [{ price: 4.999 }, 'offer price'],
  [{ maxUsesPerGuest: 2.5 }, 'redemption limit'],
  [{ validityDays: 366 }, 'validity period'],
  [{ channels: [] }, 'at least one store'],
  [{ allowedOrderTypes: ['BOAT'] }, 'supported eligible order type'],
  [{ allowedOrderTypes: ['DINE_IN'] }, 'Website pickup requires'],
  [{ qualifyingProductIds: [0] }, 'valid products'],
  [{ minimumQualifyingSpend: 5 }, 'Select eligible products'],
  [{ ...GIFTS, productChoices: [{ productId: 1 }, { productId: 3 }] }, 'exactly one choice'],
  [{ ...GIFTS, quantityEach: true }, 'share one reward'],
  [{ ...GIFTS, productChoices: [{ productId: 1 }, { productId: 2, toppingGroupId: 4 }] }, 'Choose the toppings'],
  [{ additionalProductIds: [2], qualifyingProductIds: [2] }, 'separate product'],
  [{ qualifyingProductIds: [9], quantityEach: true }, 'Purchase-required'],
  [{ redemptionGroup: 'a b' }, 'shared scan group'],
  [{ ...DATED, startDate: '2026-02-29' }, 'start and end date'],
  [{ startDate: '' }, 'start and end date'],
  [{ ...DATED, timezone: 'Mars/Olympus' }, 'timezone'],
  [{ ...HOURS, endsAt: '09:00' }, 'end time after'],
  [{ ...HOURS, days: [8] }, 'the days'],
  [{ toppingIds: [5] }, 'topping group'],
])('the offer %j meets %s', (changes, issue) => {
  // A null issue stays null through the &&, so the same line demands an exact null for accepted
  // offers.
  expect(validateEmailOffer(offer(changes))).toEqual(issue && expect.stringContaining(issue));
});

test('a campaign holds its offers in one field, and a refusal names the offer', () => {
  // The starting single offer is replaced by the list of two. The second has 0 validity days,
  // below the minimum of 1, which is why the message names offer 2.
  const two = withNativeCampaignOffers({ offerConfig: offer() }, [offer(), offer({ productId: 2, validityDays: 0 })]);
  expect(nativeMarketingOffersError(two)).toBe('Offer 2: Choose a validity period from 1 to 365 days.');
  expect(nativeMarketingOffersError({ ...two, offerConfig: offer() })).toMatch(/not both/);
  // Both offers keep the default product 1.
  expect(nativeMarketingOffersError({ offerConfigs: [offer(), offer()] })).toMatch(/different menu item/);
  // The campaign already has a list, so a single offer stays in one.
  expect(withNativeCampaignOffers(two, [offer()])).toEqual({ offerConfig: null, offerConfigs: [offer()] });
  expect(withNativeCampaignOffers(two, [])).toEqual({ offerConfig: null, offerConfigs: null });
});

test('only an active group of one choice can hold the free topping', () => {
  const productVariantGroups = [
    { id: 1 },
    { id: 2, active: false },
    { id: 3, multiSelected: true },
    { id: 4, special: true },
  ];
  // Group 1 carries no flags at all, which shows that absent flags do not exclude it.
  expect(offerToppingGroups({ productVariantGroups })).toEqual([{ id: 1 }]);
});

// Several rows break two rules to fix the order of the checks. The blank subject with product 0
// reports the offer, and the schedule at time 1 without recipients reports the audience before the
// time.
test.each<[MarketingCampaign, CampaignValidationContext, string | undefined]>([
  [{ id: null }, { action: 'save', senderReady: false }, undefined],
  [{ subject: ' ', offerConfig: offer({ productId: 0 }) }, { action: 'save' }, 'Choose a menu item.'],
  [{ subject: ' ' }, { action: 'save' }, 'need a subject'],
  [{ channel: 'sms', textBody: 'Hi' }, { smsMmsAllowed: false }, 'only available for'],
  [{ channel: 'sms', textBody: 'Hi' }, { action: 'test', testRecipient: '555' }, undefined],
  [{ id: null }, { action: 'test' }, 'Save the campaign draft'],
  [{}, { senderReady: false }, 'Verify a marketing email sender'],
  [{}, { action: 'test', testRecipient: 'ana' }, 'valid test email'],
  [{}, { action: 'schedule', scheduledAt: 1 }, 'Preview the audience'],
  [{}, { action: 'schedule', recipientCount: 5, scheduledAt: 1 }, 'future schedule time'],
  [{}, { action: 'schedule', recipientCount: 5, scheduledAt: 9e12 }, undefined],
])('the campaign %j with %j meets %s', (changes, context, issue) => {
  // The base is a saved email campaign with complete content. The row's context is spread after
  // senderReady, so a row can switch the sender off.
  const campaign = { id: 1, subject: 'Hello', htmlBody: '<p>Hi</p>', ...changes };
  const { message } = validateMarketingCampaign(campaign, { senderReady: true, ...context });
  expect(message).toEqual(issue && expect.stringContaining(issue));
});

test('a test draft reaches the test address alone, and a saved segment lifts that lock', () => {
  testDevice.buildConfig.MARKETING_TEST_EMAIL = 'qa@example.test';
  const campaign = {
    channel: 'sms',
    segmentId: 4,
    segmentSnapshot: { criteria: { minOrders: 1 }, lockedCustomerId: 7 },
  };
  // The third argument overrides the segment type of the campaign. Neither the stored criteria nor
  // the new minOrders of 2 may survive in a test draft.
  const draft = buildMarketingCampaignDraft(campaign, { minOrders: 2 }, 'SINGLE_RECIPIENT_TEST');
  const lock = { lockedRecipient: 'qa@example.test', lockedCustomerId: 7 };
  expect(draft).toMatchObject({ name: 'SMS campaign', segmentId: null });
  // The strict comparison also fails on a key that is present but undefined, so it proves that
  // criteria was removed from the snapshot.
  expect(draft.segmentSnapshot).toStrictEqual({ segmentType: 'SINGLE_RECIPIENT_TEST', ...lock });
  expect(campaignCriteria(draft)).toEqual(lock);
  // For an ordinary segment the passed criteria replace the stored ones, and the lockedCustomerId
  // of 7 does not show up among them.
  expect(campaignCriteria(buildMarketingCampaignDraft(campaign, { minOrders: 2 }))).toEqual({ minOrders: 2 });
  // A segment without criteria of its own gets the defaults, and both locks are gone.
  expect(applyMarketingSegmentToCampaign(draft, { id: 5, segmentType: 'FREQUENT' }).segmentSnapshot).toEqual({
    segmentType: 'FREQUENT',
    criteria: MARKETING_DEFAULT_CRITERIA,
  });
});

test('texts are for the configured tenants only', () => {
  expect(marketingChannelOptions('')).toEqual(['EMAIL']);
  testDevice.buildConfig.SMS_MARKETING_TENANTS = 'other, tacoco';
  // Case, spaces, punctuation and the suffix do not matter here, but "taco" below shows that the
  // whole key must match, not just its beginning.
  expect(marketingChannelOptions(' Taco-Co_Brivel ')).toEqual(['EMAIL', 'SMS', 'MMS']);
  expect(marketingChannelOptions('taco')).toEqual(['EMAIL']);
  // 160 characters still fit one segment, one more starts a second, and an empty message counts as
  // one.
  expect(['', 'x'.repeat(160), 'x'.repeat(161)].map(smsSegments)).toEqual([1, 1, 2]);
});

test('typed criteria, and the totals of a list', () => {
  // "null" is valid JSON but not an object, so its message differs from that of the broken text.
  expect(['{}', 'null', '{'].map((text) => parseMarketingCriteria(text).error)).toEqual([
    undefined,
    'Criteria must be a JSON object.',
    'Criteria JSON could not be parsed.',
  ]);
  // Recipients add up to 4 + 3 = 7, the lower-case status counts as scheduled, and the count given
  // by neither campaign is 0.
  expect(
    marketingTotals([
      { status: 'scheduled', recipientCount: 4 },
      { recipientCount: 3, sentCount: 2, failedCount: 1 },
    ]),
  ).toEqual({
    recipients: 7,
    sent: 2,
    failed: 1,
    unsubscribed: 0,
    scheduled: 1,
  });
});
