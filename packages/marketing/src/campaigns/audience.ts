import { buildSettings } from '@brivel/core';
import { isRecord, parseJson, type UnknownRecord } from '@brivel/core/values';
import type { MarketingCampaign, MarketingSegment } from './campaign';
import { SINGLE_RECIPIENT_TEST } from './segment-options';

export const MARKETING_DEFAULT_CRITERIA = Object.freeze({
  daysInactive: 45,
  minOrders: 3,
  /** Dollars. */
  minSpend: 150,
  newCustomerDays: 14,
  birthdayWindowDays: 14,
});

export function campaignSegmentType(campaign: MarketingCampaign): string {
  const type = campaign.segmentSnapshot?.segmentType;
  return typeof type === 'string' ? type : 'INACTIVE';
}

/** No caller in the app. */
export function campaignCriteria(campaign: MarketingCampaign): UnknownRecord {
  const { criteria, lockedCustomerId } = campaign.segmentSnapshot ?? {};
  if (campaignSegmentType(campaign) === SINGLE_RECIPIENT_TEST) {
    return { lockedRecipient: buildSettings.MARKETING_TEST_EMAIL, ...(lockedCustomerId ? { lockedCustomerId } : {}) };
  }
  return isRecord(criteria) ? criteria : MARKETING_DEFAULT_CRITERIA;
}

/** The audience is replaced whole, so a test's locked recipient doesn't outlive it. No caller in the app. */
export function applyMarketingSegmentToCampaign(
  campaign: MarketingCampaign,
  segment: MarketingSegment,
): MarketingCampaign {
  return {
    ...campaign,
    segmentId: segment.id ?? null,
    segmentSnapshot: { segmentType: segment.segmentType, criteria: segment.criteria ?? MARKETING_DEFAULT_CRITERIA },
  };
}

/** An unusable text gives the default criteria beside its error. No caller in the app. */
export function parseMarketingCriteria(text: string): { criteria: UnknownRecord; error?: string } {
  const parsed = parseJson(text);
  if (isRecord(parsed)) return { criteria: parsed };
  const error = parsed === undefined ? 'Criteria JSON could not be parsed.' : 'Criteria must be a JSON object.';
  return { criteria: MARKETING_DEFAULT_CRITERIA, error };
}
