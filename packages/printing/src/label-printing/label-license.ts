import { cashierApi } from '@brivel/api';
import { authStore } from '@brivel/core';
import { cannabisRetailLicenseSettingValue } from '@brivel/receipts';
import { requestCannabisReceiptLicense } from '@brivel/regulator';
import { isCannabisLabelJob } from '../labels/label-kind';
import { withinPatience } from '../server-config/kept-settings';
import type { LabelJob } from '../labels/label.types';

export const LICENSE_UNREADABLE = 'The store’s license number could not be read. Try again.';

/** A page of some Wi-Fi's login is no store without a licence: staff would be asked to type one in. */
function licenseIn(settings: unknown): string | undefined {
  if (settings != null && !Array.isArray(settings)) throw new Error(LICENSE_UNREADABLE);
  return cannabisRetailLicenseSettingValue(settings);
}

export type WithLabelLicense = (job: LabelJob) => Promise<LabelJob>;

function storeKey(): string {
  const { storeId, tenantSlug, loginIdentity } = authStore.getState();
  return JSON.stringify([storeId, tenantSlug, loginIdentity]);
}

/** No cannabis label prints without the store's retail licence number. Offline, the one last read for it is used. */
export function createLabelLicense(): WithLabelLicense {
  let last: { readonly key: string; readonly licenseNumber?: string } = { key: '' };

  return async (job) => {
    if (!isCannabisLabelJob(job)) return job;
    const { storeId } = authStore.getState();
    if (!storeId) throw new Error('Select a store before printing cannabis labels.');
    const key = storeKey();
    if (last.key !== key) last = { key };

    const read = cashierApi.settings.getCannabisSettings(storeId);
    const known = last.licenseNumber;
    const licenseNumber = await (known ? withinPatience(read) : read).then(licenseIn).catch((error: unknown) => {
      if (last.key === key && known) return known;
      throw error;
    });
    if (storeKey() !== key) throw new Error('The active store changed. Retry printing the label.');
    last = { key, licenseNumber };

    if (!licenseNumber) {
      requestCannabisReceiptLicense(storeId);
      throw new Error('Set the cannabis retail license used on customer receipts before printing compliance labels.');
    }
    return { ...job, content: { ...job.content, basicInfo: { ...job.content.basicInfo, licenseNumber } } };
  };
}

export const withCannabisLabelLicense = createLabelLicense();
