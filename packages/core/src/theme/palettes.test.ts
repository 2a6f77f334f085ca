import { afterEach, expect, test, vi } from 'vitest';
import * as theme from './index';

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['dark', 'new', 'Dark', null, 'dark'],
  ['new', 'new', 'Dark', null, 'dark'],
  ['anything', 'new', 'Dark', null, 'dark'],
  ['light', 'light', 'Light', null, 'light'],
  ['restaurant-dark', 'new', 'Dark', 'restaurant', 'dark'],
  ['dispensary-light', 'light', 'Light', 'dispensary', 'light'],
  ['dispensary-system', 'system', 'Device', 'dispensary', 'light'],
])('the theme value %s', (value, appearance, label, palette, mode) => {
  expect(theme.normalizeBrivelAppearance(value)).toBe(appearance);
  expect(theme.brivelThemeFullLabel(value)).toBe(label);
  expect(theme.brivelThemePaletteOf(value)).toBe(palette);
  expect(theme.brivelThemeModeOf(value)).toBe(mode);
});

test('a system value follows the page, and is light where the page cannot tell', () => {
  vi.stubGlobal('window', {});
  expect(theme.brivelThemeDataMode('system')).toBe('light');
  vi.stubGlobal('window', { matchMedia: () => ({ matches: true }) });
  expect(theme.brivelThemeDataMode('restaurant-system')).toBe('new');
});

test('the business type alone chooses the palette', () => {
  expect(theme.brivelThemeSelectionForBusiness(' Cannabis ', 'dark')).toBe('dispensary-dark');
  expect(theme.getBrivelCssVariables('dispensary-dark', 'retail')).toBe(theme.BRIVEL_CSS_VARIABLES_DARK);
  expect(theme.getBrivelCssVariables('light', 'DISPENSARY')).toBe(theme.BRIVEL_CSS_VARIABLES_DISPENSARY_LIGHT);
});

test('all variables are written to the root element, and nowhere without a document', () => {
  expect(() => theme.syncBrivelCssVariables('light')).not.toThrow();
  const setProperty = vi.fn();
  vi.stubGlobal('document', { documentElement: { style: { setProperty } } });
  theme.syncBrivelCssVariables('light');
  expect(setProperty).toHaveBeenCalledTimes(58);
  expect(setProperty).toHaveBeenCalledWith('--brivel-primary-rgb', '37, 99, 235');
});

test('an appearance gives its native theme', () => {
  expect(theme.nativeThemeForAppearance()).toBe(theme.lightNativeTheme);
  expect(theme.nativeThemeForAppearance('dark')).toBe(theme.nativeThemes.new);
  expect(theme.nativeThemeForAppearance('system', 'dark')).toBe(theme.nativeThemes.dark);
});

function luminance(hex: string): number {
  const channel = (start: number) => {
    const value = parseInt(hex.slice(start, start + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * channel(1) + 0.7152 * channel(3) + 0.0722 * channel(5);
}

function contrast(one: string, other: string): number {
  const ratio = (luminance(one) + 0.05) / (luminance(other) + 0.05);
  return Math.max(ratio, 1 / ratio);
}

test.each(Object.entries(theme.nativeThemes))('the %s theme has every role, and its texts are readable', (_, roles) => {
  expect(Object.values(roles)).not.toContain('#000000');
  expect(contrast(roles.primaryText, roles.primary)).toBeGreaterThan(4.5);
  for (const text of [roles.ink, roles.textMuted, roles.primary, roles.danger, roles.success, roles.warning]) {
    expect(Math.min(contrast(text, roles.bg), contrast(text, roles.surface))).toBeGreaterThan(4.5);
  }
});
