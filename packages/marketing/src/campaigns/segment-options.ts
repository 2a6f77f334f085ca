// No caller in the app.
import { buildSettings } from '@brivel/core';

/**
 * One audience to choose from: type is the code, while label and description are wording only.
 */
export interface MarketingSegmentOption {
  readonly type: string;
  readonly label: string;
  readonly description: string;
}

/**
 * buildMarketingCampaignDraft compares the segment type with this exact text. A match drops the
 * criteria and the segment id and locks the draft to the configured test address. If the text
 * changed, a campaign still carrying the old one would be drafted as an ordinary audience, without
 * that address.
 */
export const SINGLE_RECIPIENT_TEST = 'SINGLE_RECIPIENT_TEST';

/**
 * The entries carry no criteria, so the periods and thresholds in their descriptions are words
 * only, and editing them here does not change who is selected.
 */
export const MARKETING_SEGMENT_OPTIONS: readonly MarketingSegmentOption[] = [
  {
    type: SINGLE_RECIPIENT_TEST,
    label: 'Single-recipient email test',
    // A getter, so the address is looked up at each access and not once when the module loads.
    // Copying the entry by spread fixes the text at that moment.
    get description() {
      return `Only ${buildSettings.MARKETING_TEST_EMAIL}; the backend locks one existing customer.`;
    },
  },
  {
    type: 'PURCHASE_HISTORY',
    label: 'Past purchasers',
    description: 'Guests with paid purchase history; deduplicated and suppressed before delivery.',
  },
  { type: 'RECENT_365', label: 'Recent (past year)', description: 'Customers with a paid order in the past 365 days.' },
  {
    type: 'LAPSED_1_2_YEARS',
    label: 'Lapsed (1–2 years)',
    description: 'Customers whose last paid order was 1–2 years ago.',
  },
  {
    type: 'UNENGAGED_2_PLUS_YEARS',
    label: 'Unengaged (2+ years)',
    description: 'Customers whose last paid order was more than two years ago.',
  },
  { type: 'INACTIVE', label: 'Inactive', description: 'Customers with orders outside the recent window.' },
  { type: 'FREQUENT', label: 'Frequent', description: 'Customers above the repeat order threshold.' },
  { type: 'HIGH_VALUE', label: 'High-value', description: 'Customers above the spend threshold.' },
  { type: 'NEW_CUSTOMER', label: 'New', description: 'Recent first-time customers.' },
  { type: 'BIRTHDAY', label: 'Birthday', description: 'Customers with a birthday window match.' },
  { type: 'WINBACK', label: 'Win-back', description: 'Dormant customers who have spent before.' },
  { type: 'PRODUCT_RECOMMENDATION', label: 'Product', description: 'Customers tied to product purchase behavior.' },
  { type: 'COUPON_CAMPAIGN', label: 'Coupon', description: 'Customers eligible for offer-led outreach.' },
];
