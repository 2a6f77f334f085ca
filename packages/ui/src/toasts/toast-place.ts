export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

const GAP = 12;
/** Below the status bar. */
const HIGHEST = 40;

/**
 * How far a toast must rise from where it would rest to cover none of the boxes.
 * A box with no room above it is covered after all: that is better than going unread.
 */
export function toastLift(resting: Box, boxes: readonly Box[]): number {
  let top = resting.y;
  const lowestFirst = [...boxes].sort((a, b) => b.y + b.height - (a.y + a.height));
  for (const box of lowestFirst) {
    const beside = box.x >= resting.x + resting.width || box.x + box.width <= resting.x;
    const apart = box.y >= top + resting.height || box.y + box.height <= top;
    const above = box.y - GAP - resting.height;
    if (box.height > 0 && !beside && !apart && above >= HIGHEST) top = above;
  }
  return resting.y - top;
}
