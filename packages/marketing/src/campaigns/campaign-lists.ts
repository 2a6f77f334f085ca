// No caller in the app.
import { numberOr } from '@brivel/core/values';
import { readableStatus } from '../readable-status';
import type { MarketingCampaign, MarketingRecipient, MarketingRecommendation, MarketingSegment } from './campaign';

/**
 * Status is compared without regard to case, so "scheduled" and "SCHEDULED" both count, while a
 * campaign without a status does not.
 */
export function marketingTotals(campaigns: readonly MarketingCampaign[]) {
  // The key type admits only campaign fields whose names end in Count, so a text field such as
  // status does not compile here. A null or absent count adds 0.
  const sumOf = (count: keyof MarketingCampaign & `${string}Count`) =>
    campaigns.reduce((sum, campaign) => sum + (campaign[count] ?? 0), 0);
  return {
    recipients: sumOf('recipientCount'),
    sent: sumOf('sentCount'),
    failed: sumOf('failedCount'),
    unsubscribed: sumOf('unsubscribedCount'),
    scheduled: campaigns.filter(({ status }) => status?.toUpperCase() === 'SCHEDULED').length,
  };
}

export function activeMarketingRecommendations<Row extends MarketingRecommendation>(rows: readonly Row[]): Row[] {
  // A row without a status counts as open.
  return rows.filter(({ status }) => (status ?? 'OPEN').toUpperCase() === 'OPEN');
}

export function marketingRecipientLabel({
  displayName,
  email,
  mobileNumber,
  customerId,
  id,
}: MarketingRecipient): string {
  // Only null or absent values fall through, so an empty displayName is returned as it is. With
  // neither id, the trim leaves just "Customer".
  return displayName ?? email ?? mobileNumber ?? `Customer ${customerId ?? id ?? ''}`.trim();
}

/** The first count that is given. */
export function marketingConfirmationRecipientCount(first?: unknown, second?: unknown): number {
  // A first count of 0 still wins over a second of 12, and a negative count becomes 0.
  return Math.max(0, numberOr(first ?? second, 0));
}

export function segmentLabel({ name, segmentType }: MarketingSegment): string {
  // Unlike the recipient label, an empty name also gives way here.
  return name || readableStatus(segmentType);
}
