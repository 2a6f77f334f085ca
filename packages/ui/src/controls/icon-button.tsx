/*
 * Draws a square button that shows only an icon, or a spinner in its place while busy. It shares
 * its variants with Button, but the quiet one gets no hover or press style from here.
 */
import { StyleSheet } from 'react-native';
import { Spinner } from '../feedback/spinner';
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { sizes } from '../look/tokens';
import type { Tone } from '../look/tone';
import { useButtonLook, type ButtonVariant } from './button-look';
import { Touchable, type ControlProps } from './touchable';

export interface IconButtonProps extends Omit<ControlProps, 'aria-label'> {
  readonly icon: IconName;
  /** Not shown, but read aloud. */
  readonly label: string;
  readonly onPress: () => void;
  readonly variant?: ButtonVariant;
  readonly tone?: Tone;
  readonly busy?: boolean;
}

export function IconButton({ icon, label, variant = 'quiet', tone, style, ...props }: IconButtonProps) {
  const look = useButtonLook(variant);
  const isBare = variant === 'quiet';
  // A given tone wins. Otherwise a quiet button uses 'default' instead of the 'primary' that
  // useButtonLook names for it, and other variants keep their own, such as 'onPrimary' for
  // primary.
  const iconTone = tone ?? (isBare ? 'default' : look.tone);
  return (
    <Touchable
      {...props}
      aria-label={label}
      style={[styles.button, look.resting, style]}
      hoverStyle={isBare ? undefined : look.hovered}
      pressStyle={isBare ? undefined : look.pressed}
    >
      {props.busy ? <Spinner tone={iconTone} /> : <Icon name={icon} tone={iconTone} />}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  button: { width: sizes.touch, height: sizes.touch, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
});
