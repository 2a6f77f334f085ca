import {
  BRIVEL_CSS_VARIABLES_DARK,
  BRIVEL_CSS_VARIABLES_DISPENSARY_DARK,
  BRIVEL_CSS_VARIABLES_DISPENSARY_LIGHT,
  BRIVEL_CSS_VARIABLES_LIGHT,
  BRIVEL_CSS_VARIABLES_NEW,
  BRIVEL_CSS_VARIABLES_RESTAURANT_DARK,
  BRIVEL_CSS_VARIABLES_RESTAURANT_LIGHT,
  type BrivelCssVariables,
} from './css-variables';
import { normalizeBrivelAppearance } from './selections';

function nativeThemeFrom(variables: BrivelCssVariables) {
  const color = (name: string) => variables[`--brivel-${name}`] ?? '#000000';
  return {
    background: color('background'),
    bg: color('bg'),
    surface: color('surface'),
    surfaceAlt: color('surface-alt'),
    border: color('border'),
    borderLight: color('border-light'),
    primary: color('primary'),
    /** The components as text ("37, 99, 235"), not a colour. */
    primaryRgb: color('primary-rgb'),
    primaryLight: color('primary-light'),
    primaryShade: color('primary-shade'),
    primaryText: color('primary-text'),
    gold: color('gold'),
    goldShade: color('gold-shade'),
    goldTint: color('gold-tint'),
    goldLight: color('gold-light'),
    ink: color('ink'),
    accent: color('accent'),
    accentLight: color('accent-light'),
    dark: color('dark'),
    medium: color('medium'),
    text: color('text'),
    textSecondary: color('text-secondary'),
    textMuted: color('text-muted'),
    danger: color('danger'),
    dangerLight: color('danger-light'),
    success: color('success'),
    successLight: color('success-light'),
    warning: color('warning'),
    warningLight: color('warning-light'),
    info: color('info'),
    accentSecondary: color('accent-secondary'),
    brandPaper: color('brand-paper'),
    brandCream: color('brand-cream'),
    brandInk: color('brand-ink'),
    brandMuted: color('brand-muted'),
    brandBorder: color('brand-border'),
    brandBorderStrong: color('brand-border-strong'),
    brandGreen: color('brand-green'),
    brandGreenDeep: color('brand-green-deep'),
    brandGreenSoft: color('brand-green-soft'),
    brandGreenMist: color('brand-green-mist'),
    brandGold: color('brand-gold'),
    brandForest: color('brand-forest'),
    brandForestDeep: color('brand-forest-deep'),
    radiusSm: 8,
    radiusMd: 10,
    radiusLg: 12,
    radiusXl: 16,
    radiusPill: 999,
  };
}

/** The colour roles and radii with which native screens style themselves. */
export type NativeTheme = Readonly<ReturnType<typeof nativeThemeFrom>>;

export type NativeThemeKey =
  | 'light'
  | 'dark'
  | 'new'
  | 'restaurantLight'
  | 'restaurantDark'
  | 'dispensaryLight'
  | 'dispensaryDark';

export const nativeThemes: Readonly<Record<NativeThemeKey, NativeTheme>> = {
  light: nativeThemeFrom(BRIVEL_CSS_VARIABLES_LIGHT),
  dark: nativeThemeFrom(BRIVEL_CSS_VARIABLES_DARK),
  new: nativeThemeFrom(BRIVEL_CSS_VARIABLES_NEW),
  restaurantLight: nativeThemeFrom(BRIVEL_CSS_VARIABLES_RESTAURANT_LIGHT),
  restaurantDark: nativeThemeFrom(BRIVEL_CSS_VARIABLES_RESTAURANT_DARK),
  dispensaryLight: nativeThemeFrom(BRIVEL_CSS_VARIABLES_DISPENSARY_LIGHT),
  dispensaryDark: nativeThemeFrom(BRIVEL_CSS_VARIABLES_DISPENSARY_DARK),
};

export const lightNativeTheme = nativeThemes.light;

export function nativeThemeForAppearance(appearance = 'light', systemFallback: NativeThemeKey = 'light'): NativeTheme {
  const normalized = normalizeBrivelAppearance(appearance);
  return nativeThemes[normalized === 'system' ? systemFallback : normalized];
}
