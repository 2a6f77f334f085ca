import { useContext, type ReactElement, type ReactNode } from 'react';
import { Animated, ScrollView, View } from 'react-native';
import { IconButton } from '../controls/icon-button';
import { isStrayTap } from '../controls/stray-tap';
import { AboveKeyboard } from '../layout/above-keyboard';
import { useInsets, useLayout } from '../layout/use-layout';
import { useGlide } from '../look/motion';
import { makeStyles, shadowOf } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { ClearOfToasts } from '../toasts/clear-of-toasts';
import { Overlay, useScrimStyle } from './overlay';
import { OverlayLayer } from './overlay-layer';

export interface SheetProps {
  readonly visible: boolean;
  /** Above the title: a badge, a few small words. Bare text would end the app on Android. */
  readonly eyebrow?: ReactElement | false | null;
  readonly title: string;
  readonly subtitle?: string;
  /** Drawn in place of the three above. The title still names the sheet aloud. */
  readonly header?: ReactNode;
  /** The close button, a tap outside, Escape and the back button. Without it only the sheet's own buttons lead on. */
  readonly onClose?: () => void;
  /** What the close button is called aloud. Null leaves it out, for a sheet with a "Done" among its actions. */
  readonly closeLabel?: string | null;
  /** A stray tap beside the sheet must not end what is under way in it. */
  readonly keepOnTapOutside?: boolean;
  /** Controls at the end of the header. */
  readonly actions?: ReactNode;
  /** Stays in view below the content, or beside it on a phone's side. */
  readonly footer?: ReactNode;
  /** On a tablet; a phone's sheet is as wide as the phone. "full" takes the whole window on both. */
  readonly width?: 'form' | 'page' | 'full';
  /** Takes all the height that it may, so that it stands still while a list in it grows and shrinks. */
  readonly tall?: boolean;
  /** False for content that scrolls by itself. */
  readonly scroll?: boolean;
  readonly children?: ReactNode;
}

/**
 * Rises from the bottom of a phone and stands in the middle of a tablet. Its content exists only while it is visible.
 * A second sheet may stand inside it or beside it.
 */
export function Sheet({ visible, ...props }: SheetProps) {
  if (!visible) return null;
  return (
    <Overlay aria-label={props.title} onClose={props.onClose}>
      <SheetCard {...props} />
    </Overlay>
  );
}

function SheetCard({
  eyebrow,
  title,
  subtitle,
  header,
  onClose,
  closeLabel = 'Close',
  keepOnTapOutside,
  actions,
  footer,
  width = 'form',
  tall,
  scroll = true,
  children,
}: Omit<SheetProps, 'visible'>) {
  const styles = useStyles();
  const { scrim } = useScrimStyle();
  const insets = useInsets();
  const { isTablet, isShort, gutter } = useLayout();
  // On a phone's side, a footer below would leave the content no height. Wider content needs the width more.
  const isBeside = isShort && isTablet && width === 'form' && Boolean(footer);
  const edge = isShort ? space.sm : space.xl;
  const shown = useGlide(1, 0);
  const layer = useContext(OverlayLayer)?.id;
  const isFull = width === 'full';
  const isDialog = isTablet && !isFull;
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [isDialog ? 12 : 64, 0] });
  const shape = isDialog
    ? [
        styles.dialog,
        { maxWidth: sizes[width] + 2 * gutter + (isBeside ? SIDE_FOOTER : 0), marginBottom: insets.bottom + edge },
      ]
    : [isFull ? [styles.page, { paddingTop: insets.top }] : styles.bottomSheet, { paddingBottom: insets.bottom }];
  const column = [{ paddingHorizontal: gutter }, isFull && styles.pageColumn];
  const body = [styles.body, column, { paddingBottom: gutter }];

  return (
    <AboveKeyboard style={styles.fill}>
      {/* Not a pressable view: that would take the keyboard's focus before the sheet's own controls. */}
      <Animated.View
        aria-hidden
        style={[scrim, { opacity: shown }]}
        onStartShouldSetResponder={() => true}
        onResponderRelease={(event) => keepOnTapOutside || isStrayTap(event, layer) || onClose?.()}
      />
      <View style={[styles.stage, isDialog && styles.centredStage, !isFull && { paddingTop: insets.top + edge }]}>
        <Animated.View
          style={[styles.card, shape, tall && styles.grow, { opacity: shown, transform: [{ translateY }] }]}
        >
          <ClearOfToasts style={styles.whole} />
          <View style={[styles.header, isShort && styles.lowHeader, column]}>
            {header ?? (
              <View style={styles.titles}>
                {eyebrow}
                <Text variant="heading">{title}</Text>
                {subtitle ? <Text tone="muted">{subtitle}</Text> : null}
              </View>
            )}
            {actions}
            {onClose && closeLabel !== null && (
              <IconButton icon="close" label={closeLabel} tone="muted" onPress={onClose} style={styles.close} />
            )}
          </View>
          <View style={[styles.grow, isBeside && styles.row]}>
            {scroll ? (
              <ScrollView
                keyboardShouldPersistTaps="handled"
                contentContainerStyle={body}
                style={isBeside && styles.besideFooter}
              >
                {children}
              </ScrollView>
            ) : (
              <View style={[body, styles.grow, isBeside && styles.besideFooter]}>{children}</View>
            )}
            {footer ? (
              <View style={isBeside ? styles.sideFooter : styles.footer}>
                <ClearOfToasts
                  style={[
                    styles.footerContent,
                    isShort && styles.lowFooter,
                    column,
                    isBeside && { paddingBottom: gutter },
                  ]}
                >
                  {footer}
                </ClearOfToasts>
              </View>
            ) : null}
          </View>
        </Animated.View>
      </View>
    </AboveKeyboard>
  );
}

const SIDE_FOOTER = 320;

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1 },
  whole: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  grow: { flexGrow: 1, flexShrink: 1 },
  stage: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', pointerEvents: 'box-none' },
  centredStage: { justifyContent: 'center', paddingHorizontal: space.xl },
  card: { width: '100%', flexShrink: 1, backgroundColor: theme.surface, boxShadow: shadowOf(theme, 'floating') },
  dialog: { borderRadius: 20, borderWidth: 1, borderColor: theme.borderLight },
  bottomSheet: { borderTopLeftRadius: 20, borderTopRightRadius: 20 },
  page: { flexGrow: 1, backgroundColor: theme.bg },
  pageColumn: { width: '100%', maxWidth: sizes.widePage, alignSelf: 'center' },
  header: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.sm,
    paddingTop: space.md,
    paddingBottom: space.sm,
  },
  lowHeader: { paddingVertical: space.xs },
  titles: { flex: 1, gap: 2, minHeight: sizes.touch, paddingTop: 11 },
  close: { marginRight: -space.md },
  body: { gap: space.lg, paddingTop: space.xs },
  footer: { borderTopWidth: 1, borderTopColor: theme.borderLight },
  footerContent: { gap: space.sm, paddingVertical: space.lg },
  lowFooter: { paddingVertical: space.sm },
  row: { flexDirection: 'row' },
  besideFooter: { flexBasis: 0 },
  sideFooter: { width: SIDE_FOOTER, justifyContent: 'flex-end' },
}));
