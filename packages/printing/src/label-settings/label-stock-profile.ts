import { ApiHttpError, brivelApi, readConfigurationRow } from '@brivel/api';
import { getActiveCashierSession } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { LabelStockProfile } from '../labels/label.types';
import {
  DEFAULT_LABEL_STOCK_PROFILE,
  LABEL_STOCK_PROFILE_PARAMETER as PARAMETER,
  parseLabelStockProfile,
} from '../labels/stock/stock-profile';
import { defaultLabelStockProfileForTenant, labelStockProfileForTenant } from '../labels/stock/tenant-rules';
import { readStoredRow, writeConfigurationValue } from '../server-config/configuration-rows';
import { withinPatience } from '../server-config/kept-settings';

const TENANT_CHANGED = 'Tenant changed while saving label stock settings. Please try again.';

const activeTenant = () => trimmedText(getActiveCashierSession().tenantName).toLowerCase();
const cacheKey = (tenant: string) => `${PARAMETER}:${tenant}`;
const cache = (tenant: string, profile: LabelStockProfile) =>
  device.storage.setItem(cacheKey(tenant), JSON.stringify(profile));

function profileOf(stored: string | null | undefined, tenant: string): LabelStockProfile {
  if (stored == null) return defaultLabelStockProfileForTenant(tenant);
  return labelStockProfileForTenant(parseLabelStockProfile(stored), tenant);
}

/** The service's profile, else the last one seen. One business's branding never reaches another's label. */
export async function loadLabelStockProfile(): Promise<LabelStockProfile> {
  const tenant = activeTenant();
  if (!tenant) return DEFAULT_LABEL_STOCK_PROFILE;
  const hasChanged = () => activeTenant() !== tenant;

  async function keep(profile: LabelStockProfile): Promise<LabelStockProfile> {
    if (!hasChanged()) await cache(tenant, profile);
    return hasChanged() ? DEFAULT_LABEL_STOCK_PROFILE : profile;
  }

  async function ask(): Promise<LabelStockProfile> {
    try {
      const reply = await brivelApi.settings.fetchConfigurationByParameter(PARAMETER);
      return await keep(profileOf(readConfigurationRow(reply)?.value, tenant));
    } catch (error) {
      if (error instanceof ApiHttpError && error.status === 404) return keep(defaultLabelStockProfileForTenant(tenant));
      throw error;
    }
  }

  const cached = await device.storage.getItem(cacheKey(tenant)).catch(() => null);
  try {
    return await withinPatience(ask(), cached !== null);
  } catch {
    // With neither the service nor a copy, labels still print, on the tenant's default.
    return hasChanged() ? DEFAULT_LABEL_STOCK_PROFILE : profileOf(cached || null, tenant);
  }
}

/** Stored as it was chosen: the tenant's own rules are applied when it is loaded. */
export async function saveLabelStockProfile(chosen: LabelStockProfile): Promise<void> {
  const tenant = activeTenant();
  if (!tenant) throw new Error('Sign in to a tenant before saving label stock settings.');
  const profile = parseLabelStockProfile(chosen);

  const row = await readStoredRow(PARAMETER);
  if (activeTenant() !== tenant) throw new Error(TENANT_CHANGED);
  await writeConfigurationValue(row, PARAMETER, JSON.stringify(profile));
  if (activeTenant() !== tenant) throw new Error(TENANT_CHANGED);
  await cache(tenant, profile);
}
