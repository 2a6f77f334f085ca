import { withOpacity } from '@brivel/core';
import { useLayout, useTheme } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';

/** Sides are parts of the window's shorter edge. */
const TILES = [
  { side: 0.5, turn: '-12deg', place: { top: '-12%', right: '-9%' }, opacity: 0.06 },
  { side: 0.22, turn: '14deg', place: { top: '24%', right: '-6%' }, opacity: 0.04 },
  { side: 0.56, turn: '10deg', place: { bottom: '-22%', left: '-12%' }, opacity: 0.05 },
  { side: 0.2, turn: '-18deg', place: { bottom: '-7%', right: '30%' }, opacity: 0.04 },
] as const;

export function LoginBackground() {
  const { primary } = useTheme();
  const { width, height } = useLayout();
  return TILES.map(({ side, turn, place, opacity }) => {
    const size = Math.min(width, height) * side;
    const shape = { width: size, height: size, borderRadius: size * 0.24, transform: [{ rotate: turn }] };
    return <View key={turn} style={[styles.tile, place, shape, { backgroundColor: withOpacity(primary, opacity) }]} />;
  });
}

const styles = StyleSheet.create({ tile: { position: 'absolute' } });
