/*
 * Draws a short label, with an icon in front if one is given, as a pill tinted by its tone. It
 * takes no presses; `PillButton` falls back to it when it has no `onPress`.
 */
import { StyleSheet, View } from 'react-native';
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { useTheme } from '../look/theme';
import { space } from '../look/tokens';
import { toneTint, type Tone } from '../look/tone';
import { Text } from '../text/text';

export interface BadgeProps {
  readonly label: string;
  readonly tone?: Tone;
  readonly icon?: IconName;
}

export function Badge({ label, tone = 'muted', icon }: BadgeProps) {
  // Depends on the theme, so it is worked out at render and laid over the static styles.
  const backgroundColor = toneTint(useTheme(), tone);
  return (
    // The outer row keeps the pill as narrow as its words, also in a column that stretches its children.
    <View style={styles.holder}>
      <View style={[styles.pill, { backgroundColor }]}>
        {icon && <Icon name={icon} tone={tone} size={14} strokeWidth={2.2} />}
        <Text tone={tone} bold numberOfLines={1} style={styles.label}>
          {label}
        </Text>
      </View>
    </View>
  );
}

/**
 * A radius of 999 is far more than half the height, so the ends stay round when larger text makes
 * the pill taller.
 */
const styles = StyleSheet.create({
  holder: { flexDirection: 'row' },
  pill: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: 999,
  },
  label: { fontSize: 13, lineHeight: 18 },
});
