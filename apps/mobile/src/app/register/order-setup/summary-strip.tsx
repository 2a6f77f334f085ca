import { Badge, Icon, makeStyles, sizes, space, Text, Touchable, useLayout } from '@brivel/ui';
import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { FinePrint } from '../fine-print';

export interface SummaryStripProps {
  readonly 'aria-label'?: string;
  readonly accessibilityHint?: string;
  readonly title: string;
  readonly main: string;
  /** Stands behind the main words, and is the first to be cut off. */
  readonly more?: string;
  readonly badge?: ComponentProps<typeof Badge>;
  /** The sale can't be charged without what is chosen here. */
  readonly isWanting: boolean;
  readonly onPress: () => void;
}

/** What the open ticket is about in one line, and the way to where that is chosen. */
export function SummaryStrip({ title, main, more = '', badge, isWanting, ...press }: SummaryStripProps) {
  const styles = useStyles();
  const { isTablet } = useLayout();
  return (
    <Touchable
      {...press}
      style={[styles.strip, isWanting && styles.wanting]}
      hoverStyle={styles.hovered}
      pressStyle={styles.pressed}
    >
      <View style={styles.words}>
        <FinePrint role="heading" aria-level={2}>
          {title}
        </FinePrint>
        <Text numberOfLines={1}>
          <Text variant="strong">{main}</Text>
          {more}
        </Text>
      </View>
      {badge && <Badge {...badge} />}
      {isTablet && <Icon name="chevron-right" tone="muted" size={18} />}
    </Touchable>
  );
}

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
  words: { flex: 1 },
}));
