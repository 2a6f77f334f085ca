/*
 * Maps marketing work onto service calls: a method builds a path and, where needed, a body, and
 * hands them to the shared `api`. Nothing is kept between calls, so saved drafts, ids and page
 * offsets are the caller's to hold. Replies without a type argument have no shape promised here.
 * `resolvePersonalOffer` turns null ids and a false flag into undefined so that `withoutAbsent`
 * drops them, while an order type of 0 is still sent.
 */
import { withoutAbsent } from '@brivel/core/values';
import type { EmailOfferResolution, MarketingOffer } from '@brivel/records';
import type { ApiClient } from '../../client';
import { encoded, path, withQuery, type Id, type Moment } from '../../paths';
import { LONG_WORK, NO_BODY, operations, serviceCalls, type RequestBody } from '../support';

/** How an offer's code reached the register. */
export type PersonalOfferSource = 'LOOKUP' | 'MANUAL_CODE' | 'QR_SCAN' | 'BARCODE_SCAN';

/**
 * Only `id` is read here; the index signature lets the other fields pass on to the service as they
 * are.
 */
export interface MarketingCampaignDraft {
  readonly id?: Id | null;
  readonly [field: string]: unknown;
}

/**
 * Call options for the three calls that work on a mobile number, which name `settings` in place of
 * the `reports` default.
 */
const CONSENT = { domain: 'settings' } as const;
/**
 * Sent as the limit of a name review, so a caller that pages moves `offset` by the same 100: 0,
 * 100, 200.
 */
const NAME_REVIEW_PAGE_SIZE = 100;

export function createMarketingDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'reports', ...LONG_WORK });

  return operations({
    // Sign-up and acquisition offers
    fetchSignupRewards: () => api.get('marketing/signup-offers'),
    // The path carries no id, so anything that identifies the offer has to be in the body.
    saveSignupReward: (offer: RequestBody) => api.put('marketing/signup-offers', offer),
    fetchSignupRewardProduct: (productId: Id) => api.get(path`marketing/signup-offers/catalog/${productId}`),
    fetchSignupRewardMetrics: () => api.get('marketing/signup-offers/metrics'),
    fetchAcquisitionOffers: () => api.get('marketing/acquisition-offers'),
    fetchAcquisitionMeasurementReadiness: () => api.get('marketing/acquisition-offers/measurement-readiness'),
    saveAcquisitionOffer: (offer: RequestBody) => api.put('marketing/acquisition-offers', offer),
    // The host is free text inside a query string and is therefore encoded, unlike the id.
    acquisitionLandingLink: (id: Id, host: string) =>
      api.get(path`marketing/acquisition-offers/${id}/landing-link?host=${encoded(host)}`),

    // Consent
    fetchUnsubscribeTypesByMobile: (mobile: string) =>
      api.get<string[]>(path`marketing/unsubscribeTypes/${encoded(mobile)}`, CONSENT),
    // Mobile and type both become path segments, so each is encoded: a raw `/` would split one in
    // two. That leaves nothing for a body.
    subscribeByMobile: (mobile: string, type: string) =>
      api.put(path`marketing/subscribe/${encoded(mobile)}/${encoded(type)}`, NO_BODY, CONSENT),
    unsubscribeByMobile: (mobile: string, type: string) =>
      api.put(path`marketing/unsubscribe/${encoded(mobile)}/${encoded(type)}`, NO_BODY, CONSENT),
    // Counts by channel, not by mobile, and stays with the `reports` default.
    fetchUnsubscribeCount: (channel = 'email') => api.get(path`marketing/subscriber/count/${encoded(channel)}`),

    // Personal offers
    resolvePersonalOffer: (
      code: string,
      storeId: Id,
      source: PersonalOfferSource = 'LOOKUP',
      orderTypeId?: Id | null,
      productId?: Id | null,
      configurationOnly = false,
    ) =>
      api.post<EmailOfferResolution>(
        'marketing/offers/resolve',
        withoutAbsent({
          code,
          storeId,
          source,
          orderTypeId: orderTypeId ?? undefined,
          productId: productId ?? undefined,
          configurationOnly: configurationOnly || undefined,
        }),
      ),
    fetchPersonalOfferCatalog: () => api.get('marketing/offers/catalog'),
    // The channel is fixed to `IN_STORE`, so callers cannot ask for the offers of another one.
    fetchGuestOffers: (guestId: Id, storeId: Id) =>
      api.get<MarketingOffer[]>(path`marketing/offers/guest/${guestId}?storeId=${storeId}&channel=IN_STORE`),
    previewPersonalOffer: (offer: RequestBody) => api.post('marketing/offers/preview', offer),
    fetchOfferMetrics: (id: Id) => api.get(path`marketing/offers/campaign/${id}/metrics`),

    // Audiences
    reviewNames: (segmentType: string, criteria: unknown, offset = 0) =>
      api.post('marketing/platform/names/review', { segmentType, criteria, offset, limit: NAME_REVIEW_PAGE_SIZE }),
    fetchSegments: () => api.get('marketing/platform/segments'),
    saveSegment: (segment: RequestBody) => api.post('marketing/platform/segments', segment),
    // Leaving out the limit asks for 10. The channel goes into the body as given, without the
    // `withoutAbsent` step that personal offers take.
    previewSegment: (segmentType: string, criteria: unknown, limit = 10, channel?: string | null) =>
      api.post('marketing/platform/segments/preview', { segmentType, criteria, limit, channel }),

    // Campaigns
    fetchCampaigns: (limit = 50) => api.get(path`marketing/platform/campaigns?limit=${limit}`),
    fetchCampaignMetrics: (id: Id) => api.get(path`marketing/platform/campaigns/${id}/metrics`),
    // A missing, null or 0 id creates with POST; an id such as 12 updates that campaign with PUT.
    // The whole draft is the body both times, id included. Once a campaign is created, its id must
    // be put into the draft before the next save, or the draft is posted as new again.
    saveCampaign: (campaign: MarketingCampaignDraft) =>
      campaign.id
        ? api.put(path`marketing/platform/campaigns/${campaign.id}`, campaign)
        : api.post('marketing/platform/campaigns', campaign),
    // Sends the moment alone, so edits to a draft have to be saved before this call to reach the
    // service.
    scheduleCampaign: (id: Id, scheduledAt: Moment) =>
      api.post(path`marketing/platform/campaigns/${id}/schedule`, { scheduledAt }),
    sendCampaign: (id: Id) => api.post(path`marketing/platform/campaigns/${id}/send`, {}),
    sendCampaignTest: (id: Id, request: RequestBody) =>
      api.post(path`marketing/platform/campaigns/${id}/test`, request),
    // Takes the same arguments and body as `scheduleCampaign`; only the path makes it a test, so
    // mixing up the two would schedule the campaign itself.
    scheduleTrackedEmailTest: (id: Id, scheduledAt: Moment) =>
      api.post(path`marketing/platform/campaigns/${id}/schedule-tracked-test`, { scheduledAt }),
    sendCampaignTrackedProductionTest: (id: Id) =>
      api.post(path`marketing/platform/campaigns/${id}/tracked-production-test`, {}),
    // The tracked production test has its own status call below; this path does not stand in for
    // it.
    fetchCampaignTestStatus: (id: Id) => api.get(path`marketing/platform/campaigns/${id}/test-status`),
    fetchCampaignTrackedProductionTestStatus: (id: Id) =>
      api.get(path`marketing/platform/campaigns/${id}/tracked-production-test-status`),
    fetchCampaignRecipients: (id: Id) => api.get(path`marketing/platform/campaigns/${id}/recipients`),
    fetchClickFollowUp: (id: Id) => api.get(path`marketing/platform/campaigns/${id}/click-follow-up`),
    // Shares its path with `fetchClickFollowUp`; only the HTTP method tells reading from changing.
    updateClickFollowUp: (id: Id, settings: RequestBody) =>
      api.post(path`marketing/platform/campaigns/${id}/click-follow-up`, settings),
    // Names one recipient of the campaign in the body. The reason is a fixed text, so callers
    // cannot state another.
    holdClickFollowUp: (id: Id, recipientId: Id) =>
      api.post(path`marketing/platform/campaigns/${id}/click-follow-up/hold`, {
        recipientId,
        reason: 'Replied / staff requested stop',
      }),

    // Templates, assets and media
    fetchTemplates: () => api.get('marketing/platform/templates'),
    saveTemplate: (template: RequestBody) => api.post('marketing/platform/templates', template),
    deleteTemplate: (id: Id) => api.delete(path`marketing/platform/templates/${id}`),
    fetchAssets: () => api.get('marketing/platform/assets'),
    saveAsset: (asset: RequestBody) => api.post('marketing/platform/assets', asset),
    presignAssetUpload: (request: RequestBody) => api.post('marketing/platform/assets/presign', request),
    deleteAsset: (id: Id) => api.delete(path`marketing/platform/assets/${id}`),
    fetchMedia: (limit = 250) => api.get(path`marketing/platform/media?limit=${limit}`),
    // The path names only the product, so the request has to say which media to attach. The same
    // goes for stores below.
    attachMediaToProduct: (productId: Id, request: RequestBody) =>
      api.post(path`marketing/platform/media/product/${productId}/attach`, request),
    attachMediaToStore: (storeId: Id, request: RequestBody) =>
      api.post(path`marketing/platform/media/store/${storeId}/attach`, request),

    // Recommendations
    fetchRecommendations: () => api.get('marketing/platform/recommendations'),
    // The store goes into the query, and the body stays empty.
    refreshRecommendations: (storeId?: Id | null) =>
      api.post(withQuery('marketing/platform/recommendations/refresh', { storeId }), {}),
    acceptRecommendation: (id: Id) => api.post(path`marketing/platform/recommendations/${id}/accept`, {}),
    dismissRecommendation: (id: Id) => api.post(path`marketing/platform/recommendations/${id}/dismiss`, {}),

    // Senders
    verifyEmailDomain: (email?: string | null) =>
      api.post('marketing/platform/email-domain/verify', email ? { email } : {}),
    fetchSmsSenderStatus: () => api.get('sms-senders'),
    saveTwilioSmsSender: (account: RequestBody) => api.post('sms-senders/twilio', account),
    // Sends only the receiving number; the choice of sender is left to the service.
    testSmsSender: (toMobile: string) => api.post('sms-senders/test', { toMobile }),
    disconnectSmsSender: () => api.delete('sms-senders'),

    // The marketing assistant
    fetchAiMarketingIntegrationStatus: () => api.get('marketing/assistant/integrations'),
    fetchAiMarketingSocialStatus: () => api.get('marketing/assistant/social/status'),
    // Connecting an account runs in order: authorize here, then the callback with what the
    // provider returned, then the choice of a resource.
    startAiMarketingSocialOAuth: (request: RequestBody) =>
      api.post('marketing/assistant/social/oauth/authorize', request),
    completeAiMarketingSocialOAuth: (request: RequestBody) =>
      api.post('marketing/assistant/social/oauth/callback', request),
    selectAiMarketingSocialResource: (request: RequestBody) =>
      api.post('marketing/assistant/social/resources/select', request),
    disconnectAiMarketingSocialProvider: (provider: string) =>
      api.delete(path`marketing/assistant/social/connections/${provider}`),
    fetchMonthlyMarketingGoal: () => api.get('marketing/assistant/monthly-goal'),
    saveMonthlyMarketingGoal: (goal: RequestBody) => api.put('marketing/assistant/monthly-goal', goal),
    // Takes no input, so a goal that is still being edited is not part of the request.
    generateMonthlyGoalExamples: () => api.post('marketing/assistant/monthly-goal/examples', {}),
    fetchAiMarketingPlans: (limit = 10) => api.get(path`marketing/assistant/plans?limit=${limit}`),
    fetchAiMarketingPlan: (id: Id) => api.get(path`marketing/assistant/plans/${id}`),
    generateAiMarketingPlan: (request: RequestBody) => api.post('marketing/assistant/plans/generate', request),
    approveAiMarketingPlan: (id: Id, note: string) => api.post(path`marketing/assistant/plans/${id}/approve`, { note }),
    refreshAiMarketingPlanResults: (id: Id) => api.post(path`marketing/assistant/plans/${id}/refresh-results`, {}),
    // Items are addressed by their own id, without the plan's. Both are typed `Id`, so the
    // compiler does not notice a plan id passed here.
    updateAiMarketingPlanItem: (id: Id, item: RequestBody) => api.put(path`marketing/assistant/items/${id}`, item),
    approveAiMarketingPlanItem: (id: Id, note: string) =>
      api.post(path`marketing/assistant/items/${id}/approve`, { note }),
    rejectAiMarketingPlanItem: (id: Id, note: string) =>
      api.post(path`marketing/assistant/items/${id}/reject`, { note }),
    publishAiMarketingPlanItem: (id: Id, request: RequestBody) =>
      api.post(path`marketing/assistant/items/${id}/publish`, request),
    // Takes the id of a plan item, not of a campaign, and has a path apart from
    // `publishAiMarketingPlanItem`.
    createAiMarketingMetaCampaign: (id: Id, request: RequestBody) =>
      api.post(path`marketing/assistant/items/${id}/meta-campaign`, request),
  });
}
