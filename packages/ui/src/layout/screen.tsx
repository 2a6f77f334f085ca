import type { ReactNode, Ref } from 'react';
import { ScrollView, View, type ScrollViewProps } from 'react-native';
import type { Edge } from 'react-native-safe-area-context';
import { IconButton } from '../controls/icon-button';
import { PullToRefresh } from '../lists/pull-to-refresh';
import { makeStyles } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { ClearOfToasts } from '../toasts/clear-of-toasts';
import { RoomForFloatingCard } from '../toasts/room-for-floating-card';
import { AboveKeyboard } from './above-keyboard';
import { FORM_SCROLLING } from './form-scrolling';
import { SCROLL_HINT_ROOM, ScrollHintContainer, useScrollDirectionHint } from './scroll-hint';
import { useInsets, useLayout } from './use-layout';

export interface ScreenProps {
  /** The header stays in place while the content scrolls. */
  readonly title?: string;
  readonly subtitle?: string;
  readonly onBack?: () => void;
  /** In place of "Back", on a screen in another language. */
  readonly backLabel?: string;
  readonly backTestID?: string;
  /** Controls at the end of the header. */
  readonly actions?: ReactNode;
  /** Stays at the bottom, above the keyboard: the place of the main action. */
  readonly footer?: ReactNode;
  /** Drawn behind everything; takes no touches. */
  readonly background?: ReactNode;
  /** How wide the content may grow. */
  readonly width?: 'form' | 'page' | 'full' | number;
  /** Content that is shorter than the screen stands in its middle. */
  readonly centered?: boolean;
  /** "none" is for content that scrolls by itself, down to the screen's edge; "hint" shows the floating button in place of a scroll bar. */
  readonly scroll?: 'bar' | 'hint' | 'none';
  /** Of a "bar" screen, for one that opens further down. */
  readonly scroller?: Ref<ScrollView>;
  /** The edges at which system bars must be avoided. Leave out those that a tab bar or a banner already covers. */
  readonly edges?: readonly Edge[];
  /** Pull to refresh, on a screen that scrolls. */
  readonly onRefresh?: () => void;
  readonly refreshing?: boolean;
  readonly children?: ReactNode;
}

const ALL_EDGES: readonly Edge[] = ['top', 'right', 'bottom', 'left'];
const MAX_WIDTHS = { form: sizes.form, page: sizes.page, full: undefined };

export function Screen({
  title,
  subtitle,
  onBack,
  backLabel,
  backTestID,
  actions,
  footer,
  background,
  width = 'page',
  centered,
  scroll = 'bar',
  scroller,
  edges = ALL_EDGES,
  onRefresh,
  refreshing = false,
  children,
}: ScreenProps) {
  const styles = useStyles();
  const { gutter, isShort } = useLayout();
  const insets = useInsets();
  const inset = (edge: Edge) => (edges.includes(edge) ? insets[edge] : 0);
  const safeArea = {
    paddingTop: inset('top'),
    paddingRight: inset('right'),
    paddingBottom: inset('bottom'),
    paddingLeft: inset('left'),
  };
  const maxWidth = typeof width === 'number' ? width : MAX_WIDTHS[width];
  const column = [styles.column, { maxWidth: maxWidth && maxWidth + 2 * gutter, paddingHorizontal: gutter }];
  const hasHeader = Boolean(title || onBack || actions);
  const scrolling: ScrollViewProps = {
    ...FORM_SCROLLING,
    contentContainerStyle: styles.scrolled,
    refreshControl: onRefresh && <PullToRefresh refreshing={refreshing} onRefresh={() => onRefresh()} />,
  };
  const body = (
    <View
      style={[
        column,
        styles.body,
        { paddingTop: hasHeader || isShort ? space.sm : gutter, paddingBottom: scroll === 'none' ? 0 : gutter },
        centered && styles.centered,
        scroll === 'none' && styles.fill,
      ]}
    >
      {children}
      {scroll !== 'none' && <RoomForFloatingCard />}
    </View>
  );

  return (
    <View style={[styles.screen, safeArea]}>
      {background ? (
        <View aria-hidden style={styles.background}>
          {background}
        </View>
      ) : null}
      <AboveKeyboard style={styles.fill}>
        {hasHeader && (
          <View style={[column, { paddingTop: isShort ? space.xs : gutter - space.sm }]}>
            <Header {...{ title, subtitle, onBack, backLabel, backTestID, actions }} />
          </View>
        )}
        {scroll === 'none' && body}
        {scroll === 'bar' && (
          <ScrollView ref={scroller} {...scrolling}>
            {body}
          </ScrollView>
        )}
        {scroll === 'hint' && (
          <HintedScrollView {...scrolling} columnWidth={maxWidth}>
            {body}
          </HintedScrollView>
        )}
        {footer ? (
          <ClearOfToasts style={styles.footer}>
            <View style={[column, styles.footerContent, isShort && styles.lowFooter]}>{footer}</View>
          </ClearOfToasts>
        ) : null}
      </AboveKeyboard>
    </View>
  );
}

function Header({ title, subtitle, onBack, backLabel = 'Back', backTestID, actions }: ScreenProps) {
  const styles = useStyles();
  const { isTablet, isShort } = useLayout();
  return (
    <View style={[styles.header, isShort && styles.lowHeader]}>
      {onBack && (
        <IconButton icon="arrow-left" label={backLabel} testID={backTestID} onPress={onBack} style={styles.back} />
      )}
      <View style={styles.fill}>
        {title ? (
          <Text variant={isTablet && !isShort ? 'title' : 'heading'} aria-level={1}>
            {title}
          </Text>
        ) : null}
        {subtitle ? (
          <Text variant="caption" tone="muted">
            {subtitle}
          </Text>
        ) : null}
      </View>
      {actions}
    </View>
  );
}

interface HintedScrollViewProps extends ScrollViewProps {
  readonly columnWidth: number | undefined;
}

function HintedScrollView({ columnWidth = Infinity, children, ...props }: HintedScrollViewProps) {
  const { ref, scrollProps, active, hint } = useScrollDirectionHint();
  const isBesideColumn = (useLayout().width - columnWidth) / 2 >= SCROLL_HINT_ROOM;
  return (
    <ScrollHintContainer active={active && !isBesideColumn}>
      <ScrollView ref={ref} {...props} {...scrollProps}>
        {children}
      </ScrollView>
      {hint}
    </ScrollHintContainer>
  );
}

const useStyles = makeStyles((theme) => ({
  screen: { flex: 1, backgroundColor: theme.bg },
  background: { position: 'absolute', inset: 0, overflow: 'hidden', pointerEvents: 'none' },
  fill: { flex: 1 },
  column: { width: '100%', alignSelf: 'center' },
  header: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: space.sm, paddingVertical: space.sm },
  lowHeader: { minHeight: sizes.touch, paddingVertical: 0 },
  back: { marginLeft: -space.md, marginRight: -space.xs },
  scrolled: { flexGrow: 1 },
  body: { flexGrow: 1, gap: space.lg },
  centered: { justifyContent: 'center' },
  footer: { borderTopWidth: 1, borderTopColor: theme.border, backgroundColor: theme.surface },
  footerContent: { gap: space.sm, paddingVertical: space.md },
  lowFooter: { paddingVertical: space.sm },
}));
