import { buildSettings } from '@brivel/core';
import { numberOr, trimmedText } from '@brivel/core/values';
import { roundPlainCurrency } from '@brivel/sale-rules';
import { isCardPresentLabel } from './processor-rates';

/** From this many dollars on, a card-present payment carries the larger fixed fee. */
export const SMALL_ORDER_THRESHOLD = 10;

export interface PlatformFeeInput {
  readonly useConnectedAccount: boolean;
  readonly orderSubtotal: number;
  readonly paymentMethodLabel: string;
}

/** Who pays a platform fee although their payments don't go through a connected account. */
export interface LegacyPlatformFeeConfig {
  readonly platformFeeBpsForQualifiedTenant: number;
  readonly qualifiedTenant: { readonly restaurantNameUpper: string; readonly businessTypeLower: string } | null;
}

function configuredPlatformFee(): LegacyPlatformFeeConfig {
  const restaurantNameUpper = buildSettings.PLATFORM_FEE_RESTAURANT_NAME.toUpperCase();
  return {
    platformFeeBpsForQualifiedTenant: 150,
    qualifiedTenant: restaurantNameUpper ? { restaurantNameUpper, businessTypeLower: 'restaurant' } : null,
  };
}

/** The basis points count only without a connected account. */
export function getPlatformFeeWithServerOverride(input: PlatformFeeInput, platformFeeBps?: number | null): number {
  const { orderSubtotal } = input;
  if (!input.useConnectedAccount) {
    return roundPlainCurrency((orderSubtotal * Math.max(0, numberOr(platformFeeBps, 0))) / 10_000);
  }
  const isLargeInPerson = isCardPresentLabel(input.paymentMethodLabel) && orderSubtotal >= SMALL_ORDER_THRESHOLD;
  return roundPlainCurrency(orderSubtotal * 0.01 + (isLargeInPerson ? 0.25 : 0.1));
}

export function getPlatformFeeForStripeLegacyParity(
  input: PlatformFeeInput,
  restaurantName?: string | null,
  businessType?: string | null,
  config: LegacyPlatformFeeConfig = configuredPlatformFee(),
): number {
  const tenant = config.qualifiedTenant;
  const type = trimmedText(businessType).toLowerCase();
  const qualifies =
    tenant !== null &&
    trimmedText(restaurantName).toUpperCase() === tenant.restaurantNameUpper &&
    (type === '' || type === tenant.businessTypeLower);
  return getPlatformFeeWithServerOverride(input, qualifies ? config.platformFeeBpsForQualifiedTenant : 0);
}
