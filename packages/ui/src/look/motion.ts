import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';
import { prefersReducedMotion, useNativeDriver } from './platform-look';

export const QUICK_MS = 160;

/** A value that glides to each new target. With `from`, it also glides there when the view appears. */
export function useGlide(target: number, from = target, delay = 0): Animated.Value {
  const [value] = useState(() => new Animated.Value(from));
  useEffect(() => {
    const glide = Animated.timing(value, {
      toValue: target,
      duration: prefersReducedMotion() ? 0 : QUICK_MS,
      delay,
      easing: Easing.out(Easing.cubic),
      useNativeDriver,
    });
    glide.start();
    return () => glide.stop();
  }, [value, target, delay]);
  return value;
}
