import { trimmedText } from '../values';
import type { ThemeMode, ThemePalette } from './tones';

export const BRIVEL_THEME_SELECTIONS = [
  'restaurant-light',
  'restaurant-dark',
  'dispensary-light',
  'dispensary-dark',
  'restaurant-system',
  'dispensary-system',
] as const;

export type BrivelThemeSelection = (typeof BRIVEL_THEME_SELECTIONS)[number];

/** "new" is the name of the dark appearance. */
export type BrivelAppearance = 'light' | 'new' | 'system';

export function isBrivelThemeSelection(value: unknown): value is BrivelThemeSelection {
  return BRIVEL_THEME_SELECTIONS.some((selection) => selection === value);
}

export function normalizeBrivelAppearance(value: string): BrivelAppearance {
  if (value === 'system' || value.endsWith('-system')) return 'system';
  if (value === 'light' || value.endsWith('-light')) return 'light';
  return 'new';
}

export function resolveBrivelThemePalette(businessType?: unknown): ThemePalette {
  const type = trimmedText(businessType).toLowerCase();
  return type === 'cannabis' || type === 'dispensary' ? 'dispensary' : 'restaurant';
}

/** No caller in the app. */
export function brivelThemeSelectionForBusiness(
  businessType: unknown,
  mode: ThemeMode | 'system',
): BrivelThemeSelection {
  return `${resolveBrivelThemePalette(businessType)}-${mode}`;
}

/** No caller in the app. */
export function brivelThemePaletteOf(value: string): ThemePalette | null {
  if (!isBrivelThemeSelection(value)) return null;
  return value.startsWith('dispensary') ? 'dispensary' : 'restaurant';
}

const APPEARANCE_LABELS = { system: 'Device', light: 'Light', new: 'Dark' } as const;

/** No caller in the app. */
export function brivelThemeFullLabel(value: string): string {
  return APPEARANCE_LABELS[normalizeBrivelAppearance(value)];
}
