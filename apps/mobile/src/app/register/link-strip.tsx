/*
 * A pressable strip that changes its colours while it is wanting, hovered or pressed. It takes
 * `isWanting` for itself and hands the label, hint, press handler and children on to `Touchable`,
 * so the caller decides what stands inside and where a press leads.
 */
import { makeStyles, sizes, space, Touchable } from '@brivel/ui';
import type { ReactNode } from 'react';

export interface LinkStripProps {
  readonly 'aria-label'?: string;
  readonly accessibilityHint?: string;
  /** Something there needs the cashier. */
  readonly isWanting: boolean;
  readonly onPress: () => void;
}

/** One line about the open ticket, and the way to where that is dealt with. */
export function LinkStrip({ isWanting, ...rest }: LinkStripProps & { readonly children: ReactNode }) {
  const styles = useStyles();
  return (
    <Touchable
      {...rest}
      style={[styles.strip, isWanting && styles.wanting]}
      hoverStyle={styles.hovered}
      pressStyle={styles.pressed}
    />
  );
}

/**
 * `wanting` comes after `strip` in the style list and so replaces its border and background
 * colours, while size and spacing stay the same.
 */
const useStyles = makeStyles((theme) => ({
  strip: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.md,
    paddingVertical: space.xs,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  wanting: { borderColor: theme.warning, backgroundColor: theme.warningLight },
  hovered: { borderColor: theme.brandBorderStrong },
  pressed: { backgroundColor: theme.surfaceAlt },
}));
