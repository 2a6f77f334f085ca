import { lightNativeTheme, type NativeTheme } from '@brivel/core';

const GREEN = '#25533b';
const BROWN = '#8c4b2f';
const RED = '#8a2626';
const SAGE = '#4b5b4c';
const tint = (color: string) => `${color}1a`;

/** The guest book keeps its own colours, whatever appearance the app has. */
export const GUEST_THEME: NativeTheme = {
  ...lightNativeTheme,
  background: '#f6f1e7',
  bg: '#f6f1e7',
  surface: '#fffdf8',
  surfaceAlt: '#ece5d6',
  border: '#d8cfbb',
  borderLight: '#e7dfcd',
  brandBorderStrong: '#b9ad93',
  primary: GREEN,
  primaryRgb: '37, 83, 59',
  primaryLight: '#3a7053',
  primaryShade: '#1a3d2b',
  primaryText: '#ffffff',
  ink: '#1d2a20',
  text: '#1d2a20',
  textSecondary: SAGE,
  textMuted: SAGE,
  accent: BROWN,
  accentLight: tint(GREEN),
  success: GREEN,
  successLight: tint(GREEN),
  warning: BROWN,
  warningLight: tint(BROWN),
  danger: RED,
  dangerLight: tint(RED),
};

const LIGHT_ACTIONS = {
  rowBackground: GUEST_THEME.surface,
  rowBorder: GUEST_THEME.surface,
  cancelBackground: GUEST_THEME.surface,
  cancelBorder: GUEST_THEME.border,
  cancelPressedBackground: GUEST_THEME.surfaceAlt,
  cancelText: GUEST_THEME.ink,
};

const DARK_ACTIONS: typeof LIGHT_ACTIONS = {
  rowBackground: '#121814',
  rowBorder: '#2c3830',
  cancelBackground: '#1e2821',
  cancelBorder: '#4a5a4f',
  cancelPressedBackground: '#2c3830',
  cancelText: '#f1f4ef',
};

/** The form's row of buttons is the one thing that follows the device's colour scheme. */
export function getGuestActionTheme(scheme: string | null | undefined) {
  return scheme === 'dark' ? DARK_ACTIONS : LIGHT_ACTIONS;
}
