export type ThemeMode = 'light' | 'dark';
export type ThemePalette = 'restaurant' | 'dispensary';

/** The tones that both palettes share in one mode. */
export const MODE_TONES = {
  light: {
    bg: '#f5f6f8',
    surface: '#ffffff',
    surfaceAlt: '#eef1f4',
    surfaceMuted: '#f5f6f8',
    border: '#dfe4ea',
    borderLight: '#ebeef2',
    borderStrong: '#bfc8d2',
    ink: '#16202c',
    medium: '#566475',
    danger: '#c2362b',
    success: '#1b7a4b',
    warning: '#9a5b00',
  },
  dark: {
    bg: '#0f151c',
    surface: '#18212b',
    surfaceAlt: '#222d39',
    surfaceMuted: '#141c25',
    border: '#2c3846',
    borderLight: '#243040',
    borderStrong: '#46566a',
    ink: '#eef3f8',
    medium: '#a5b3c2',
    danger: '#ff8f83',
    success: '#74d9a4',
    warning: '#f3c06a',
  },
} as const;

/** The primary family, which is all that tells the palettes apart. The hosted web app uses the same values. */
export const PRIMARY_TONES = {
  restaurant: {
    light: { base: '#2563eb', light: '#3b74ee', shade: '#1d4ed8', soft: '#edf3ff' },
    dark: { base: '#83adff', light: '#a4c3ff', shade: '#6c9cf5', soft: '#263750' },
  },
  dispensary: {
    light: { base: '#087f73', light: '#0b9184', shade: '#06685f', soft: '#e8f5f1' },
    dark: { base: '#65cdbb', light: '#8bdccb', shade: '#4fb8a7', soft: '#183c37' },
  },
} as const;
