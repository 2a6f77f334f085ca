/*
 * Runs the loop as a CSS keyframe animation. The keyframes of the four motions are registered once
 * as styles, and each loop adds only its own duration.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { prefersReducedMotion } from '../look/platform-look';
import { MOTIONS, type LoopProps, type Motion } from './loop.types';

const UNITS = { translateX: 'px', translateY: 'px', rotate: 'deg', scale: '' };

// The browser's own animation: `Animated` would draw through React at every frame, all day beside an empty ticket.
function keyframes(motion: Motion): ViewStyle {
  const { property, range } = MOTIONS[motion];
  // Builds one transform, such as translateY(4px) or rotate(-6deg); scale takes no unit.
  const at = (value: number) => ({ transform: `${property}(${value}${UNITS[property]})` });
  const style = {
    pointerEvents: 'none',
    animationKeyframes: [{ '0%': at(range[0]), '50%': at(range[1]), '100%': at(range[0]) }],
    animationIterationCount: 'infinite',
    animationTimingFunction: 'ease-in-out',
  } as const;
  return style;
}

const styles = StyleSheet.create({
  float: keyframes('float'),
  drift: keyframes('drift'),
  sway: keyframes('sway'),
  breathe: keyframes('breathe'),
});

/**
 * Where reduced motion is asked for, the animation styles are left out altogether, so the children
 * stand untransformed, not at the motion's first value.
 */
export function Loop({ motion, durationMs, style, children }: LoopProps) {
  const moving = { pointerEvents: 'none', animationDuration: `${durationMs}ms` } as const;
  return <View style={[style, !prefersReducedMotion() && [styles[motion], moving]]}>{children}</View>;
}
