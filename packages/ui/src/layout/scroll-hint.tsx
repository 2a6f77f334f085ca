import { memo, useCallback, useMemo, useRef, useState, type ReactNode } from 'react';
import { View, type ScrollView, type ScrollViewProps } from 'react-native';
import { Touchable } from '../controls/touchable';
import { Icon } from '../icons/icon';
import { makeStyles, shadowOf } from '../look/theme';
import { useRoomForFloatingCard } from '../toasts/room-for-floating-card';
import {
  getScrollHintDirection,
  scrollHintTarget,
  type ScrollHintDirection,
  type ScrollMetrics,
} from './scroll-direction';
import { useLayout } from './use-layout';

/** From the container's bottom and from its right. */
export const SCROLL_HINT_ROOM = 62;
const ABOVE_END = 9;

type Scrollable =
  | { scrollToOffset(target: { offset: number; animated: boolean }): void }
  | { scrollTo(target: { y: number; animated: boolean }): void };

/**
 * A floating button in place of a scroll bar. Give `ref` and `scrollProps` to the scroll view or list, and put it with
 * `hint` into a `ScrollHintContainer`.
 */
export function useScrollDirectionHint<Scroller extends Scrollable = ScrollView>() {
  const ref = useRef<Scroller>(null);
  const metrics = useRef<ScrollMetrics>({ contentHeight: 0, viewportHeight: 0, offset: 0 });
  const [direction, setDirection] = useState<ScrollHintDirection | null>(null);

  const scrollProps = useMemo(() => {
    function measured(change: Partial<ScrollMetrics>) {
      metrics.current = { ...metrics.current, ...change };
      const { contentHeight, viewportHeight, offset } = metrics.current;
      setDirection(getScrollHintDirection(contentHeight, viewportHeight, offset));
    }
    return {
      showsVerticalScrollIndicator: false,
      scrollEventThrottle: 16,
      onLayout: ({ nativeEvent }) => measured({ viewportHeight: nativeEvent.layout.height }),
      onContentSizeChange: (_width, contentHeight) => measured({ contentHeight }),
      onScroll: ({ nativeEvent }) =>
        measured({
          contentHeight: nativeEvent.contentSize.height,
          viewportHeight: nativeEvent.layoutMeasurement.height,
          offset: Math.max(0, nativeEvent.contentOffset.y),
        }),
    } satisfies ScrollViewProps;
  }, []);

  const scrollOn = useCallback((towards: ScrollHintDirection) => {
    const view: Scrollable | null = ref.current;
    if (!view) return;
    const target = scrollHintTarget(metrics.current, towards);
    if ('scrollToOffset' in view) view.scrollToOffset({ offset: target, animated: true });
    else view.scrollTo({ y: target, animated: true });
  }, []);

  const hint = direction && <ScrollHintButton direction={direction} onPress={scrollOn} />;
  return { ref, scrollProps, active: direction !== null, hint };
}

interface ScrollHintButtonProps {
  readonly direction: ScrollHintDirection;
  readonly onPress: (direction: ScrollHintDirection) => void;
}

const ScrollHintButton = memo(function ScrollHintButton({ direction, onPress }: ScrollHintButtonProps) {
  const styles = useStyles();
  const bottom = ABOVE_END + useRoomForFloatingCard();
  return (
    <Touchable
      aria-label={direction === 'down' ? 'Scroll down for more' : 'Scroll back up'}
      onPress={() => onPress(direction)}
      hitSlop={8}
      style={[styles.button, { bottom }]}
      hoverStyle={styles.hovered}
      pressStyle={styles.pressed}
    >
      <Icon name={`chevron-${direction}`} tone="primary" strokeWidth={2.2} />
    </Touchable>
  );
});

/**
 * While the button shows, a strip at the bottom stays free: it would take the taps on whatever lies under it. On a phone's
 * side, where that would cost a third of the rows, the strip is at the right.
 */
export function ScrollHintContainer({ active, children }: { readonly active: boolean; readonly children?: ReactNode }) {
  const styles = useStyles();
  const { isShort } = useLayout();
  const strip = isShort ? styles.stripBeside : styles.stripBelow;
  return <View style={[styles.container, active && strip]}>{children}</View>;
}

const useStyles = makeStyles((theme) => ({
  container: { flex: 1 },
  stripBelow: { paddingBottom: SCROLL_HINT_ROOM },
  stripBeside: { paddingRight: SCROLL_HINT_ROOM },
  button: {
    position: 'absolute',
    right: 18,
    zIndex: 1,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
    boxShadow: shadowOf(theme, 'resting'),
  },
  hovered: { borderColor: theme.brandBorderStrong },
  pressed: { opacity: 0.8, transform: [{ scale: 0.96 }] },
}));
