import { device } from '@brivel/device';

const DOUBLE_TAP_MS = 300;
/** In points, each way. */
const SAME_PLACE = 32;

/** A browser's key press comes without a native event, and one that stands for a click has no place. */
interface PressEvent {
  readonly nativeEvent?: { readonly pageX?: number; readonly pageY?: number };
}

let last = { x: 0, y: 0, at: 0, layer: '' };

/**
 * True for the second half of a double tap whose first half opened or closed a sheet. It was meant for what stood there
 * before, and would otherwise confirm a payment that nobody has seen. `layer` is the overlay that was tapped, if any.
 */
export function isStrayTap({ nativeEvent }: PressEvent, layer = ''): boolean {
  const { pageX: x, pageY: y } = nativeEvent ?? {};
  if (!x || !y) return false;
  const at = device.clock.monotonic();
  const isSecond =
    at - last.at < DOUBLE_TAP_MS && Math.abs(x - last.x) < SAME_PLACE && Math.abs(y - last.y) < SAME_PLACE;
  if (isSecond && layer !== last.layer) return true;
  last = { x, y, at, layer };
  return false;
}
