import type { ReactNode } from 'react';
import { KeyboardAvoidingView, Platform, ScrollView, View, type ScrollViewProps } from 'react-native';
import type { Edge } from 'react-native-safe-area-context';
import { useBlockTexts } from '../block-texts';
import { IconButton } from '../controls/icon-button';
import { makeStyles } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { ScrollHintContainer, useScrollDirectionHint } from './scroll-hint';
import { useInsets, useLayout } from './use-layout';

export interface ScreenProps {
  /** The header stays in place while the content scrolls. */
  readonly title?: string;
  readonly subtitle?: string;
  readonly onBack?: () => void;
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
  /** "none" is for content that scrolls by itself; "hint" shows the floating button in place of a scroll bar. */
  readonly scroll?: 'bar' | 'hint' | 'none';
  /** The edges at which system bars must be avoided. Leave out those that a tab bar or a banner already covers. */
  readonly edges?: readonly Edge[];
  readonly testID?: string;
  readonly children?: ReactNode;
}

const ALL_EDGES: readonly Edge[] = ['top', 'right', 'bottom', 'left'];
const MAX_WIDTHS = { form: sizes.form, page: sizes.page, full: undefined };

const FORM_SCROLLING: ScrollViewProps = {
  keyboardShouldPersistTaps: 'handled',
  // A browser takes every scroll for a drag, even the one that brings a focused field into view.
  keyboardDismissMode: Platform.select({ android: 'on-drag', default: 'none' }),
};

export function Screen({
  title,
  subtitle,
  onBack,
  actions,
  footer,
  background,
  width = 'page',
  centered,
  scroll = 'bar',
  edges = ALL_EDGES,
  testID,
  children,
}: ScreenProps) {
  const styles = useStyles();
  const { gutter } = useLayout();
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
  const body = (
    <View
      style={[
        column,
        styles.body,
        { paddingTop: hasHeader ? space.sm : gutter, paddingBottom: gutter },
        centered && styles.centered,
        scroll === 'none' && styles.fill,
      ]}
    >
      {children}
    </View>
  );

  return (
    <View testID={testID} style={[styles.screen, safeArea]}>
      {background ? (
        <View aria-hidden style={styles.background}>
          {background}
        </View>
      ) : null}
      <KeyboardAvoidingView behavior="padding" style={styles.fill}>
        {hasHeader && (
          <View style={[column, { paddingTop: gutter - space.sm }]}>
            <Header title={title} subtitle={subtitle} onBack={onBack} actions={actions} />
          </View>
        )}
        {scroll === 'none' && body}
        {scroll === 'bar' && (
          <ScrollView {...FORM_SCROLLING} contentContainerStyle={styles.scrolled}>
            {body}
          </ScrollView>
        )}
        {scroll === 'hint' && <HintedScrollView>{body}</HintedScrollView>}
        {footer ? (
          <View style={styles.footer}>
            <View style={[column, styles.footerContent]}>{footer}</View>
          </View>
        ) : null}
      </KeyboardAvoidingView>
    </View>
  );
}

function Header({ title, subtitle, onBack, actions }: Pick<ScreenProps, 'title' | 'subtitle' | 'onBack' | 'actions'>) {
  const styles = useStyles();
  const texts = useBlockTexts();
  const { isTablet } = useLayout();
  return (
    <View style={styles.header}>
      {onBack && <IconButton icon="arrow-left" label={texts.back} onPress={onBack} style={styles.back} />}
      <View style={styles.fill}>
        {title ? (
          <Text variant={isTablet ? 'title' : 'heading'} aria-level={1}>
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

function HintedScrollView({ children }: { readonly children: ReactNode }) {
  const styles = useStyles();
  const { ref, scrollProps, active, hint } = useScrollDirectionHint();
  return (
    <ScrollHintContainer active={active}>
      <ScrollView ref={ref} {...FORM_SCROLLING} {...scrollProps} contentContainerStyle={styles.scrolled}>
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
  back: { marginLeft: -space.md, marginRight: -space.xs },
  scrolled: { flexGrow: 1 },
  body: { flexGrow: 1, gap: space.lg },
  centered: { justifyContent: 'center' },
  footer: { borderTopWidth: 1, borderTopColor: theme.border, backgroundColor: theme.surface },
  footerContent: { gap: space.sm, paddingVertical: space.md },
}));
