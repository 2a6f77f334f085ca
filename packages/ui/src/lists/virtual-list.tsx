import { memo, useEffect, useEffectEvent, useMemo, useRef, useState, type ReactNode } from 'react';
import { ScrollView, View, type StyleProp, type ViewStyle } from 'react-native';
import { Spinner } from '../feedback/spinner';
import { FORM_SCROLLING } from '../layout/form-scrolling';
import { SCROLL_HINT_ROOM, ScrollHintContainer, useScrollDirectionHint } from '../layout/scroll-hint';
import { makeStyles } from '../look/theme';
import { sizes, space, type Space } from '../look/tokens';
import { RoomForFloatingCard } from '../toasts/room-for-floating-card';
import { PullToRefresh } from './pull-to-refresh';
import type { ItemKey } from './row-places';
import { useRowWindow } from './use-row-window';

export interface VirtualListProps<Item> {
  readonly items: readonly Item[];
  /** Unique in the list. Keep it stable. */
  readonly keyOf: (item: Item) => ItemKey;
  /** Called again only for an item that is a new object, or when this function is a new one: keep it stable. */
  readonly renderItem: (item: Item) => ReactNode;
  /** Both scroll with the rows, and show with an empty list too. */
  readonly header?: ReactNode;
  readonly footer?: ReactNode;
  /** Stands in the rows' place while there are none: what to do first, a wait, or why they couldn't be read. */
  readonly empty?: ReactNode;
  /** Between the rows: a hairline or a distance. */
  readonly separator?: 'line' | Space;
  /** Around the content, inside the scrolling. */
  readonly padding?: Space;
  /** Asks for the next page when the end comes near. Leave it out once there is no more. */
  readonly onEndReached?: () => void;
  /** Pull to refresh. */
  readonly onRefresh?: () => void;
  readonly refreshing?: boolean;
  /** When it changes the list goes back to its top: the category, the search text. */
  readonly resetKey?: ItemKey | null;
  /** When it changes, the item of this key is brought into view: the line just added. */
  readonly revealKey?: ItemKey | null;
  /**
   * The floating button in place of a scroll bar, in a strip of its own. "over" saves the strip where items are tall
   * cards: each can be tapped beside the button.
   */
  readonly scrollHint?: boolean | 'over';
  /** How many rows the first draw holds; a screenful is best. Where nothing is measured, as in a test, it is all. */
  readonly initialRows?: number;
  readonly 'aria-label'?: string;
  readonly testID?: string;
  readonly style?: StyleProp<ViewStyle>;
}

/** In heights of the list. */
const NEAR_THE_END = 0.3;

interface ItemProps<Item> {
  readonly item: Item;
  readonly render: (item: Item) => ReactNode;
}

function ItemView<Item>({ item, render }: ItemProps<Item>) {
  return render(item);
}

interface RowProps<Item> extends ItemProps<Item> {
  readonly rowKey: ItemKey;
  readonly onMeasure: (key: ItemKey, height: number) => void;
  readonly style: StyleProp<ViewStyle>;
}

function RowView<Item>({ item, render, rowKey, onMeasure, style }: RowProps<Item>) {
  return (
    <View onLayout={({ nativeEvent }) => onMeasure(rowKey, nativeEvent.layout.height)} style={style}>
      {render(item)}
    </View>
  );
}

// `memo` loses a component's type parameter.
export const DrawnItem = memo(ItemView) as typeof ItemView;
const DrawnRow = memo(RowView) as typeof RowView;

/** Asks once for each length of the list, so that a page that fails isn't asked for in a loop; leaving the end re-arms it. */
function useEndReached(isNear: boolean, length: string, ask: (() => void) | undefined): void {
  const askedAt = useRef<string | null>(null);
  const askNow = useEffectEvent(() => ask?.());
  const mayAsk = ask !== undefined;
  useEffect(() => {
    if (!isNear) askedAt.current = null;
    if (!isNear || !mayAsk || askedAt.current === length) return;
    askedAt.current = length;
    askNow();
  }, [isNear, mayAsk, length]);
}

/**
 * Draws only the rows near the window, however many there are. It takes the height that its parent leaves and scrolls
 * by itself, so it can't stand in a scroll view. Rows come and go: keep their state outside them.
 */
export function VirtualList<Item>({
  items,
  keyOf,
  renderItem,
  header,
  footer,
  empty,
  separator,
  padding,
  onEndReached,
  onRefresh,
  refreshing = false,
  resetKey,
  revealKey,
  scrollHint,
  initialRows = 16,
  style,
  ...props
}: VirtualListProps<Item>) {
  const styles = useStyles();
  const { ref, scrollProps, active, hint } = useScrollDirectionHint();
  const hintLiesOver = scrollHint === 'over';
  const hinting = scrollHint ? scrollProps : null;
  const inset = padding ? space[padding] : 0;
  const [headerHeight, setHeaderHeight] = useState(0);
  const keys = useMemo(() => items.map((item) => keyOf(item)), [items, keyOf]);
  const rows = useRowWindow({ scroller: ref, keys, lead: inset + headerHeight, initialRows, resetKey, revealKey });

  const hasRows = items.length > 0;
  const isNearEnd = hasRows && rows.windowsLeft !== null && rows.windowsLeft <= NEAR_THE_END;
  useEndReached(isNearEnd, `${items.length} ${resetKey}`, onEndReached);

  return (
    <View style={[styles.fill, style]}>
      <ScrollHintContainer active={active && !hintLiesOver}>
        <ScrollView
          {...props}
          {...FORM_SCROLLING}
          {...hinting}
          ref={ref}
          scrollEventThrottle={16}
          onScroll={(event) => {
            rows.scrolledTo(event.nativeEvent.contentOffset.y);
            hinting?.onScroll(event);
          }}
          onLayout={(event) => {
            rows.measureWindow(event.nativeEvent.layout.height);
            hinting?.onLayout(event);
          }}
          contentContainerStyle={[styles.content, { padding: inset }]}
          refreshControl={onRefresh && <PullToRefresh refreshing={refreshing} onRefresh={() => onRefresh()} />}
        >
          <View onLayout={({ nativeEvent }) => setHeaderHeight(nativeEvent.layout.height)}>{header}</View>
          {hasRows ? (
            <View>
              <View style={{ height: rows.roomAbove }} />
              {items.slice(rows.first, rows.end).map((item, drawn) => (
                <DrawnRow
                  key={keyOf(item)}
                  rowKey={keyOf(item)}
                  item={item}
                  render={renderItem}
                  onMeasure={rows.measureRow}
                  style={separator && rows.first + drawn > 0 ? styles[separator] : undefined}
                />
              ))}
              <View style={{ height: rows.roomBelow }} />
              {onEndReached && (
                <View style={styles.more}>
                  <Spinner />
                </View>
              )}
            </View>
          ) : (
            <View style={empty ? styles.content : undefined}>{empty}</View>
          )}
          {footer}
          {/* So that the last of it can be brought out from under the button. */}
          {active && hintLiesOver && <View style={{ height: SCROLL_HINT_ROOM }} />}
          <RoomForFloatingCard />
        </ScrollView>
        {hint}
      </ScrollHintContainer>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1 },
  content: { flexGrow: 1 },
  more: { height: sizes.touch, alignItems: 'center', justifyContent: 'center' },
  // The separators.
  line: { borderTopWidth: 1, borderTopColor: theme.borderLight },
  xs: { paddingTop: space.xs },
  sm: { paddingTop: space.sm },
  md: { paddingTop: space.md },
  lg: { paddingTop: space.lg },
  xl: { paddingTop: space.xl },
  xxl: { paddingTop: space.xxl },
}));
