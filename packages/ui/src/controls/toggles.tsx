/*
 * Two rows for a yes-or-no value, one with a tick in front and one with a sliding thumb at the
 * end. Neither keeps the value: a press calls `onChange` with the opposite of `checked`, and the
 * row changes when the caller passes that back. The caller's props are spread after `aria-label`,
 * so they can replace the spoken label, but before the role, the checked state and the press
 * handler, which stay fixed.
 */
import { Animated, View } from 'react-native';
import { useGlide } from '../look/motion';
import { makeStyles } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Labelled } from '../text/labelled';
import { Tick } from './tick';
import { Touchable, type ControlProps } from './touchable';

export interface ToggleProps extends ControlProps {
  readonly label: string;
  readonly description?: string;
  readonly checked: boolean;
  readonly onChange: (checked: boolean) => void;
}

/** The whole row takes the press. */
export function Checkbox({ label, description, checked, onChange, style, ...props }: ToggleProps) {
  const styles = useStyles();
  return (
    <Touchable
      aria-label={label}
      {...props}
      role="checkbox"
      aria-checked={checked}
      onPress={() => onChange(!checked)}
      style={[styles.row, style]}
    >
      <Tick checked={checked} />
      <Labelled label={label} description={description} variant="body" />
    </Touchable>
  );
}

/**
 * The track is 50 wide with a padding of 3 at each side, which leaves 44; the thumb takes 24, so
 * 20 remain to travel. Change it together with those sizes.
 */
const THUMB_TRAVEL = 20;

/** The whole row takes the press. */
export function SwitchRow({ label, description, checked, onChange, style, ...props }: ToggleProps) {
  const styles = useStyles();
  // Off rests at 0 and on at `THUMB_TRAVEL`. The value feeds a transform, so the thumb moves
  // without changing the layout.
  const translateX = useGlide(checked ? THUMB_TRAVEL : 0);
  return (
    <Touchable
      aria-label={label}
      {...props}
      role="switch"
      aria-checked={checked}
      onPress={() => onChange(!checked)}
      style={[styles.row, style]}
    >
      <Labelled label={label} description={description} />
      <View style={[styles.track, checked && styles.trackOn]}>
        <Animated.View style={[styles.thumb, checked && styles.thumbOn, { transform: [{ translateX }] }]} />
      </View>
    </Touchable>
  );
}

/**
 * The thumb fills the track's inner height: 30 less twice 3 is 24.
 */
const useStyles = makeStyles((theme) => ({
  // The wash of a press reaches a little beyond the words, which stay in line with the fields around them.
  row: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    padding: space.sm,
    marginHorizontal: -space.sm,
    borderRadius: theme.radiusLg,
  },
  track: { width: 50, height: 30, padding: 3, borderRadius: 15, backgroundColor: theme.brandBorderStrong },
  trackOn: { backgroundColor: theme.primary },
  thumb: { width: 24, height: 24, borderRadius: 12, backgroundColor: '#ffffff' },
  thumbOn: { backgroundColor: theme.primaryText },
}));
