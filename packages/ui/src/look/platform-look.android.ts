import { AccessibilityInfo, type TextStyle, type ViewStyle } from 'react-native';

export const useNativeDriver: boolean = true;

let reducedMotion = false;

function rememberReducedMotion(enabled: boolean): void {
  reducedMotion = enabled;
}

AccessibilityInfo.addEventListener('reduceMotionChanged', rememberReducedMotion);
// A system that can't tell has no such setting.
AccessibilityInfo.isReduceMotionEnabled().then(rememberReducedMotion, () => undefined);

export function prefersReducedMotion(): boolean {
  return reducedMotion;
}

/** Not `display: 'none'`: that removes the native views, and their scroll positions with them. */
export const OUT_OF_SIGHT: ViewStyle = { opacity: 0, pointerEvents: 'none' };

/** Android ends a field's long hint in "…" by itself. */
export const CUT_SHORT: TextStyle = {};
