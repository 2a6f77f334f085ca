import { asList } from '@brivel/core/values';
import type { RldTransitionStatus } from '@brivel/records';

type KnownStatus = RldTransitionStatus | null | undefined;

export function hasConsumptionAreaLicense(status: KnownStatus): boolean {
  return asList(status?.licenseProfile?.declaredLicenseTypes).includes('CONSUMPTION_AREA');
}

/** Licensed, set up and reporting to the regulator, whatever is in stock. */
export function isConsumptionAreaConnected(status: KnownStatus): boolean {
  const provider = status?.effectiveProvider?.toUpperCase();
  return (
    hasConsumptionAreaLicense(status) &&
    status?.setupStatus === 'ACTIVE' &&
    (provider === 'RLD' || provider === 'DAV2I')
  );
}

/** `count` is the number of items in stock in the consumption room. No caller in the app. */
export function isConsumptionAreaOperational(status: KnownStatus, count = 0): boolean {
  return isConsumptionAreaConnected(status) && count > 0;
}
