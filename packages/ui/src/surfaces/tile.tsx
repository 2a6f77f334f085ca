import { withOpacity } from '@brivel/core';
import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { Tick } from '../controls/tick';
import { Touchable, type ControlProps } from '../controls/touchable';
import { isDarkTheme, makeStyles, shadowOf } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';
import { Picture } from './picture';

export interface TileProps extends Omit<ControlProps, 'disabled' | 'style'> {
  readonly label: string;
  readonly imageUri?: string | null;
  /** The price, as it is to be read. */
  readonly value?: ReactNode;
  /** Beside the value: a `Badge` or two. */
  readonly badges?: ReactNode;
  readonly onPress: () => void;
  readonly onLongPress?: () => void;
  /** Faded and deaf to a tap, but a long press and the action still work. */
  readonly unavailable?: boolean;
  /** True or false makes the tile a checkbox. */
  readonly checked?: boolean;
  /** A control of its own, over the picture's corner. */
  readonly action?: ReactNode;
  /** Further lines under the label. */
  readonly children?: ReactNode;
}

const PICTURE_HEIGHT = 64;

/** Something to sell, in a grid. */
export function Tile({
  label,
  imageUri,
  value,
  badges,
  onPress,
  onLongPress,
  unavailable,
  checked,
  action,
  children,
  ...props
}: TileProps) {
  const styles = useStyles();
  const longPress = onLongPress && (() => onLongPress());
  return (
    <View style={styles.holder}>
      <Touchable
        {...props}
        role={checked === undefined ? 'button' : 'checkbox'}
        aria-checked={checked}
        disabled={unavailable}
        onPress={onPress}
        onLongPress={longPress}
        style={[styles.tile, checked && styles.checked]}
        hoverStyle={checked ? styles.checked : styles.hovered}
        pressStyle={styles.pressed}
        disabledStyle={styles.unavailable}
      >
        <Picture name={label} uri={imageUri} height={PICTURE_HEIGHT} style={unavailable && styles.faded} />
        {checked !== undefined && (
          <View style={styles.tick}>
            <Tick checked={checked} />
          </View>
        )}
        <View style={styles.words}>
          <Text variant="strong" tone={unavailable ? 'muted' : 'default'} numberOfLines={2} style={styles.label}>
            {label}
          </Text>
          {children}
          <View style={styles.foot}>
            {value ? (
              <Text bold tabular tone={unavailable ? 'muted' : 'default'} numberOfLines={2} style={styles.value}>
                {value}
              </Text>
            ) : null}
            {badges}
          </View>
        </View>
      </Touchable>
      {/* A disabled control hears no long press either. */}
      {unavailable && longPress && <Pressable aria-hidden tabIndex={-1} onLongPress={longPress} style={styles.cover} />}
      {/* Beside the tile, not inside it: a button in a button is out of a screen reader's reach. */}
      {action ? <View style={styles.action}>{action}</View> : null}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  holder: { flexGrow: 1 },
  tile: {
    flexGrow: 1,
    overflow: 'hidden',
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
    boxShadow: isDarkTheme(theme) ? undefined : shadowOf(theme, 'resting'),
  },
  checked: { borderColor: theme.primary, backgroundColor: theme.accentLight, boxShadow: `0 0 0 1px ${theme.primary}` },
  hovered: { borderColor: theme.brandBorderStrong },
  pressed: { borderColor: theme.primary, backgroundColor: theme.accentLight },
  unavailable: { borderColor: withOpacity(theme.danger, 0.35), backgroundColor: theme.bg, boxShadow: 'none' },
  cover: { position: 'absolute', inset: 0, cursor: 'auto' },
  faded: { opacity: 0.45 },
  tick: { position: 'absolute', top: 10, left: 10, borderRadius: 7, backgroundColor: theme.surface },
  words: { flexGrow: 1, gap: 2, paddingHorizontal: space.md, paddingVertical: 10 },
  label: { lineHeight: 20 },
  foot: {
    minHeight: 24,
    marginTop: 'auto',
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.xs,
  },
  value: { flexShrink: 1 },
  action: { position: 'absolute', top: 2, right: 2 },
}));
