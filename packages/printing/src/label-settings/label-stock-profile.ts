import { getActiveCashierSession } from '@brivel/core';
import { asRecord, trimmedText } from '@brivel/core/values';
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

/** `stored` with what was changed from `shown` to `chosen`. A field that `chosen` lacks has been changed as well. */
function withChoices(stored: unknown, shown: LabelStockProfile, chosen: LabelStockProfile): LabelStockProfile {
  const [before, after] = [asRecord(shown), asRecord(chosen)];
  const changed = Object.keys({ ...before, ...after }).filter((field) => after[field] !== before[field]);
  const changes = Object.fromEntries(changed.map((field) => [field, after[field]]));
  return parseLabelStockProfile({ ...parseLabelStockProfile(stored), ...changes });
}

/**
 * Changes only what was chosen otherwise than `shown`. That may be older than another station's change, or the defaults
 * while the business's settings couldn't be read. Answers the profile that holds now.
 */
export async function saveLabelStockProfile(
  chosen: LabelStockProfile,
  shown: LabelStockProfile,
): Promise<LabelStockProfile> {
  const tenant = activeTenant();
  if (!tenant) throw new Error('Sign in to a tenant before saving label stock settings.');

  const row = await readStoredRow(PARAMETER);
  if (activeTenant() !== tenant) throw new Error(TENANT_CHANGED);
  const profile = withChoices(row ? row.value : shown, shown, chosen);
  const value = JSON.stringify(profile);
  await writeConfigurationValue(row, PARAMETER, value);
  if (activeTenant() !== tenant) throw new Error(TENANT_CHANGED);
  await keepSetting(PARAMETER, { ...row, parameter: PARAMETER, value });
  return labelStockProfileForTenant(profile, tenant);
}
