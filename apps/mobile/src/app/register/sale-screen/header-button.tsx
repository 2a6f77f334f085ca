/*
 * Draws a touch target with an icon and its label, both in the primary tone while it is selected.
 * `useLayout` decides between a row and a stack and sets the icon size, and the colours come from
 * the theme.
 */
import { Icon, makeStyles, sizes, space, Text, Touchable, useLayout, type IconName } from '@brivel/ui';

interface HeaderButtonProps {
  readonly icon: IconName;
  readonly label: string;
  /**
   * Replaces `label` as the accessible name, because the remaining props are spread after it.
   */
  readonly 'aria-label'?: string;
  readonly selected?: boolean;
  readonly onPress: () => unknown;
}

/** The word stands beside the sign where there is room, else under it. */
export function HeaderButton({ icon, label, selected, ...props }: HeaderButtonProps) {
  const styles = useStyles();
  const { isWide } = useLayout();
  const tone = selected ? 'primary' : 'default';
  return (
    <Touchable
      aria-label={label}
      aria-selected={selected}
      {...props}
      style={[styles.button, isWide && styles.wide, selected && styles.selected]}
      hoverStyle={styles.hovered}
    >
      <Icon name={icon} tone={tone} size={isWide ? 20 : 18} />
      <Text variant="strong" tone={tone} style={!isWide && styles.small}>
        {label}
      </Text>
    </Touchable>
  );
}

/**
 * The order in the style list counts: `wide` and `selected` follow `button` and override its
 * padding, border colour and background.
 */
const useStyles = makeStyles((theme) => ({
  button: {
    minWidth: 60,
    minHeight: sizes.touch,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.sm,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
  },
  wide: { flexDirection: 'row', gap: space.sm, paddingHorizontal: space.lg },
  selected: { borderColor: theme.primary, backgroundColor: theme.accentLight },
  hovered: { borderColor: theme.brandBorderStrong },
  small: { fontSize: 12, lineHeight: 16 },
}));
