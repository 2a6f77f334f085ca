import { Icon, sizes, space, Text, Touchable, type ControlProps, type IconName, type Tone } from '@brivel/ui';
import { StyleSheet } from 'react-native';

export interface ToolButtonProps extends ControlProps {
  readonly icon: IconName;
  readonly label: string;
  readonly tone?: Tone;
  readonly onPress: () => void;
}

/** A sign over its word, so that several fit beside each other in the ticket's column. */
export function ToolButton({ icon, label, tone = 'muted', style, ...props }: ToolButtonProps) {
  return (
    <Touchable aria-label={label} {...props} style={[styles.button, style]}>
      <Icon name={icon} tone={tone} size={18} />
      <Text tone={tone} numberOfLines={1} style={styles.word}>
        {label}
      </Text>
    </Touchable>
  );
}

const styles = StyleSheet.create({
  button: {
    minWidth: sizes.touch,
    minHeight: sizes.touch,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    paddingHorizontal: space.xs,
    borderRadius: 10,
  },
  word: { fontSize: 12, lineHeight: 16, fontWeight: '500' },
});
