import type { ViewStyle } from 'react-native';

export const useNativeDriver: boolean = false;

export function prefersReducedMotion(): boolean {
  return 'matchMedia' in globalThis && matchMedia('(prefers-reduced-motion: reduce)').matches;
}

const unseen = { opacity: 0, visibility: 'hidden' };

/** Out of sight and out of the keyboard's reach, but still laid out, so that it keeps its scroll position. */
export const OUT_OF_SIGHT: ViewStyle = unseen;
