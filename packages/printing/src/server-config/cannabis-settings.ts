import { cashierApi } from '@brivel/api';
import { recordsIn } from '@brivel/core/values';
import { CANNABIS_RETAIL_LICENSE_SETTING, cannabisRetailLicenseSettingValue } from '@brivel/receipts';
import { cacheCannabisReceiptLicense, getCachedCannabisReceiptLicense } from '@brivel/regulator';
import { keepSetting, lastKeptSetting, readKeptSetting } from './kept-settings';

export const LICENSE_UNREADABLE = 'The store’s license number could not be read. Try again.';

/** The others stay off the device: among them is the password of the state's system. */
const PRINTED: readonly unknown[] = [
  CANNABIS_RETAIL_LICENSE_SETTING,
  'ccdLicenseNumber',
  'licenseNumber',
  'taxIncluded',
];

const keptName = (storeId: number) => `cannabis:${storeId}`;

const withLicense = (settings: readonly unknown[], value: string): readonly unknown[] => [
  ...recordsIn(settings).filter(({ name }) => name !== CANNABIS_RETAIL_LICENSE_SETTING),
  { name: CANNABIS_RETAIL_LICENSE_SETTING, value },
];

/** The last ones read when they can't be read now. Undefined is not none: a store may have a licence all the same. */
export async function readCannabisSettings(storeId: number): Promise<readonly unknown[] | undefined> {
  let answered: unknown;
  const settings = await readKeptSetting(keptName(storeId), async () => {
    const reply: unknown = (await cashierApi.settings.getCannabisSettings(storeId)) ?? [];
    // A page of some Wi-Fi's login, for one.
    if (!Array.isArray(reply)) throw new Error('The store’s cannabis settings could not be read.');
    return (answered = recordsIn(reply).filter(({ name }) => PRINTED.includes(name)));
  });
  if (Array.isArray(settings) && settings === answered) {
    cacheCannabisReceiptLicense(storeId, cannabisRetailLicenseSettingValue(settings));
    return settings;
  }
  // The number may have been typed in since they were kept.
  const typed = getCachedCannabisReceiptLicense(storeId);
  const last = Array.isArray(settings) ? settings : undefined;
  return typed ? withLicense(last ?? [], typed) : last;
}

/** A number that was just stored at the service, for the prints that can't ask there. */
export async function keepRetailLicense(storeId: number, license: string): Promise<void> {
  cacheCannabisReceiptLicense(storeId, license);
  const kept = await lastKeptSetting(keptName(storeId));
  await keepSetting(keptName(storeId), withLicense(Array.isArray(kept) ? kept : [], license));
}
