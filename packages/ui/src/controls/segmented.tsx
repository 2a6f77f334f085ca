/*
 * Draws a row of segments on one shared track and raises the segment whose option equals `value`.
 * It keeps no choice of its own: a press hands the option's value to `onChange`, and the look
 * moves once the caller passes that back as `value`. The segments are `Touchable`s, so stray taps
 * and the disabled look are handled there. `kind` decides the roles and which state is announced.
 */
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { isDarkTheme, makeStyles, shadowOf } from '../look/theme';
import { sizes, space, textGrowth } from '../look/tokens';
import { Text } from '../text/text';
import { Touchable } from './touchable';

export interface SegmentedOption<Value> {
  /**
   * Also serves as the React key, so it must be unique among the options.
   */
  readonly value: Value;
  readonly label: string;
  readonly icon?: IconName;
}

export interface SegmentedProps<Value> {
  readonly options: readonly SegmentedOption<Value>[];
  /**
   * Null matches no option, so nothing is chosen.
   */
  readonly value: Value | null;
  readonly onChange: (value: Value) => void;
  /** Tabs switch what is shown; radios set a value. */
  readonly kind?: 'tabs' | 'radios';
  readonly 'aria-label'?: string;
  readonly disabled?: boolean;
  /** A longer label gets a wider segment, where equal ones would cut it off. */
  readonly uneven?: boolean;
  readonly style?: StyleProp<ViewStyle>;
}

export function Segmented<Value extends string | number>({
  options,
  value,
  onChange,
  kind = 'tabs',
  disabled,
  uneven,
  style,
  ...props
}: SegmentedProps<Value>) {
  const styles = useStyles();
  // Tabs report their state as selected, radios as checked; the other attribute stays undefined.
  const isTabs = kind === 'tabs';
  return (
    <View {...props} role={isTabs ? 'tablist' : 'radiogroup'} style={[styles.track, style]}>
      {options.map((option) => {
        // Strict equality: the number 1 does not choose an option whose value is "1".
        const chosen = option.value === value;
        const tone = chosen ? 'default' : 'muted';
        // The chosen segment gets no handler, so pressing it again doesn't repeat `onChange`, yet
        // it isn't dimmed as a disabled one would be. Its hover and press styles repeat `chosen`,
        // or the default wash would replace its background.
        return (
          <Touchable
            key={option.value}
            role={isTabs ? 'tab' : 'radio'}
            aria-label={option.label}
            aria-selected={isTabs ? chosen : undefined}
            aria-checked={isTabs ? undefined : chosen}
            disabled={disabled}
            onPress={chosen ? undefined : () => onChange(option.value)}
            style={[styles.segment, uneven && styles.uneven, chosen && styles.chosen]}
            hoverStyle={chosen ? styles.chosen : undefined}
            pressStyle={chosen ? styles.chosen : undefined}
          >
            {option.icon && <Icon name={option.icon} tone={tone} size={20} />}
            <Text variant="strong" tone={tone} numberOfLines={1} maxFontSizeMultiplier={textGrowth.inControl}>
              {option.label}
            </Text>
          </Touchable>
        );
      })}
    </View>
  );
}

/**
 * The track's radius of 14 less its padding of 3 gives the segments' 11, which keeps the corners
 * parallel. `uneven` must come after `segment` in the style list, since it overrides the zero
 * basis set by `flex: 1`.
 */
const useStyles = makeStyles((theme) => ({
  track: { flexDirection: 'row', gap: 2, padding: 3, borderRadius: 14, backgroundColor: theme.surfaceAlt },
  segment: {
    flex: 1,
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    paddingHorizontal: space.sm,
    borderRadius: 11,
  },
  uneven: { flexBasis: 'auto' },
  chosen: isDarkTheme(theme)
    ? { backgroundColor: theme.brandBorderStrong }
    : { backgroundColor: theme.surface, boxShadow: shadowOf(theme, 'resting') },
}));
