/*
 * Draws a labelled button on top of Touchable, with colours from useButtonLook. While busy it lays
 * a spinner over the content, which is made transparent but still takes part in the layout; that
 * is what holds the button's size.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { Spinner } from '../feedback/spinner';
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { sizes, space, textGrowth } from '../look/tokens';
import { Text } from '../text/text';
import { useButtonLook, type ButtonVariant } from './button-look';
import { Touchable, type ControlProps, type TouchableProps } from './touchable';

export interface ButtonProps extends ControlProps, Pick<TouchableProps, 'disabledStyle' | 'hearsTaps'> {
  readonly label: string;
  readonly onPress: () => void;
  readonly variant?: ButtonVariant;
  /** The size of a screen's main action. */
  readonly large?: boolean;
  readonly icon?: IconName;
  /** A spinner takes the label's place; the button keeps its size and takes no presses. */
  readonly busy?: boolean;
  /** Words beside the spinner. They must fit the button's width. */
  readonly busyLabel?: string;
}

export const Button = memo(function Button(button: ButtonProps) {
  // What is not picked out here goes on to Touchable. It is spread first there, so the props that
  // the button sets itself win.
  const { label, variant = 'primary', large, icon, busy, busyLabel, style, ...props } = button;
  const look = useButtonLook(variant);
  // Draws both the label and the busy words, so the two match in type and tone. The label may take
  // two lines, the busy words one.
  const words = (text: string, lines: number) => (
    <Text
      variant="strong"
      tone={look.tone}
      align="center"
      numberOfLines={lines}
      maxFontSizeMultiplier={textGrowth.inControl}
      style={[styles.label, large && styles.largeLabel]}
    >
      {text}
    </Text>
  );
  // The spoken name is the caller's aria-label if given, then busyLabel while busy, then the
  // label. A busy button without busyLabel thus keeps its usual name, although its label cannot be
  // seen.
  return (
    <Touchable
      {...props}
      aria-label={props['aria-label'] ?? (busy ? (busyLabel ?? label) : label)}
      busy={busy}
      style={[styles.button, large && styles.large, look.resting, style]}
      hoverStyle={look.hovered}
      pressStyle={look.pressed}
    >
      <View style={[styles.content, busy && styles.unseen]}>
        {icon && <Icon name={icon} tone={look.tone} size={large ? 24 : 20} />}
        {words(label, 2)}
      </View>
      {busy && (
        <View style={[StyleSheet.absoluteFill, styles.content]}>
          <Spinner tone={look.tone} />
          {busyLabel ? words(busyLabel, 1) : null}
        </View>
      )}
    </Touchable>
  );
});

/**
 * The heights are minimums, so a label that wraps can make the button taller.
 */
const styles = StyleSheet.create({
  button: {
    minHeight: sizes.touch,
    minWidth: sizes.touch,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    paddingVertical: space.xs,
    borderRadius: 12,
  },
  large: { minHeight: sizes.mainAction, paddingHorizontal: space.xl, borderRadius: 14 },
  content: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.sm },
  unseen: { opacity: 0 },
  label: { flexShrink: 1, lineHeight: 19 },
  largeLabel: { fontSize: 18, lineHeight: 24, fontWeight: '700' },
});
