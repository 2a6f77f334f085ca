import type { FoodPrepItemDefault } from '@brivel/api';
import { asRecord, clamp, numberOr, trimmedText } from '@brivel/core/values';
import { DEFAULT_FOOD_PREP_SHELF_LIFE_DAYS } from '../labels/jobs/food-prep';
import type { LabelSize, LabelTextSize } from '../labels/label.types';
import { isLabelSize } from '../labels/stock/label-stock';
import { parseJsonObject } from './json-object';

/** The service also holds the one size in this older spelling. */
export type ConfiguredLabelSize = LabelSize | '2.25 x 4';

export interface LabelFormat {
  readonly labelSize: ConfiguredLabelSize;
  readonly labelTextSize: LabelTextSize;
}

export interface FoodPrepLabelSettings {
  readonly plain: LabelFormat;
  readonly foodPrep: LabelFormat;
}

export const DEFAULT_FOOD_PREP_LABEL_SETTINGS: FoodPrepLabelSettings = {
  plain: { labelSize: '2x3', labelTextSize: 'normal' },
  foodPrep: { labelSize: '2x3', labelTextSize: 'large' },
};

const TEXT_SIZES: readonly LabelTextSize[] = ['small', 'normal', 'large', 'xlarge', 'jumbo'];

function wholeNumber(value: unknown, least: number, most: number, fallback: number): number {
  const number = numberOr(value, null);
  return number === null ? fallback : clamp(Math.floor(number), least, most);
}

export const parseShelfLifeDays = (value: unknown, fallback = DEFAULT_FOOD_PREP_SHELF_LIFE_DAYS): number =>
  wholeNumber(value, 0, 365, fallback);

export const parseCopies = (value: unknown, fallback = 1): number => wholeNumber(value, 1, 50, fallback);

export const normalizeLabelSize = (value: unknown, fallback: ConfiguredLabelSize): ConfiguredLabelSize =>
  isLabelSize(value) || value === '2.25 x 4' ? value : fallback;

export const normalizeLabelTextSize = (value: unknown, fallback: LabelTextSize): LabelTextSize =>
  TEXT_SIZES.find((size) => size === value) ?? fallback;

export function parseFoodPrepLabelSettings(value: unknown): FoodPrepLabelSettings {
  const stored = parseJsonObject(value);
  function formatOf(group: keyof FoodPrepLabelSettings): LabelFormat {
    const { labelSize, labelTextSize } = asRecord(stored[group]);
    const defaults = DEFAULT_FOOD_PREP_LABEL_SETTINGS[group];
    return {
      labelSize: normalizeLabelSize(labelSize, defaults.labelSize),
      labelTextSize: normalizeLabelTextSize(labelTextSize, defaults.labelTextSize),
    };
  }
  return { plain: formatOf('plain'), foodPrep: formatOf('foodPrep') };
}

export const normalizeFoodPrepItemName = (name: string): string => trimmedText(name).replace(/\s+/g, ' ').toLowerCase();

export function exactFoodPrepItemMatch(items: readonly FoodPrepItemDefault[], name: string) {
  const wanted = normalizeFoodPrepItemName(name);
  if (!wanted) return null;
  return items.find(({ itemName }) => normalizeFoodPrepItemName(itemName) === wanted) ?? null;
}
