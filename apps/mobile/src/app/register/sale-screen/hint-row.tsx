import { Icon, makeStyles, sizes, space, Text, Touchable } from '@brivel/ui';

interface HintRowProps {
  readonly text: string;
  readonly accessibilityHint: string;
  readonly onPress: () => void;
}

/** What the cashier should know before they charge, and the way to where it is dealt with. */
export function HintRow({ text, ...press }: HintRowProps) {
  const styles = useStyles();
  return (
    <Touchable {...press} style={styles.hint} hoverStyle={styles.hovered}>
      <Icon name="warning" tone="warning" size={18} />
      <Text variant="label" style={styles.words}>
        {text}
      </Text>
      <Icon name="chevron-right" tone="muted" size={18} />
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  hint: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.warning,
    backgroundColor: theme.warningLight,
  },
  hovered: { borderColor: theme.brandBorderStrong },
  words: { flex: 1 },
}));
