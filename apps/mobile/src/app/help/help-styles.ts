import { space } from '@brivel/ui';
import { StyleSheet } from 'react-native';

export const helpStyles = StyleSheet.create({
  notice: { borderColor: '#cfb262' },
  verified: { borderColor: '#389571' },
  failed: { borderColor: '#bd3142' },
  // The red stands on a ground of its own, as it can't be read on a dark theme's.
  errorBox: { padding: space.md, borderRadius: 12, borderWidth: 1, borderColor: '#bd3142', backgroundColor: '#fdf1f2' },
  error: { color: '#b42538' },
  inset: { padding: space.lg, gap: space.sm, borderRadius: 12 },
  /** Side by side where the words fit, else one below the other. */
  sharedButton: { flexGrow: 1 },
  fill: { flex: 1 },
});
