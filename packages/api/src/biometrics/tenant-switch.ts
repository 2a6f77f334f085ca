import { authStore, bareTenantName, getActiveCashierSession } from '@brivel/core';
import { asRecord, trimmedText } from '@brivel/core/values';
import { orNull } from '../domains/support';
import { brivelApi } from '../facade';

export const MOBILE_BIOMETRIC_ENABLED_PARAMETER = 'mobileBiometricEnabled';

const OFF_BY_DEFAULT = ['rcv93bmtle'];
const ON_WORDS = ['1', 'true', 'yes', 'on', 'enabled'];
const OFF_WORDS = ['0', 'false', 'no', 'off', 'disabled'];

export function normalizeBiometricTenantName(tenant: unknown): string {
  return bareTenantName(tenant);
}

export function defaultMobileBiometricEnabled(tenant: unknown): boolean {
  return !OFF_BY_DEFAULT.includes(normalizeBiometricTenantName(tenant));
}

export function resolveMobileBiometricEnabled(configuredValue: unknown, tenant: unknown): boolean {
  const word = trimmedText(configuredValue).toLowerCase();
  if (ON_WORDS.includes(word)) return true;
  if (OFF_WORDS.includes(word)) return false;
  return defaultMobileBiometricEnabled(tenant);
}

/** Never fails. The setting is the signed-in tenant's; `tenantName` only chooses the default. */
export async function isMobileBiometricEnabledForTenant(tenantName?: string | null): Promise<boolean> {
  const tenant = trimmedText(tenantName) || getActiveCashierSession().tenantName;
  if (!authStore.getState().token) return defaultMobileBiometricEnabled(tenant);

  const entry = await orNull(() =>
    brivelApi.settings.fetchConfigurationByParameter(MOBILE_BIOMETRIC_ENABLED_PARAMETER),
  );
  return resolveMobileBiometricEnabled(asRecord(entry).value, tenant);
}
