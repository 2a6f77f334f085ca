// No caller in the app.
import {
  BRIVEL_CSS_VARIABLES_DISPENSARY_DARK,
  BRIVEL_CSS_VARIABLES_DISPENSARY_LIGHT,
  BRIVEL_CSS_VARIABLES_RESTAURANT_DARK,
  BRIVEL_CSS_VARIABLES_RESTAURANT_LIGHT,
  type BrivelCssVariables,
} from './css-variables';
import { normalizeBrivelAppearance, resolveBrivelThemePalette } from './selections';
import type { ThemeMode } from './tones';

export interface StyledElement {
  readonly style?: { setProperty?(name: string, value: string): void } | null;
}

// Android has no document, and a window without media queries.
declare const window: { matchMedia?(query: string): { readonly matches: boolean } } | undefined;
declare const document: { readonly documentElement?: StyledElement | null } | undefined;

const VARIABLES = {
  restaurant: { light: BRIVEL_CSS_VARIABLES_RESTAURANT_LIGHT, dark: BRIVEL_CSS_VARIABLES_RESTAURANT_DARK },
  dispensary: { light: BRIVEL_CSS_VARIABLES_DISPENSARY_LIGHT, dark: BRIVEL_CSS_VARIABLES_DISPENSARY_DARK },
};

function pagePrefersDark(): boolean {
  return typeof window !== 'undefined' && window.matchMedia?.('(prefers-color-scheme: dark)').matches === true;
}

export function brivelThemeModeOf(value: string): ThemeMode {
  const appearance = normalizeBrivelAppearance(value);
  const isDark = appearance === 'system' ? pagePrefersDark() : appearance === 'new';
  return isDark ? 'dark' : 'light';
}

/** The value of a page's `data-theme` attribute. */
export function brivelThemeDataMode(value: string): 'light' | 'new' {
  return brivelThemeModeOf(value) === 'light' ? 'light' : 'new';
}

/** The palette comes from the business type alone, whatever palette a selection names. */
export function getBrivelCssVariables(value: string, businessType?: unknown): BrivelCssVariables {
  return VARIABLES[resolveBrivelThemePalette(businessType)][brivelThemeModeOf(value)];
}

function rootElement(): StyledElement | null | undefined {
  return typeof document === 'undefined' ? null : document.documentElement;
}

export function syncBrivelCssVariables(value: string, element = rootElement(), businessType?: unknown): void {
  for (const [name, text] of Object.entries(getBrivelCssVariables(value, businessType))) {
    element?.style?.setProperty?.(name, text);
  }
}
