import { isAdminOrManagerRole } from '@brivel/core/rules';
import { asRecord, lowerCased, recordsIn } from '@brivel/core/values';

export const CANNABIS_PURCHASE_COST_PROMPT_SETTING = 'purchaseCostPromptEnabled';

/** While a cashier works the register, the role of the account behind them doesn't count. */
export function canManageCannabisPurchaseCost(
  profileRole: unknown,
  cashierRole: unknown,
  cashierMode = false,
): boolean {
  return isAdminOrManagerRole(cashierMode ? cashierRole : profileRole);
}

export function readCannabisPurchaseCostPromptEnabled(settings: unknown): boolean {
  const rows = recordsIn(Array.isArray(settings) ? settings : asRecord(settings).data);
  const row = rows.find(({ name }) => lowerCased(name) === lowerCased(CANNABIS_PURCHASE_COST_PROMPT_SETTING));
  return ['1', 'true'].includes(lowerCased(row?.value));
}

export async function fetchCannabisPurchaseCostPromptEnabled(
  settingsDomain: { readonly fetchCannabisSettingsForStore: (storeId: number) => Promise<unknown> },
  storeId: number,
): Promise<boolean> {
  try {
    return readCannabisPurchaseCostPromptEnabled(await settingsDomain.fetchCannabisSettingsForStore(storeId));
  } catch {
    // The cost can be recorded later; a service out of reach must not hold up a sale.
    return false;
  }
}
