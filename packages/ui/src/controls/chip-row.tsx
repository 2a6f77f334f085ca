import { createContext, useCallback, useContext, useEffect, useRef, useState, type ReactNode } from 'react';
import {
  ScrollView,
  StyleSheet,
  View,
  type LayoutChangeEvent,
  type LayoutRectangle,
  type StyleProp,
  type ViewStyle,
} from 'react-native';
import { useLayout } from '../layout/use-layout';
import { space, type Space } from '../look/tokens';
import { IconButton } from './icon-button';

export interface ChipRowProps {
  readonly 'aria-label': string;
  readonly role?: 'group' | 'radiogroup' | 'tablist';
  /** Before the first chip and after the last, so that the others scroll out to the very edge. */
  readonly inset?: Space;
  readonly style?: StyleProp<ViewStyle>;
  readonly children?: ReactNode;
}

/** Room for the focus ring, which the scrolling would cut off. */
const RING = space.xs;

const BringIntoSight = createContext<((chip: LayoutRectangle) => void) | null>(null);

/** The chosen chip of a row must not stand half beyond its edge. Gives the chip's `onLayout`. */
export function useSightInRow(chosen: boolean) {
  const bringIntoSight = useContext(BringIntoSight);
  const place = useRef<LayoutRectangle | null>(null);
  useEffect(() => {
    if (chosen && place.current) bringIntoSight?.(place.current);
  }, [chosen, bringIntoSight]);
  if (!bringIntoSight) return undefined;
  return ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    place.current = layout;
    if (chosen) bringIntoSight(layout);
  };
}

/** Chips on one line that scrolls sideways. A tablet, which may have a mouse and no finger, gets arrows for it. */
export function ChipRow({ role = 'group', inset, style, children, ...props }: ChipRowProps) {
  const { isTablet } = useLayout();
  const scroller = useRef<ScrollView>(null);
  const offset = useRef(0);
  const [width, setWidth] = useState(0);
  const visibleWidth = useRef(0);
  const chosen = useRef<LayoutRectangle | null>(null);
  const [contentWidth, setContentWidth] = useState(0);
  const edge = inset ? space[inset] : 0;
  const hasArrows = isTablet && width > 0 && contentWidth > width + 2 * RING + 1;
  const page = (direction: number) =>
    scroller.current?.scrollTo({ x: Math.max(0, offset.current + direction * visibleWidth.current * 0.7) });

  const bringIntoSight = useCallback(
    (chip: LayoutRectangle | null) => {
      chosen.current = chip;
      if (!chip || visibleWidth.current === 0) return;
      const least = chip.x + chip.width + edge - visibleWidth.current;
      const most = chip.x - edge;
      const x = Math.max(0, Math.min(Math.max(offset.current, least), most));
      // Also if it should stand there already: the noted offset comes late when the row's chips are exchanged.
      scroller.current?.scrollTo({ x, animated: false });
    },
    [edge],
  );

  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={[styles.row, style]}>
      <ScrollView
        ref={scroller}
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        scrollEventThrottle={50}
        onScroll={({ nativeEvent }) => (offset.current = nativeEvent.contentOffset.x)}
        onLayout={({ nativeEvent }) => {
          visibleWidth.current = nativeEvent.layout.width;
          bringIntoSight(chosen.current);
        }}
        onContentSizeChange={setContentWidth}
        style={[styles.scroller, !inset && styles.inLine]}
      >
        <View {...props} role={role} style={[styles.chips, { paddingHorizontal: edge || RING }]}>
          <BringIntoSight value={bringIntoSight}>{children}</BringIntoSight>
        </View>
      </ScrollView>
      {hasArrows && (
        <View style={[styles.row, { marginLeft: space.sm, marginRight: edge / 2 }]}>
          <IconButton icon="chevron-left" label="Scroll left" tone="muted" onPress={() => page(-1)} />
          <IconButton icon="chevron-right" label="Scroll right" tone="muted" onPress={() => page(1)} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  scroller: { marginVertical: -RING },
  inLine: { marginHorizontal: -RING },
  chips: { flexDirection: 'row', alignItems: 'center', gap: space.sm, paddingVertical: RING },
});
