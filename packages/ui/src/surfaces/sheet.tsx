import { device } from '@brivel/device';
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import { Animated, KeyboardAvoidingView, Modal, ScrollView, View } from 'react-native';
import { useBlockTexts } from '../block-texts';
import { IconButton } from '../controls/icon-button';
import { useInsets, useLayout } from '../layout/use-layout';
import { useGlide } from '../look/motion';
import { isDarkTheme, makeStyles, shadowOf } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { ToastHost } from '../toasts/toast-host';
import { rememberFocus } from './remember-focus';

export interface SheetProps {
  readonly visible: boolean;
  readonly title: string;
  readonly subtitle?: string;
  /** The close button, a tap outside, Escape and the back button. Without it only the sheet's own buttons lead on. */
  readonly onClose?: () => void;
  /** Stays in view below the content. */
  readonly footer?: ReactNode;
  /** On a tablet; a phone's sheet is as wide as the phone. */
  readonly width?: 'form' | 'page';
  /** False for content that scrolls by itself. */
  readonly scroll?: boolean;
  readonly testID?: string;
  readonly children?: ReactNode;
}

/** Rises from the bottom of a phone and stands in the middle of a tablet. Its content exists only while it is visible. */
export function Sheet({ visible, ...props }: SheetProps) {
  return visible ? <OpenSheet {...props} /> : null;
}

function OpenSheet(props: Omit<SheetProps, 'visible'>) {
  const [returnFocus] = useState(rememberFocus);
  useEffect(() => returnFocus, [returnFocus]);
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      aria-label={props.title}
      onRequestClose={() => props.onClose?.()}
    >
      <Panel {...props} />
      <ToastHost inSheet />
    </Modal>
  );
}

/** A modal hears Android's back button by itself, but not the browser's. The screen below never gets the press. */
function useBackToClose(onClose: (() => void) | undefined): void {
  const takePress = useEffectEvent(() => {
    onClose?.();
    return true;
  });
  useEffect(() => device.backButton.subscribe(() => takePress()), []);
}

function Panel({
  title,
  subtitle,
  onClose,
  footer,
  width = 'form',
  scroll = true,
  testID,
  children,
}: Omit<SheetProps, 'visible'>) {
  const styles = useStyles();
  const texts = useBlockTexts();
  const insets = useInsets();
  const { isTablet, gutter } = useLayout();
  useBackToClose(onClose);
  const shown = useGlide(1, 0);
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [isTablet ? 12 : 64, 0] });
  const shape = isTablet
    ? [styles.dialog, { maxWidth: sizes[width] + 2 * gutter, marginBottom: insets.bottom + gutter }]
    : [styles.bottomSheet, { paddingBottom: insets.bottom }];
  const body = [styles.body, { paddingHorizontal: gutter, paddingBottom: gutter }];

  return (
    <KeyboardAvoidingView behavior="padding" style={styles.fill}>
      {/* Not a pressable view: that would take the keyboard's focus before the sheet's own controls. */}
      <Animated.View
        aria-hidden
        style={[styles.scrim, { opacity: shown }]}
        onStartShouldSetResponder={() => true}
        onResponderRelease={() => onClose?.()}
      />
      <View style={[styles.stage, isTablet && styles.centredStage, { paddingTop: insets.top + space.xl }]}>
        <Animated.View testID={testID} style={[styles.panel, shape, { opacity: shown, transform: [{ translateY }] }]}>
          <View style={[styles.header, { paddingHorizontal: gutter }]}>
            <View style={styles.titles}>
              <Text variant="heading">{title}</Text>
              {subtitle ? <Text tone="muted">{subtitle}</Text> : null}
            </View>
            {onClose && (
              <IconButton icon="close" label={texts.close} tone="muted" onPress={onClose} style={styles.close} />
            )}
          </View>
          {scroll ? (
            <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={body}>
              {children}
            </ScrollView>
          ) : (
            <View style={[body, styles.shrink]}>{children}</View>
          )}
          {footer ? <View style={[styles.footer, { paddingHorizontal: gutter }]}>{footer}</View> : null}
        </Animated.View>
      </View>
    </KeyboardAvoidingView>
  );
}

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1 },
  shrink: { flexShrink: 1 },
  scrim: { position: 'absolute', inset: 0, backgroundColor: `rgba(6, 10, 15, ${isDarkTheme(theme) ? 0.7 : 0.45})` },
  stage: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', pointerEvents: 'box-none' },
  centredStage: { justifyContent: 'center', paddingHorizontal: space.xl },
  panel: { width: '100%', flexShrink: 1, backgroundColor: theme.surface, boxShadow: shadowOf(theme, 'floating') },
  dialog: { borderRadius: 20, borderWidth: 1, borderColor: theme.borderLight },
  bottomSheet: { borderTopLeftRadius: 20, borderTopRightRadius: 20 },
  header: { flexDirection: 'row', gap: space.sm, paddingTop: space.md, paddingBottom: space.sm },
  titles: { flex: 1, gap: 2, minHeight: sizes.touch, paddingTop: 11 },
  close: { marginRight: -space.md },
  body: { gap: space.lg, paddingTop: space.xs },
  footer: { gap: space.sm, paddingVertical: space.lg, borderTopWidth: 1, borderTopColor: theme.borderLight },
}));
