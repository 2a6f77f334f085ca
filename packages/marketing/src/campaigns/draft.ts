// No caller in the app.
import { buildSettings } from '@brivel/core';
import { trimmedText, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import { campaignSegmentType } from './audience';
import type { MarketingCampaign } from './campaign';
import { campaignPersonalOffers, withNativeCampaignOffers } from './campaign-offers';
import { marketingChannel } from './channels';
import { SINGLE_RECIPIENT_TEST } from './segment-options';

export const MARKETING_DEFAULT_HTML =
  '<h1>We saved you something fresh</h1><p>Come back this week and enjoy a special offer from our team.</p>';
export const MARKETING_DEFAULT_TEXT = 'Come back this week and enjoy a fresh offer from our team.';

/** The campaign as it is saved. */
export function buildMarketingCampaignDraft(
  campaign: MarketingCampaign,
  criteria: UnknownRecord,
  segmentType = campaignSegmentType(campaign),
): MarketingCampaign {
  const channel = marketingChannel(campaign);
  // Trimmed before the name is chosen, because a blank name falls back to it and then to the
  // channel, as in "SMS campaign".
  const subject = trimmedText(campaign.subject);
  const isTest = segmentType === SINGLE_RECIPIENT_TEST;
  // For a test, criteria is set to undefined on purpose: spread over the old snapshot it replaces
  // the stored criteria, and withoutAbsent then drops the key. Leaving it out would keep them.
  const audience = isTest ? { criteria: undefined, lockedRecipient: buildSettings.MARKETING_TEST_EMAIL } : { criteria };
  // Passing the offers through both helpers leaves one of the two fields filled at most. The
  // fields below must follow the spread to override it. Within the snapshot a lockedCustomerId
  // survives, while the segment type and audience are replaced.
  return {
    ...withNativeCampaignOffers(campaign, campaignPersonalOffers(campaign)),
    channel,
    name: trimmedText(campaign.name) || subject || `${channel} campaign`,
    subject,
    htmlBody: trimmedText(campaign.htmlBody) || MARKETING_DEFAULT_HTML,
    textBody: trimmedText(campaign.textBody) || MARKETING_DEFAULT_TEXT,
    segmentId: isTest ? null : campaign.segmentId,
    segmentSnapshot: withoutAbsent({ ...campaign.segmentSnapshot, segmentType, ...audience }),
  };
}
