import {
  MODE_TONES,
  nativeThemeForAppearance,
  useBrivelNativeTheme,
  useDeviceColorScheme,
  withOpacity,
  type NativeTheme,
} from '@brivel/core';
import { createContext, useContext, type ReactNode } from 'react';
import { StyleSheet } from 'react-native';

const PinnedTheme = createContext<NativeTheme | null>(null);

/** Draws the blocks inside in this theme, whatever the person chose. */
export function ThemeScope({ theme, children }: { readonly theme: NativeTheme; readonly children?: ReactNode }) {
  return <PinnedTheme value={theme}>{children}</PinnedTheme>;
}

export function useTheme(): NativeTheme {
  const chosen = useBrivelNativeTheme();
  return useContext(PinnedTheme) ?? chosen;
}

/** The theme of the device's colour scheme, for the views that don't follow the app's preference. */
export function useDeviceTheme(): NativeTheme {
  return nativeThemeForAppearance(useDeviceColorScheme());
}

export function isDarkTheme(theme: NativeTheme): boolean {
  return theme.bg === MODE_TONES.dark.bg;
}

export function shadowOf(theme: NativeTheme, elevation: 'resting' | 'floating'): string {
  const tint = withOpacity(theme.dark, isDarkTheme(theme) ? 0.5 : 0.06);
  return elevation === 'resting' ? `0 1px 2px ${tint}, 0 4px 14px ${tint}` : `0 2px 8px ${tint}, 0 12px 32px ${tint}`;
}

/** Gives a hook for a style sheet that follows the theme. The sheet is built once for each theme, not for each view. */
export function makeStyles<Sheet extends StyleSheet.NamedStyles<Sheet>>(
  build: (theme: NativeTheme) => Sheet & StyleSheet.NamedStyles<Record<string, unknown>>,
  useSourceTheme: () => NativeTheme = useTheme,
): () => Sheet {
  const sheets = new WeakMap<NativeTheme, Sheet>();
  function sheetFor(theme: NativeTheme): Sheet {
    const sheet = sheets.get(theme) ?? StyleSheet.create(build(theme));
    sheets.set(theme, sheet);
    return sheet;
  }
  return function useStyles() {
    return sheetFor(useSourceTheme());
  };
}
