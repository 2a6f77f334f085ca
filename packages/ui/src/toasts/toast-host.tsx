/*
 * Shows the store's current toast near the bottom of the window and lets it be pressed or swiped
 * away. The root's host and those in open sheets read the same store, but only the uppermost one
 * draws the toast. useToastLift measures where the toast would rest and gives the room to leave
 * under it. The time on screen is kept by the store, so a toast that moves to another host neither
 * restarts nor ends early.
 */
import { useStore } from '@brivel/core';
import { useContext, useEffect, useId, useState } from 'react';
import { Animated, PanResponder, Pressable, StyleSheet, View, type PanResponderGestureState } from 'react-native';
import { useKeyboardHeight } from '../layout/use-keyboard-height';
import { useInsets } from '../layout/use-layout';
import { useGlide } from '../look/motion';
import { useNativeDriver } from '../look/platform-look';
import { sizes, space } from '../look/tokens';
import { OverlayLayer } from '../overlays/overlay-layer';
import { brivelToastConfig, type ToastConfig } from './toast-config';
import { addSheetHost, hideToast, toastStore, type Toast } from './toast-store';
import { useToastLift } from './use-toast-lift';

const BOTTOM_OFFSET = 28;
const SWIPE_STARTS_AT = 8;
const SWIPE_HIDES_AT = 32;

export interface ToastHostProps {
  readonly config?: ToastConfig;
  /** A modal covers the root's host, so it has one of its own, which takes over while it is open. */
  readonly inSheet?: boolean;
}

/** Mount it once, as the last child of the view that fills the window. */
export function ToastHost({ config = brivelToastConfig, inSheet = false }: ToastHostProps) {
  const id = useId();
  const bottom = BOTTOM_OFFSET + useInsets().bottom + useKeyboardHeight();
  const layer = useContext(OverlayLayer)?.id ?? null;
  // The effect's cleanup is the stop function from addSheetHost: closing the sheet takes the id
  // out, and the host below shows the toast again.
  useEffect(() => (inSheet ? addSheetHost(id) : undefined), [inSheet, id]);
  const toast = useStore(toastStore, ({ toast, sheetHosts }) => {
    // With sheetHosts ['a', 'b'] only 'b' draws the toast; the root's host draws it only when the
    // list is empty.
    const isUppermost = inSheet ? sheetHosts.at(-1) === id : sheetHosts.length === 0;
    return isUppermost ? toast : null;
  });
  // A null id keeps a host that draws nothing from following the footers.
  const { ref, lift, onLayout } = useToastLift(layer, toast?.id ?? null);
  return (
    // Always mounted: a live region announces only what appears inside it later.
    <View aria-live="polite" style={[styles.host, { bottom }]}>
      {/* The lift is room inside the measured view, whose lower edge so stays where a toast would rest. */}
      <View ref={ref} collapsable={false} style={[styles.place, { paddingBottom: toast ? lift : 0 }]}>
        {toast && (
          <View onLayout={onLayout} style={styles.passive}>
            <SwipeableToast key={toast.id} toast={toast} config={config} />
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * Sideways travel counts both ways, vertical travel only downwards: dx -40 with dy 5 gives 40, dx
 * 3 with dy -50 gives 3.
 */
const swiped = ({ dx, dy }: PanResponderGestureState) => Math.max(Math.abs(dx), dy);

function createSwipe() {
  const drag = new Animated.ValueXY();
  const slideBack = () => Animated.spring(drag, { toValue: { x: 0, y: 0 }, useNativeDriver }).start();
  const { panHandlers } = PanResponder.create({
    // Takes the touch from the Pressable inside only after more than 8 points, so a slightly
    // unsteady press still counts as a press.
    onMoveShouldSetPanResponderCapture: (_, gesture) => swiped(gesture) > SWIPE_STARTS_AT,
    onPanResponderMove: (_, { dx, dy }) => drag.setValue({ x: dx, y: Math.max(0, dy) }),
    // A swipe let go at 20 points springs back; one at 33 hides the toast.
    onPanResponderRelease: (_, gesture) => (swiped(gesture) > SWIPE_HIDES_AT ? hideToast() : slideBack()),
    onPanResponderTerminate: slideBack,
  });
  return { drag, panHandlers };
}

/**
 * A toast's own onPress replaces hideToast, so it has to hide the toast itself if the press should
 * end it.
 */
function SwipeableToast({ toast, config }: { readonly toast: Toast; readonly config: ToastConfig }) {
  // Made once per mount. The host keys this component by toast id, so a new toast starts with no
  // drag left over.
  const [{ drag, panHandlers }] = useState(createSwipe);
  const shown = useGlide(1, 0);
  // Halfway through, the toast is half opaque and 8 points low; the drag is added to this.
  const rise = shown.interpolate({ inputRange: [0, 1], outputRange: [16, 0] });
  return (
    <Animated.View
      {...panHandlers}
      style={[styles.toast, { opacity: shown, transform: [{ translateY: rise }, ...drag.getTranslateTransform()] }]}
    >
      <Pressable role={toast.type === 'error' ? 'alert' : 'status'} tabIndex={-1} onPress={toast.onPress ?? hideToast}>
        {config[toast.type]({ text1: toast.text1, text2: toast.text2 })}
      </Pressable>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  host: {
    position: 'absolute',
    left: 0,
    right: 0,
    zIndex: 100,
    alignItems: 'center',
    paddingHorizontal: space.lg,
    pointerEvents: 'box-none',
  },
  place: { width: '100%', maxWidth: sizes.form, pointerEvents: 'box-none' },
  passive: { pointerEvents: 'box-none' },
  toast: { width: '100%', userSelect: 'none' },
});
