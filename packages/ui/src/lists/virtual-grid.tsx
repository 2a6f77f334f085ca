import { useCallback, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { space, type Space } from '../look/tokens';
import { gridRows, type GridRow } from './grid-rows';
import { DrawnItem, VirtualList, type VirtualListProps } from './virtual-list';

export interface VirtualGridProps<Item> extends Omit<VirtualListProps<Item>, 'separator' | 'revealKey'> {
  /** As many columns stand side by side as the grid's own width allows. */
  readonly minTileWidth?: number;
  /** A fixed number in place of that; 1 makes a list. */
  readonly columns?: number;
  readonly gap?: Space;
  /** True for an item that takes a row of its own, as the heading of a group does. Keep it stable. */
  readonly spansRow?: (item: Item) => boolean;
  /** A tile stays in its place and shows the next item, which is far cheaper. Only for tiles that hold no state. */
  readonly reusesTiles?: boolean;
}

const COLUMNS_UNTIL_MEASURED = 3;

const placeOf = (row: GridRow<unknown>) => row.index;

/** A `VirtualList` of tiles. The tiles of one row are equally tall if each has `flexGrow`. */
export function VirtualGrid<Item>({
  items,
  keyOf,
  renderItem,
  minTileWidth = 160,
  columns: fixedColumns,
  gap = 'md',
  spansRow,
  reusesTiles,
  initialRows = 6,
  style,
  ...list
}: VirtualGridProps<Item>) {
  const [width, setWidth] = useState<number | null>(null);
  const between = space[gap];
  const room = width === null ? null : width - 2 * (list.padding ? space[list.padding] : 0);
  const fitting = room === null ? null : Math.max(1, Math.floor((room + between) / (minTileWidth + between)));
  const known = fixedColumns ?? fitting;
  const columns = known ?? COLUMNS_UNTIL_MEASURED;
  const rows = useMemo(() => gridRows(items, columns, spansRow), [items, columns, spansRow]);

  const renderRow = useCallback(
    (row: GridRow<Item>) => (
      <View style={[styles.row, { gap: between }]}>
        {row.items.map((item, column) => (
          <View key={reusesTiles ? column : keyOf(item)} style={styles.cell}>
            <DrawnItem item={item} render={renderItem} />
          </View>
        ))}
        {!row.spans &&
          Array.from({ length: columns - row.items.length }, (_, free) => (
            <View key={`free-${free}`} style={styles.cell} />
          ))}
      </View>
    ),
    [between, columns, keyOf, renderItem, reusesTiles],
  );

  return (
    <View
      // A screen behind another measures 0; the columns stay as they were.
      onLayout={({ nativeEvent: { layout } }) => layout.width > 0 && setWidth(layout.width)}
      // Unseen for the one frame before it is measured, so that the tiles don't jump.
      style={[styles.fill, known === null && styles.unseen, style]}
    >
      <VirtualList
        {...list}
        items={rows}
        keyOf={placeOf}
        renderItem={renderRow}
        separator={gap}
        initialRows={initialRows}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  unseen: { opacity: 0 },
  row: { flexDirection: 'row' },
  cell: { flex: 1, minWidth: 0 },
});
