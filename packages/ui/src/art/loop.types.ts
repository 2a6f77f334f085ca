import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

/** Each goes from its first value to its second and back. */
export const MOTIONS = {
  float: { property: 'translateY', range: [4, -6] },
  drift: { property: 'translateX', range: [-6, 6] },
  sway: { property: 'rotate', range: [-6, 6] },
  breathe: { property: 'scale', range: [0.94, 1.04] },
} as const;

export type Motion = keyof typeof MOTIONS;

/** Moves its children to and fro for ever, without work for the app's own thread, and not at all where asked not to. */
export interface LoopProps {
  readonly motion: Motion;
  /** There and back. */
  readonly durationMs: number;
  readonly style?: StyleProp<ViewStyle>;
  readonly children?: ReactNode;
}
