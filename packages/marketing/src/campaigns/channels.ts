// No caller in the app.
import { buildSettings, normalizeDoorDashTenantSlug as tenantKey } from '@brivel/core';
import type { MarketingCampaign } from './campaign';

export type MarketingChannel = 'EMAIL' | 'SMS' | 'MMS';

const SMS_SEGMENT_LENGTH = 160;

/**
 * An absent or unknown channel is treated as email, and "sms" becomes "SMS".
 */
export function marketingChannel(campaign: MarketingCampaign): MarketingChannel {
  const channel = campaign.channel?.toUpperCase();
  return channel === 'SMS' || channel === 'MMS' ? channel : 'EMAIL';
}

export function canUseSmsMmsMarketing(tenant: string | null | undefined): boolean {
  const key = tenantKey(tenant);
  // Both sides are normalised before the whole keys are compared. A tenant without a key is
  // refused first, as it could otherwise match a blank entry in the setting.
  return key !== '' && buildSettings.SMS_MARKETING_TENANTS.split(',').some((allowed) => tenantKey(allowed) === key);
}

export function marketingChannelOptions(tenant: string | null | undefined): MarketingChannel[] {
  return canUseSmsMmsMarketing(tenant) ? ['EMAIL', 'SMS', 'MMS'] : ['EMAIL'];
}

export function smsSegments(message: string | null | undefined): number {
  // 161 characters round up to 2 segments.
  return Math.max(1, Math.ceil((message?.length ?? 0) / SMS_SEGMENT_LENGTH));
}
