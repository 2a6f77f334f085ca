import { asList, numberOr, toggled } from '@brivel/core/values';
import { getConfigurationByParameter, replaceConfigurationValue } from './configuration-rows';
import { parseJsonObject } from './json-object';

// Kept for the hosted settings page. The device prints its kitchen tickets whole.

export const KITCHEN_EXCLUSIONS_CONFIG_PARAMETER = 'kitchenPrinterExclusions';

export interface KitchenExclusionsConfig {
  readonly version: 1;
  readonly excludedCategoryIds: readonly number[];
  readonly excludedProductIds: readonly number[];
  readonly preserveDualPurposeCopies?: true;
}

/** Not used in the app. */
export const DEFAULT_KITCHEN_EXCLUSIONS_CONFIG: KitchenExclusionsConfig = {
  version: 1,
  excludedCategoryIds: [],
  excludedProductIds: [],
};

export function parseIdList(value: unknown): number[] {
  const ids = asList(value).map((entry) => Math.trunc(numberOr(entry, 0)));
  return [...new Set(ids.filter((id) => id > 0))];
}

/** No caller in the app. */
export const toggleId = (ids: readonly number[], id: number): number[] => toggled(ids, id);

export function parseKitchenExclusionsConfig(value: unknown): KitchenExclusionsConfig {
  const stored = parseJsonObject(value);
  return {
    version: 1,
    excludedCategoryIds: parseIdList(stored.excludedCategoryIds),
    excludedProductIds: parseIdList(stored.excludedProductIds),
    ...(stored.preserveDualPurposeCopies === true && { preserveDualPurposeCopies: true }),
  };
}

export async function fetchKitchenExclusionsConfig() {
  const row = await getConfigurationByParameter(KITCHEN_EXCLUSIONS_CONFIG_PARAMETER);
  return { row, config: parseKitchenExclusionsConfig(row?.value) };
}

export function saveKitchenExclusionsConfig(config: Partial<KitchenExclusionsConfig> | string): Promise<unknown> {
  const value = JSON.stringify(parseKitchenExclusionsConfig(config));
  return replaceConfigurationValue(KITCHEN_EXCLUSIONS_CONFIG_PARAMETER, value);
}
