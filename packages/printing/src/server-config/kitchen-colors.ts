import { isRecord, parseJson, trimmedText } from '@brivel/core/values';
import { DEFAULT_KITCHEN_PRINT_COLOR_CONFIG as DEFAULTS } from '@brivel/receipts';
import type { KitchenPrintColorConfig } from '@brivel/records';
import { getConfigurationByParameter, replaceConfigurationValue } from './configuration-rows';

export const KITCHEN_PRINT_COLOR_CONFIG_PARAMETER = 'kitchenPrintColorConfig';

const YES = ['true', '1', 'yes', 'y', 'on', 'enabled'];
const NO = ['false', '0', 'no', 'n', 'off', 'disabled'];

function readFlag(value: unknown, fallback: boolean): boolean {
  if (typeof value === 'boolean' || typeof value === 'number') return Boolean(value);
  const word = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return YES.includes(word) || (fallback && !NO.includes(word));
}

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
