import { isRecord, parseJson, trimmedText } from '@brivel/core/values';
import { DEFAULT_KITCHEN_PRINT_COLOR_CONFIG as DEFAULTS } from '@brivel/receipts';
import type { KitchenPrintColorConfig } from '@brivel/records';
import { getConfigurationByParameter, replaceConfigurationValue } from './configuration-rows';
import { readFlag } from './flags';

export const KITCHEN_PRINT_COLOR_CONFIG_PARAMETER = 'kitchenPrintColorConfig';

/** From a record, its JSON text, or the one word that the setting used to be. */
export function parseKitchenPrintColorConfig(value: unknown): KitchenPrintColorConfig {
  const stored = typeof value === 'string' ? parseJson(value) : value;
  if (!isRecord(stored)) return { ...DEFAULTS, enabled: typeof value === 'string' && readFlag(value, false) };
  const color = typeof stored.redColor === 'string' ? trimmedText(stored.redColor) : '';
  return {
    version: 1,
    enabled: readFlag(stored.enabled, DEFAULTS.enabled),
    redOrderType: readFlag(stored.redOrderType, DEFAULTS.redOrderType),
    redModifiers: readFlag(stored.redModifiers, DEFAULTS.redModifiers),
    redColor: /^#[0-9a-f]{6}$/i.test(color) ? color : DEFAULTS.redColor,
  };
}

export async function fetchKitchenPrintColorConfig() {
  const row = await getConfigurationByParameter(KITCHEN_PRINT_COLOR_CONFIG_PARAMETER);
  return { row, config: parseKitchenPrintColorConfig(row?.value) };
}

/** Fields that are left out go back to their defaults. A faulty one is stored as it is, and read as its default. */
export function saveKitchenPrintColorConfig(changes: Partial<KitchenPrintColorConfig>): Promise<unknown> {
  const config = { ...DEFAULTS, ...changes, version: 1 };
  return replaceConfigurationValue(KITCHEN_PRINT_COLOR_CONFIG_PARAMETER, JSON.stringify(config));
}
