import { StyleSheet } from 'react-native';
import { Icon } from '../icons/icon';
import { sizes, space } from '../look/tokens';
import type { Tone } from '../look/tone';
import { Text } from '../text/text';
import { Touchable, type ControlProps } from './touchable';

export interface LinkButtonProps extends ControlProps {
  readonly label: string;
  readonly onPress: () => void;
  readonly tone?: Tone;
  /** It leaves the app: announced as a link, and marked so. */
  readonly external?: boolean;
}

/** Pressable words without padding at their sides, so that they line up with the text around them. */
export function LinkButton({ label, tone = 'primary', external, style, ...props }: LinkButtonProps) {
  return (
    <Touchable
      aria-label={label}
      {...props}
      role={external ? 'link' : 'button'}
      style={[styles.link, style]}
      hoverStyle={styles.hovered}
      pressStyle={styles.pressed}
    >
      <Text variant="strong" tone={tone} style={styles.label}>
        {label}
      </Text>
      {external && <Icon name="external" tone={tone} size={16} />}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  link: {
    minHeight: sizes.touch,
    minWidth: sizes.touch,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    borderRadius: 8,
  },
  label: { flexShrink: 1 },
  hovered: { opacity: 0.8 },
  pressed: { opacity: 0.55 },
});
