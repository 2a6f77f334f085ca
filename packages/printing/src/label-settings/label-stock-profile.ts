import { getActiveCashierSession } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { LabelStockProfile } from '../labels/label.types';
import {
  DEFAULT_LABEL_STOCK_PROFILE,
  LABEL_STOCK_PROFILE_PARAMETER as PARAMETER,
  parseLabelStockProfile,
} from '../labels/stock/stock-profile';
import { defaultLabelStockProfileForTenant, labelStockProfileForTenant } from '../labels/stock/tenant-rules';
import {
  getConfigurationByParameter,
  readStoredRow,
  writeConfigurationValue,
} from '../server-config/configuration-rows';
import { keepSetting } from '../server-config/kept-settings';

const TENANT_CHANGED = 'Tenant changed while saving label stock settings. Please try again.';

const activeTenant = () => trimmedText(getActiveCashierSession().tenantName).toLowerCase();

/** One business's branding never reaches another's label. */
export async function loadLabelStockProfile(): Promise<LabelStockProfile> {
  const tenant = activeTenant();
  if (!tenant) return DEFAULT_LABEL_STOCK_PROFILE;
  const row = await getConfigurationByParameter(PARAMETER);
  if (activeTenant() !== tenant) return DEFAULT_LABEL_STOCK_PROFILE;
  return row
    ? labelStockProfileForTenant(parseLabelStockProfile(row.value), tenant)
    : defaultLabelStockProfileForTenant(tenant);
}

/** Stored as it was chosen: the tenant's own rules are applied when it is loaded. */
export async function saveLabelStockProfile(chosen: LabelStockProfile): Promise<void> {
  const tenant = activeTenant();
  if (!tenant) throw new Error('Sign in to a tenant before saving label stock settings.');
  const value = JSON.stringify(parseLabelStockProfile(chosen));

  const row = await readStoredRow(PARAMETER);
  if (activeTenant() !== tenant) throw new Error(TENANT_CHANGED);
  await writeConfigurationValue(row, PARAMETER, value);
  if (activeTenant() !== tenant) throw new Error(TENANT_CHANGED);
  await keepSetting(PARAMETER, { ...row, parameter: PARAMETER, value });
}
