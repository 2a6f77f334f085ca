import { AccessibilityInfo } from 'react-native';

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
