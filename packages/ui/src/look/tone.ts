import type { NativeTheme } from '@brivel/core';

/** What a colour means; the theme says which it is. */
export type Tone = 'default' | 'muted' | 'primary' | 'success' | 'warning' | 'danger' | 'onPrimary';

const ROLES = {
  default: { color: 'ink', tint: 'surfaceAlt' },
  muted: { color: 'textMuted', tint: 'surfaceAlt' },
  primary: { color: 'primary', tint: 'accentLight' },
  success: { color: 'success', tint: 'successLight' },
  warning: { color: 'warning', tint: 'warningLight' },
  danger: { color: 'danger', tint: 'dangerLight' },
  onPrimary: { color: 'primaryText', tint: 'primary' },
} as const;

export function toneColor(theme: NativeTheme, tone: Tone): string {
  return theme[ROLES[tone].color];
}

/** The background on which the tone's colour stands. */
export function toneTint(theme: NativeTheme, tone: Tone): string {
  return theme[ROLES[tone].tint];
}
