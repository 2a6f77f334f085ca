import { getActiveCashierSession, getStoredValue, setStoredValue } from '@brivel/core';
import { asRecord, isRecord, parseJson, trimmedText } from '@brivel/core/values';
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

/** The profile as JSON, by which labels print while the service can't be asked. */
const copyKey = (tenant: string) => `${PARAMETER}:${tenant}`;

/** A full disk must not keep the profile from this label. */
const keepCopy = (tenant: string, profile: LabelStockProfile) =>
  setStoredValue(copyKey(tenant), JSON.stringify(profile)).catch(() => undefined);

async function readCopy(tenant: string): Promise<LabelStockProfile | null> {
  const copy = parseJson(await getStoredValue(copyKey(tenant)).catch(() => null));
  return isRecord(copy) ? labelStockProfileForTenant(parseLabelStockProfile(copy), tenant) : null;
}

async function askForProfile(tenant: string): Promise<LabelStockProfile> {
  const row = await readStoredRow(PARAMETER);
  const profile = row
    ? labelStockProfileForTenant(parseLabelStockProfile(row.value), tenant)
    : defaultLabelStockProfileForTenant(tenant);
  if (activeTenant() === tenant) await keepCopy(tenant, profile);
  return profile;
}

/** One business's branding never reaches another's label. */
export async function loadLabelStockProfile(): Promise<LabelStockProfile> {
  const tenant = activeTenant();
  if (!tenant) return DEFAULT_LABEL_STOCK_PROFILE;
  const copy = await readCopy(tenant);
  const profile = await withinPatience(askForProfile(tenant), copy !== null).catch(
    () => copy ?? defaultLabelStockProfileForTenant(tenant),
  );
  return activeTenant() === tenant ? profile : DEFAULT_LABEL_STOCK_PROFILE;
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
  await writeConfigurationValue(row, PARAMETER, JSON.stringify(profile));
  if (activeTenant() !== tenant) throw new Error(TENANT_CHANGED);
  await keepCopy(tenant, profile);
  return labelStockProfileForTenant(profile, tenant);
}
