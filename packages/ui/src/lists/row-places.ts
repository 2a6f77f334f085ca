export type ItemKey = string | number;

/** Where each row begins, and after them where the last one ends. A row never measured counts as `estimate`. */
export function rowTops(keys: readonly ItemKey[], heights: ReadonlyMap<ItemKey, number>, estimate: number): number[] {
  let top = 0;
  return [0, ...keys.map((key) => (top += heights.get(key) ?? estimate))];
}

/** The row at this distance from the first one's top; the first or the last for a distance beyond them. */
export function rowAt(tops: readonly number[], distance: number): number {
  let [low, high] = [0, tops.length - 2];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if ((tops[middle] ?? 0) <= distance) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** The nearest scroll position that shows a row whole or, of one taller than the window, its beginning. */
export function offsetShowing(top: number, bottom: number, offset: number, windowHeight: number): number {
  return Math.min(top, Math.max(offset, bottom - windowHeight));
}
