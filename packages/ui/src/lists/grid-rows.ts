export interface GridRow<Item> {
  readonly index: number;
  readonly items: readonly Item[];
  /** Its one item takes the whole width. */
  readonly spans: boolean;
}

export function gridRows<Item>(
  items: readonly Item[],
  columns: number,
  spansRow?: (item: Item) => boolean,
): GridRow<Item>[] {
  const rows: GridRow<Item>[] = [];
  let open: Item[] | null = null;
  for (const item of items) {
    if (spansRow?.(item)) {
      rows.push({ index: rows.length, items: [item], spans: true });
      open = null;
    } else if (open && open.length < columns) {
      open.push(item);
    } else {
      open = [item];
      rows.push({ index: rows.length, items: open, spans: false });
    }
  }
  return rows;
}
