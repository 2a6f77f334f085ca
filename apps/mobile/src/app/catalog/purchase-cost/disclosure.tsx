/*
 * Shows a titled row that folds its content in and out. The caller owns the open state and must
 * change it when `onToggle` asks.
 */
import { Icon, makeStyles, sizes, space, Stack, Text, Touchable } from '@brivel/ui';
import type { ReactNode } from 'react';

interface DisclosureProps {
  readonly title: string;
  readonly 'aria-label'?: string;
  readonly open: boolean;
  /**
   * Receives the state wanted next, not the present one, so a state setter can be passed directly.
   */
  readonly onToggle: (open: boolean) => void;
  readonly disabled?: boolean;
  readonly children: ReactNode;
}

/**
 * Closed content is unmounted, so anything typed inside must be kept outside it. An `aria-label`
 * from the caller replaces the title for screen readers because `control` is spread after it.
 */
export function Disclosure({ title, open, onToggle, children, ...control }: DisclosureProps) {
  const styles = useStyles();
  return (
    <Stack gap="md">
      <Touchable
        aria-label={title}
        {...control}
        aria-expanded={open}
        onPress={() => onToggle(!open)}
        style={styles.title}
      >
        <Text variant="strong">{title}</Text>
        <Icon name={open ? 'chevron-up' : 'chevron-down'} tone="muted" size={20} />
      </Touchable>
      {open && children}
    </Stack>
  );
}

const useStyles = makeStyles((theme) => ({
  title: {
    minHeight: sizes.touch + 2,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.sm,
    paddingHorizontal: 14,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
  },
}));
