import { cashierApi } from '@brivel/api';
import { recordsIn } from '@brivel/core/values';
import { CANNABIS_RETAIL_LICENSE_SETTING } from '@brivel/receipts';
import { readKeptSetting } from './kept-settings';

export const LICENSE_UNREADABLE = 'The store’s license number could not be read. Try again.';

/** The others stay off the device: among them is the password of the state's system. */
const PRINTED: readonly unknown[] = [
  CANNABIS_RETAIL_LICENSE_SETTING,
  'ccdLicenseNumber',
  'licenseNumber',
  'taxIncluded',
];

/** The last ones read when they can't be read now. Undefined is not none: a store may have a licence all the same. */
export async function readCannabisSettings(storeId: number): Promise<readonly unknown[] | undefined> {
  const settings = await readKeptSetting(`cannabis:${storeId}`, async () => {
    const reply: unknown = (await cashierApi.settings.getCannabisSettings(storeId)) ?? [];
    // A page of some Wi-Fi's login, for one.
    if (!Array.isArray(reply)) throw new Error('The store’s cannabis settings could not be read.');
    return recordsIn(reply).filter(({ name }) => PRINTED.includes(name));
  });
  return Array.isArray(settings) ? settings : undefined;
}
