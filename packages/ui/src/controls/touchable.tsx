import { withOpacity } from '@brivel/core';
import { useContext, useState, type ReactNode, type Ref } from 'react';
import { Pressable, type PressableProps, type StyleProp, type View, type ViewStyle } from 'react-native';
import { makeStyles } from '../look/theme';
import { DISABLED_OPACITY } from '../look/tokens';
import { OverlayLayer } from '../overlays/overlay-layer';
import { useKeyboardControl } from './keyboard-control';
import { selectedState } from './selected-state';
import { isStrayTap, TappedPage } from './stray-tap';

/** What every pressable block accepts. */
export interface ControlProps {
  readonly disabled?: boolean;
  /** Where the visible words don't say enough. */
  readonly 'aria-label'?: string;
  /** What a press will do, read aloud after the label. */
  readonly accessibilityHint?: string;
  readonly testID?: string;
  readonly style?: StyleProp<ViewStyle>;
  readonly ref?: Ref<View>;
}

export interface TouchableProps
  extends ControlProps, Omit<PressableProps, keyof ControlProps | 'children' | 'onPress'> {
  readonly onPress?: () => void;
  /** Takes no presses, like a disabled control, but keeps its colours. */
  readonly busy?: boolean;
  /** Busy, it still takes a tap and does nothing, so that the next of several quick ones counts as stray too. */
  readonly hearsTaps?: boolean;
  /** Both default to a faint wash, which suits a control without a background of its own. */
  readonly hoverStyle?: StyleProp<ViewStyle>;
  readonly pressStyle?: StyleProp<ViewStyle>;
  /** In place of fading as a whole. */
  readonly disabledStyle?: StyleProp<ViewStyle>;
  readonly children?: ReactNode;
}

/** The base of every control: role, keyboard, focus ring, and the hovered, pressed and disabled looks. */
export function Touchable({
  role = 'button',
  onPress,
  disabled = false,
  busy = false,
  hearsTaps = false,
  style,
  hoverStyle,
  pressStyle,
  disabledStyle,
  'aria-selected': selected,
  ...props
}: TouchableProps) {
  const styles = useStyles();
  const inert = disabled || busy;
  // Handlers get no event, so one with an optional argument can be passed as it is.
  const press = inert ? undefined : () => onPress?.();
  const keyboard = useKeyboardControl(role, press);
  const page = useContext(TappedPage);
  const layer = useContext(OverlayLayer)?.id ?? page;
  const [hovered, setHovered] = useState(false);
  // A disabled control doesn't hear the pointer leave.
  if (inert && hovered) setHovered(false);

  return (
    <Pressable
      {...keyboard.props}
      {...props}
      {...selectedState(role, selected)}
      role={role}
      disabled={disabled || (busy && !hearsTaps)}
      aria-busy={busy}
      onPress={(event) => isStrayTap(event, layer) || press?.()}
      onHoverIn={() => setHovered(true)}
      onHoverOut={() => setHovered(false)}
      style={({ pressed }) => [
        keyboard.style,
        style,
        hovered && (hoverStyle ?? styles.hovered),
        pressed && (pressStyle ?? styles.pressed),
        disabled && !busy && (disabledStyle ?? styles.disabled),
      ]}
    />
  );
}

const useStyles = makeStyles((theme) => ({
  hovered: { backgroundColor: withOpacity(theme.ink, 0.05) },
  pressed: { backgroundColor: withOpacity(theme.ink, 0.1) },
  disabled: { opacity: DISABLED_OPACITY },
}));
