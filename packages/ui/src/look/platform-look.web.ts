import type { TextStyle, ViewStyle } from 'react-native';

export const useNativeDriver: boolean = false;

export function prefersReducedMotion(): boolean {
  return 'matchMedia' in globalThis && matchMedia('(prefers-reduced-motion: reduce)').matches;
}

const unseen = { opacity: 0, visibility: 'hidden' };

/** Out of sight and out of the keyboard's reach, but still laid out, so that it keeps its scroll position. */
export const OUT_OF_SIGHT: ViewStyle = unseen;

const cutShort = { minWidth: 0, textOverflow: 'ellipsis' };

/** A field's hint that is too long ends in "…" instead of half a letter. */
export const CUT_SHORT: TextStyle = cutShort;
