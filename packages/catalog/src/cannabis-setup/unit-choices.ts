import { trimmedText } from '@brivel/core/values';

export interface CannabisUomOption {
  readonly value: string;
  readonly label: string;
}

export const DEFAULT_CANNABIS_UOM_OPTIONS: readonly CannabisUomOption[] = [
  { value: 'g', label: 'Grams (g)' },
  { value: 'mg', label: 'Milligrams (mg)' },
  { value: 'kg', label: 'Kilograms (kg)' },
  { value: 'oz', label: 'Ounces (oz)' },
  { value: 'lb', label: 'Pounds (lb)' },
  { value: 'each', label: 'Each' },
];

/** The given units and then the usual ones, each once. A current unit that is none of them comes first. */
export function mergeCannabisUomOptions(
  options: readonly CannabisUomOption[],
  currentUnit?: string | null,
): CannabisUomOption[] {
  const byUnit = new Map<string, CannabisUomOption>();
  for (const option of [...options, ...DEFAULT_CANNABIS_UOM_OPTIONS]) {
    const value = option.value.trim();
    const key = value.toLowerCase();
    if (value && !byUnit.has(key)) byUnit.set(key, { value, label: option.label || value });
  }
  const current = trimmedText(currentUnit);
  const unlisted = current && !byUnit.has(current.toLowerCase()) ? [{ value: current, label: current }] : [];
  return [...unlisted, ...byUnit.values()];
}
