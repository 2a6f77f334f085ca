import type { UnknownRecord } from '@brivel/core/values';
import type { MarketingOfferTerms } from '@brivel/records';

/** One offer of a campaign. The service issues each recipient their own codes from it. */
export type PersonalOfferConfig = MarketingOfferTerms;

export interface MarketingAudience {
  readonly segmentType?: string | null;
  /** Thresholds by name, which the service evaluates. */
  readonly criteria?: unknown;
  readonly lockedRecipient?: string | null;
  readonly lockedCustomerId?: number | string | null;
}

export interface MarketingCampaign {
  /** Absent until the draft is first saved. */
  readonly id?: number | null;
  readonly name?: string | null;
  readonly subject?: string | null;
  readonly htmlBody?: string | null;
  /** Also the message of an SMS or MMS. */
  readonly textBody?: string | null;
  readonly channel?: string | null;
  readonly segmentId?: number | null;
  readonly segmentSnapshot?: MarketingAudience | null;
  /** One offer, or a list; never both. */
  readonly offerConfig?: PersonalOfferConfig | null;
  readonly offerConfigs?: readonly PersonalOfferConfig[] | null;
  readonly status?: string | null;
  readonly recipientCount?: number | null;
  readonly sentCount?: number | null;
  readonly failedCount?: number | null;
  readonly unsubscribedCount?: number | null;
}

export interface MarketingSegment {
  readonly id?: number | null;
  readonly name?: string | null;
  readonly segmentType?: string | null;
  readonly criteria?: UnknownRecord | null;
}

export interface MarketingRecipient {
  readonly id?: number | null;
  readonly customerId?: number | null;
  readonly displayName?: string | null;
  readonly email?: string | null;
  readonly mobileNumber?: string | null;
}

export interface MarketingRecommendation {
  readonly status?: string | null;
}
