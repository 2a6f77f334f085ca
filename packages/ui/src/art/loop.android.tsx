/*
 * Runs the loop with React Native's Animated on the native driver. A phase goes linearly from 0 to
 * 1 again and again, and a table of sampled values turns it into the movement there and back.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';
import { prefersReducedMotion } from '../look/platform-look';
import { MOTIONS, type LoopProps } from './loop.types';

/** From 0 to 1 and back. One timing loops natively; a sequence of two would come back to JavaScript in between. */
const thereAndBack = (time: number) => (1 - Math.cos(2 * Math.PI * time)) / 2;

function transformOf(motion: LoopProps['motion'], phase: Animated.Value) {
  const { property, range } = MOTIONS[motion];
  // Interpolation is linear between its points, so 17 samples approximate the cosine. For 'float',
  // step 0 gives 4, step 4 gives -1, step 8 gives -6, and step 16 is back at 4, so the restart
  // doesn't jump.
  const inputRange = Array.from({ length: 17 }, (_, step) => step / 16);
  const values = inputRange.map((time) => range[0] + (range[1] - range[0]) * thereAndBack(time));
  if (property === 'rotate')
    return { rotate: phase.interpolate({ inputRange, outputRange: values.map((degrees) => `${degrees}deg`) }) };
  const value = phase.interpolate({ inputRange, outputRange: values });
  if (property === 'scale') return { scale: value };
  return property === 'translateX' ? { translateX: value } : { translateY: value };
}

export function Loop({ motion, durationMs, style, children }: LoopProps) {
  const [phase] = useState(() => new Animated.Value(0));
  useEffect(() => {
    // The phase then stays at 0, and the children rest at the motion's first value.
    if (prefersReducedMotion()) return undefined;
    const turn = { toValue: 1, duration: durationMs, easing: Easing.linear, isInteraction: false };
    const loop = Animated.loop(Animated.timing(phase, { ...turn, useNativeDriver: true }));
    loop.start();
    return () => loop.stop();
  }, [phase, durationMs]);
  return <Animated.View style={[style, { transform: [transformOf(motion, phase)] }]}>{children}</Animated.View>;
}
