import { brivelApi, readFoodPrepItemDefaults, type ConfigurationRow, type FoodPrepItemDefault } from '@brivel/api';
import { readStoredRow, writeConfigurationValue } from './configuration-rows';
import { parseFoodPrepLabelSettings, parseShelfLifeDays, type FoodPrepLabelSettings } from './food-prep-settings';
import { orAbsent, withinPatience } from './kept-settings';

export const FOOD_PREP_DEFAULT_SHELF_LIFE_PARAMETER = 'foodPrepDefaultShelfLifeDays';
export const FOOD_PREP_LABEL_SETTINGS_PARAMETER = 'foodPrepLabelSettingsV1';

export interface FoodPrepDefaults {
  /** The rows are handed back to the saves, which then update them rather than add others. */
  readonly shelfLifeRow: ConfigurationRow | null;
  readonly labelSettingsRow: ConfigurationRow | null;
  readonly shelfLifeDays: number;
  readonly labelSettings: FoodPrepLabelSettings;
  readonly itemDefaults: readonly FoodPrepItemDefault[];
}

export async function fetchFoodPrepItemDefaults(): Promise<FoodPrepItemDefault[]> {
  return readFoodPrepItemDefaults(await brivelApi.settings.fetchFoodPrepLabelItems());
}

/** Fails when the settings can't be read: defaults in their place would soon be saved over them. */
export async function fetchFoodPrepDefaults(): Promise<FoodPrepDefaults> {
  const [shelfLifeRow, labelSettingsRow, itemDefaults] = await Promise.all([
    withinPatience(readStoredRow(FOOD_PREP_DEFAULT_SHELF_LIFE_PARAMETER), false),
    withinPatience(readStoredRow(FOOD_PREP_LABEL_SETTINGS_PARAMETER), false),
    // The items only suggest a shelf life, and are saved one by one, so an empty list overwrites nothing.
    orAbsent(fetchFoodPrepItemDefaults()),
  ]);
  return {
    shelfLifeRow,
    labelSettingsRow,
    shelfLifeDays: parseShelfLifeDays(shelfLifeRow?.value),
    labelSettings: parseFoodPrepLabelSettings(labelSettingsRow?.value),
    itemDefaults: itemDefaults ?? [],
  };
}

export function saveTenantFoodPrepShelfLifeDays(row: ConfigurationRow | null, days: number | string) {
  return writeConfigurationValue(row, FOOD_PREP_DEFAULT_SHELF_LIFE_PARAMETER, String(parseShelfLifeDays(days)));
}

export function saveTenantFoodPrepLabelSettings(
  row: ConfigurationRow | null,
  settings: FoodPrepLabelSettings | string,
) {
  const value = JSON.stringify(parseFoodPrepLabelSettings(settings));
  return writeConfigurationValue(row, FOOD_PREP_LABEL_SETTINGS_PARAMETER, value);
}

export function saveFoodPrepItemDefault(itemName: string, shelfLifeDays: number | string): Promise<unknown> {
  const item = { itemName: itemName.trim(), shelfLifeDays: parseShelfLifeDays(shelfLifeDays) };
  return brivelApi.settings.saveFoodPrepLabelItem(item);
}
