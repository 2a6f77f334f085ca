import { memo, type ReactNode } from 'react';
import { View, type StyleProp, type ViewStyle } from 'react-native';
import { makeStyles } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';

export interface PanelProps {
  readonly title: string;
  readonly subtitle?: string | null;
  /** Takes the height that its parent leaves and may shrink, so that a list in it scrolls. */
  readonly fill?: boolean;
  /** Controls at the end of the heading. */
  readonly actions?: ReactNode;
  /** Without the card around it, for a panel that is a pane by itself. */
  readonly bare?: boolean;
  /** The content reaches the panel's edges, as the rows of a list do. */
  readonly flush?: boolean;
  /** Title and subtitle share one line, where every point of height goes to the content. */
  readonly dense?: boolean;
  /** The title is only read aloud, where the content speaks for itself and height is short. */
  readonly headless?: boolean;
  readonly style?: StyleProp<ViewStyle>;
  readonly children?: ReactNode;
}

type PanelHeadingProps = Pick<PanelProps, 'title' | 'subtitle' | 'dense' | 'headless' | 'actions'>;

const PanelHeading = memo(function PanelHeading({ title, subtitle, dense, headless, actions }: PanelHeadingProps) {
  const styles = useStyles();
  return (
    <View style={[styles.header, dense && styles.denseHeader, headless && styles.gone]}>
      <View style={[styles.fill, dense && styles.oneLine]}>
        <Text variant={dense ? 'strong' : 'subheading'} role="heading" aria-level={2} style={dense && styles.whole}>
          {title}
        </Text>
        {subtitle ? (
          <Text variant="caption" tone="muted" numberOfLines={dense ? 1 : undefined} style={styles.subtitle}>
            {subtitle}
          </Text>
        ) : null}
      </View>
      {actions}
    </View>
  );
});

/** The titled card that frames a section of the register. */
export function Panel({ title, subtitle, fill, actions, bare, flush, dense, headless, style, children }: PanelProps) {
  const styles = useStyles();
  return (
    <View role="group" aria-label={title} style={[!bare && styles.card, fill && styles.fill, style]}>
      <PanelHeading title={title} subtitle={subtitle} dense={dense} headless={headless} actions={actions} />
      <View style={[!flush && styles.padded, !flush && dense && styles.densePadded, fill && styles.fill]}>
        {children}
      </View>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  card: {
    overflow: 'hidden',
    borderRadius: theme.radiusXl,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
  fill: { flex: 1, minHeight: 0 },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.lg,
    paddingTop: 14,
    paddingBottom: space.md,
  },
  gone: { display: 'none' },
  denseHeader: { paddingTop: space.sm, paddingBottom: 6 },
  oneLine: { flexDirection: 'row', alignItems: 'baseline', gap: space.sm },
  whole: { flexShrink: 0 },
  subtitle: { flexShrink: 1 },
  padded: { gap: space.md, paddingHorizontal: space.lg, paddingBottom: space.lg },
  densePadded: { gap: space.sm, paddingBottom: space.sm },
}));
