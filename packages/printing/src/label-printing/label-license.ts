/*
 * Puts the store's retail licence number on a cannabis label job and throws when it can't; other
 * jobs pass through untouched. The settings read takes time, so the store's runtime scope is taken
 * before it and checked again after it.
 */
import { authStore, getActiveOfflineRuntimeScope, isOfflineRuntimeScopeActive } from '@brivel/core';
import { cannabisRetailLicenseSettingValue } from '@brivel/receipts';
import { requestCannabisReceiptLicense } from '@brivel/regulator';
import { isCannabisLabelJob } from '../labels/label-kind';
import type { LabelJob } from '../labels/label.types';
import { LICENSE_UNREADABLE, readCannabisSettings } from '../server-config/cannabis-settings';

/** No cannabis label prints without the store's retail licence number. */
export async function withCannabisLabelLicense(job: LabelJob): Promise<LabelJob> {
  if (!isCannabisLabelJob(job)) return job;
  const { storeId } = authStore.getState();
  if (!storeId) throw new Error('Select a store before printing cannabis labels.');

  const owner = getActiveOfflineRuntimeScope();
  const settings = await readCannabisSettings(storeId);
  if (!isOfflineRuntimeScopeActive(owner)) throw new Error('The active store changed. Retry printing the label.');
  if (!settings) throw new Error(LICENSE_UNREADABLE);

  const licenseNumber = cannabisRetailLicenseSettingValue(settings);
  // Settings that were read but hold no number, such as an empty list, raise the request to enter
  // one. Unreadable settings have already thrown above, without that request.
  if (!licenseNumber) {
    requestCannabisReceiptLicense(storeId);
    throw new Error('Set the cannabis retail license used on customer receipts before printing compliance labels.');
  }
  // Copies each level, so the caller's job keeps its own content.
  return { ...job, content: { ...job.content, basicInfo: { ...job.content.basicInfo, licenseNumber } } };
}
