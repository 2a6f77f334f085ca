import { rgbComponents, withOpacity } from './color';
import { MODE_TONES, PRIMARY_TONES, type ThemeMode, type ThemePalette } from './tones';

/** The colour vocabulary shared with the hosted web app, in the order in which it is written to a page. */
export type BrivelCssVariables = Readonly<Record<`--brivel-${string}`, string>>;

function variablesFor(palette: ThemePalette, mode: ThemeMode): BrivelCssVariables {
  const isLight = mode === 'light';
  const tones = MODE_TONES[mode];
  const primary = PRIMARY_TONES[palette][mode];
  const darkBackground = MODE_TONES.dark.bg;
  const onPrimary = isLight ? '#ffffff' : darkBackground;
  const stateTint = (color: string) => withOpacity(color, isLight ? 0.1 : 0.12);
  const shadowTint = (light: number, dark: number) =>
    isLight ? withOpacity(tones.ink, light) : withOpacity('#000000', dark);

  return {
    '--brivel-bg': tones.bg,
    '--brivel-background': tones.bg,
    '--brivel-surface': tones.surface,
    '--brivel-surface-alt': tones.surfaceAlt,
    '--brivel-surface-muted': tones.surfaceMuted,

    '--brivel-border': tones.border,
    '--brivel-border-light': tones.borderLight,
    '--brivel-border-strong': tones.borderStrong,

    '--brivel-primary': primary.base,
    '--brivel-primary-rgb': rgbComponents(primary.base),
    '--brivel-primary-light': primary.light,
    '--brivel-primary-shade': primary.shade,
    '--brivel-primary-text': onPrimary,
    '--brivel-on-primary': onPrimary,
    '--brivel-primary-soft': primary.soft,

    // Older names of the primary family, which the web app still reads.
    '--brivel-gold': primary.base,
    '--brivel-gold-shade': primary.shade,
    '--brivel-gold-tint': primary.light,
    '--brivel-gold-light': withOpacity(primary.base, isLight ? 0.12 : 0.14),

    '--brivel-ink': tones.ink,
    '--brivel-dark': isLight ? tones.ink : tones.bg,
    '--brivel-medium': tones.medium,
    '--brivel-text': tones.ink,
    '--brivel-text-primary': tones.ink,
    '--brivel-text-secondary': tones.medium,
    '--brivel-text-muted': tones.medium,

    '--brivel-accent': primary.base,
    '--brivel-accent-light': primary.soft,
    '--brivel-accent-secondary': tones.medium,
    '--brivel-accent-secondary-rgb': rgbComponents(tones.medium),

    '--brivel-danger': tones.danger,
    '--brivel-danger-light': stateTint(tones.danger),
    '--brivel-success': tones.success,
    '--brivel-success-light': stateTint(tones.success),
    '--brivel-warning': tones.warning,
    '--brivel-warning-light': stateTint(tones.warning),
    '--brivel-info': primary.base,

    '--brivel-brand-paper': tones.bg,
    '--brivel-brand-cream': tones.surface,
    '--brivel-brand-ink': tones.ink,
    '--brivel-brand-muted': tones.medium,
    '--brivel-brand-border': tones.border,
    '--brivel-brand-border-strong': tones.borderStrong,
    '--brivel-brand-green': primary.base,
    '--brivel-brand-green-deep': isLight ? primary.shade : primary.light,
    '--brivel-brand-green-soft': primary.soft,
    '--brivel-brand-green-mist': tones.surfaceMuted,
    '--brivel-brand-gold': primary.base,
    '--brivel-brand-forest': isLight ? tones.ink : tones.surface,
    '--brivel-brand-forest-deep': darkBackground,

    '--brivel-radius-sm': '8px',
    '--brivel-radius-md': '10px',
    '--brivel-radius-lg': '12px',
    '--brivel-radius-xl': '16px',
    '--brivel-radius-pill': '999px',

    '--brivel-shadow-sm': `0 1px 2px ${shadowTint(0.08, 0.4)}`,
    '--brivel-shadow-md': `0 4px 14px ${shadowTint(0.08, 0.32)}`,
    '--brivel-shadow-lg': `0 12px 36px ${shadowTint(0.16, 0.5)}`,
  };
}

export const BRIVEL_CSS_VARIABLES_LIGHT = variablesFor('restaurant', 'light');
export const BRIVEL_CSS_VARIABLES_DARK = variablesFor('restaurant', 'dark');
export const BRIVEL_CSS_VARIABLES_NEW = BRIVEL_CSS_VARIABLES_DARK;
export const BRIVEL_CSS_VARIABLES_RESTAURANT_LIGHT = BRIVEL_CSS_VARIABLES_LIGHT;
export const BRIVEL_CSS_VARIABLES_RESTAURANT_DARK = BRIVEL_CSS_VARIABLES_DARK;
export const BRIVEL_CSS_VARIABLES_DISPENSARY_LIGHT = variablesFor('dispensary', 'light');
export const BRIVEL_CSS_VARIABLES_DISPENSARY_DARK = variablesFor('dispensary', 'dark');
