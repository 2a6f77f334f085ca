import { View, type ViewProps } from 'react-native';
import { Touchable } from '../controls/touchable';
import { makeStyles, shadowOf } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';

export interface CardProps extends Pick<ViewProps, 'style' | 'role' | 'aria-label' | 'children'> {
  readonly title?: string;
  readonly raised?: boolean;
  /** Makes the whole card one button. */
  readonly onPress?: () => void;
}

export function Card({ title, raised, onPress, style, children, ...props }: CardProps) {
  const styles = useStyles();
  const look = [styles.card, raised && styles.raised, style];
  const content = (
    <>
      {title ? <Text variant="subheading">{title}</Text> : null}
      {children}
    </>
  );
  if (!onPress)
    return (
      <View {...props} style={look}>
        {content}
      </View>
    );
  return (
    <Touchable {...props} onPress={onPress} style={look} hoverStyle={styles.hovered} pressStyle={styles.pressed}>
      {content}
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  card: {
    gap: space.md,
    padding: 20,
    borderRadius: theme.radiusXl,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  raised: { boxShadow: shadowOf(theme, 'resting') },
  hovered: { borderColor: theme.brandBorderStrong },
  pressed: { backgroundColor: theme.surfaceAlt },
}));
