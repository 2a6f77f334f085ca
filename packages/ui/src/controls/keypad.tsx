/*
 * Draws a number pad of four rows and reports each press to the caller. It holds no typed text:
 * the caller adds what onKey brings and removes the last entry on onBackspace, so limits and
 * formatting are the caller's too.
 */
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { Icon } from '../icons/icon';
import { makeStyles } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { Touchable } from './touchable';

export interface KeypadProps {
  /** Gets a digit or the extra key. */
  readonly onKey: (key: string) => void;
  readonly onBackspace: () => void;
  /** The key to the left of the zero. */
  readonly extraKey?: '00' | '.' | 'C';
  /** What a key is called aloud; its figure unless given. */
  readonly keyLabel?: (key: string) => string;
  /** Lower keys, for a short screen. */
  readonly compact?: boolean;
  readonly disabled?: boolean;
  readonly style?: StyleProp<ViewStyle>;
}

const DIGIT_ROWS = [
  ['1', '2', '3'],
  ['4', '5', '6'],
  ['7', '8', '9'],
];

export function Keypad({ onKey, onBackspace, extraKey, keyLabel, compact, disabled, style }: KeypadProps) {
  const styles = useStyles();
  // Shared by the digits, the extra key and the backspace, so all look alike and are disabled
  // together. compact comes after key so that its lower minimum height wins.
  const keyProps = {
    disabled,
    style: [styles.key, compact && styles.compact],
    hoverStyle: styles.hovered,
    pressStyle: styles.pressed,
  };
  // The extra key takes the same path as a digit, so '00' reaches onKey as one string in a single
  // call. Without keyLabel the key's own text is its spoken name.
  const renderKey = (key: string) => (
    <Touchable key={key} {...keyProps} aria-label={keyLabel?.(key) ?? key} onPress={() => onKey(key)}>
      <Text tabular style={styles.figure}>
        {key}
      </Text>
    </Touchable>
  );
  // Without an extra key, an empty view of equal width fills the place on the left, so the zero
  // stays in the middle column under the 8.
  return (
    <View role="group" style={[styles.pad, style]}>
      {DIGIT_ROWS.map((row) => (
        <View key={row.join('')} style={styles.row}>
          {row.map(renderKey)}
        </View>
      ))}
      <View style={styles.row}>
        {extraKey ? renderKey(extraKey) : <View style={styles.gap} />}
        {renderKey('0')}
        <Touchable {...keyProps} aria-label="Delete last digit" onPress={onBackspace}>
          <Icon name="backspace" size={26} />
        </Touchable>
      </View>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  pad: { gap: space.sm },
  row: { flexDirection: 'row', gap: space.sm },
  gap: { flex: 1 },
  key: {
    flex: 1,
    minHeight: sizes.mainAction,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: theme.surfaceAlt,
  },
  compact: { minHeight: sizes.touch },
  hovered: { backgroundColor: theme.border },
  pressed: { backgroundColor: theme.brandBorderStrong },
  figure: { fontSize: 24, lineHeight: 30, fontWeight: '600' },
}));
