export {
  applyMarketingSegmentToCampaign,
  campaignCriteria,
  campaignSegmentType,
  MARKETING_DEFAULT_CRITERIA,
  parseMarketingCriteria,
} from './audience';
export type * from './campaign';
export {
  activeMarketingRecommendations,
  marketingConfirmationRecipientCount,
  marketingRecipientLabel,
  marketingTotals,
  segmentLabel,
} from './campaign-lists';
export {
  campaignPersonalOffers,
  defaultPersonalOffer,
  nativeCampaignOffers,
  nativeMarketingOffersError,
  offerToppingGroups,
  withNativeCampaignOffers,
} from './campaign-offers';
export { validateMarketingCampaign, type CampaignValidationContext } from './campaign-validation';
export {
  canUseSmsMmsMarketing,
  marketingChannel,
  marketingChannelOptions,
  smsSegments,
  type MarketingChannel,
} from './channels';
export { buildMarketingCampaignDraft, MARKETING_DEFAULT_HTML, MARKETING_DEFAULT_TEXT } from './draft';
export { validateEmailOffer } from './offer-validation';
export { MARKETING_SEGMENT_OPTIONS, type MarketingSegmentOption } from './segment-options';
