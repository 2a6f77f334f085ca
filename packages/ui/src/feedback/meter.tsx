import { clamp } from '@brivel/core/values';
import { StyleSheet, View } from 'react-native';
import { useTheme } from '../look/theme';
import { toneColor, type Tone } from '../look/tone';

export interface MeterProps {
  readonly 'aria-label': string;
  readonly value: number;
  readonly max: number;
  readonly tone?: Tone;
  /** Whole things: read aloud as they are, not as a percentage. */
  readonly counts?: boolean;
}

/** How much of a limit is used, or of a job is done. The figures stand beside it in words. */
export function Meter({ value, max, tone = 'primary', counts, ...props }: MeterProps) {
  const theme = useTheme();
  const percent = max > 0 ? clamp((100 * value) / max, 0, 100) : 0;
  return (
    <View
      {...props}
      accessible
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={counts ? max : 100}
      aria-valuenow={counts ? value : Math.round(percent)}
      style={[styles.bar, { backgroundColor: theme.border }]}
    >
      <View style={[styles.bar, { width: `${percent}%`, backgroundColor: toneColor(theme, tone) }]} />
    </View>
  );
}

const styles = StyleSheet.create({ bar: { height: 6, overflow: 'hidden', borderRadius: 3 } });
