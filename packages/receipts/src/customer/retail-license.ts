import { asList, asRecord, trimmedText } from '@brivel/core/values';
import { looseBusinessType } from './context';

export const CANNABIS_RETAIL_LICENSE_SETTING = 'cannabisRetailLicenseNumber';
export const CANNABIS_RETAIL_LICENSE_REQUIRED_MESSAGE =
  'A cannabis retail license number is required before a customer receipt can print.';

function settingValue(settings: unknown, name: string): string | undefined {
  const row = asList(settings)
    .map(asRecord)
    .find((setting) => setting.name === name);
  return trimmedText(row?.value) || undefined;
}

/** The dedicated setting, which alone decides whether a receipt may print. */
export function cannabisRetailLicenseSettingValue(settings: unknown): string | undefined {
  return settingValue(settings, CANNABIS_RETAIL_LICENSE_SETTING);
}

/** The number to print; two older settings may supply it. */
export function cannabisRetailLicenseFromSettings(settings: unknown): string | undefined {
  return (
    cannabisRetailLicenseSettingValue(settings) ??
    settingValue(settings, 'ccdLicenseNumber') ??
    settingValue(settings, 'licenseNumber')
  );
}

export function cannabisReceiptNeedsRetailLicense(
  businessType?: string | null,
  licenseNumber?: string | null,
): boolean {
  return looseBusinessType({ businessType }) === 'cannabis' && trimmedText(licenseNumber) === '';
}
