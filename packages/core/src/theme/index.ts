export { withOpacity } from './color';
export {
  BRIVEL_CSS_VARIABLES_DARK,
  BRIVEL_CSS_VARIABLES_DISPENSARY_DARK,
  BRIVEL_CSS_VARIABLES_DISPENSARY_LIGHT,
  BRIVEL_CSS_VARIABLES_LIGHT,
  BRIVEL_CSS_VARIABLES_NEW,
  BRIVEL_CSS_VARIABLES_RESTAURANT_DARK,
  BRIVEL_CSS_VARIABLES_RESTAURANT_LIGHT,
  type BrivelCssVariables,
} from './css-variables';
export {
  lightNativeTheme,
  nativeThemeForAppearance,
  nativeThemes,
  type NativeTheme,
  type NativeThemeKey,
} from './native-theme';
export { brivelThemeDataMode, brivelThemeModeOf, getBrivelCssVariables, syncBrivelCssVariables } from './page-theme';
export {
  BRIVEL_THEME_SELECTIONS,
  brivelThemeFullLabel,
  brivelThemePaletteOf,
  brivelThemeSelectionForBusiness,
  isBrivelThemeSelection,
  normalizeBrivelAppearance,
  resolveBrivelThemePalette,
  type BrivelAppearance,
  type BrivelThemeSelection,
} from './selections';
export { buildNativeThemeInjection } from './theme-injection';
export {
  hydrateNativeTheme,
  isNativeTheme,
  nativeThemeStore,
  setNativeTheme,
  type NativeThemePreference,
  type NativeThemeState,
} from './theme-store';
export { MODE_TONES, type ThemeMode, type ThemePalette } from './tones';
export {
  useBrivelNativeTheme,
  useDeviceColorScheme,
  useNativeThemeMode,
  useNativeThemeStore,
} from './use-native-theme';
