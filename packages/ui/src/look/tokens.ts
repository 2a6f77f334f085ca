import type { TextStyle } from 'react-native';

/** Distances, in steps of 4 and 8. */
export const space = { xs: 4, sm: 8, md: 12, lg: 16, xl: 24, xxl: 32 } as const;
export type Space = keyof typeof space;

export const sizes = {
  /** The least that a finger hits without looking. */
  touch: 48,
  mainAction: 60,
  /** Widths at which content stops growing. */
  form: 460,
  page: 760,
  widePage: 960,
  /** The ticket's column beside the products. */
  sidePane: 340,
} as const;

export const DISABLED_OPACITY = 0.45;

export const typeScale = {
  display: { fontSize: 34, lineHeight: 40, fontWeight: '700', letterSpacing: -0.4 },
  title: { fontSize: 26, lineHeight: 32, fontWeight: '700', letterSpacing: -0.25 },
  heading: { fontSize: 20, lineHeight: 26, fontWeight: '700', letterSpacing: -0.2 },
  subheading: { fontSize: 17, lineHeight: 24, fontWeight: '600' },
  body: { fontSize: 15, lineHeight: 22, fontWeight: '400' },
  strong: { fontSize: 15, lineHeight: 22, fontWeight: '600' },
  label: { fontSize: 14, lineHeight: 20, fontWeight: '600' },
  caption: { fontSize: 14, lineHeight: 20, fontWeight: '400' },
  eyebrow: { fontSize: 12, lineHeight: 16, fontWeight: '700', letterSpacing: 0.9 },
} as const satisfies Record<string, TextStyle>;

/**
 * How far texts follow the device's text size. At Android's largest, twice the usual, a phone's register would have no room
 * left for the ticket; and a control in a row can't grow with its word.
 */
export const textGrowth = { most: 1.3, inControl: 1.15 } as const;

export type TextVariant = keyof typeof typeScale;
