import { device } from '@brivel/device';
import { createContext } from 'react';

const DOUBLE_TAP_MS = 300;
/** In points, each way. */
const SAME_PLACE = 32;

/** A browser's key press comes without a native event, and one that stands for a click has no place. */
interface PressEvent {
  readonly nativeEvent?: {
    readonly pageX?: number;
    readonly pageY?: number;
    /** A touch has the one, a browser's click the other. */
    readonly timestamp?: number;
    readonly timeStamp?: number;
    /** A browser's own count: 2 for the second half of a double click. */
    readonly detail?: number;
  };
}

/** Names the page that is shown where pages change under buttons that stay in place. */
export const TappedPage = createContext('');

let last = { x: 0, y: 0, at: 0, layer: '' };

/**
 * True for the second half of a double tap whose first half opened or closed a sheet or turned a page, and for what
 * follows it as fast. It was meant for what stood there before, and would otherwise confirm a payment that nobody has
 * seen. `layer` is the overlay or the page that was tapped, if any.
 */
export function isStrayTap({ nativeEvent }: PressEvent, layer = ''): boolean {
  const { pageX: x, pageY: y, timestamp, timeStamp, detail = 2 } = nativeEvent ?? {};
  if (!x || !y) return false;
  // When it was tapped, not when it is handled: a slow device may take longer to open the sheet than a double tap takes.
  const at = timestamp ?? timeStamp ?? device.clock.monotonic();
  const isNear = Math.abs(x - last.x) < SAME_PLACE && Math.abs(y - last.y) < SAME_PLACE;
  const isSecond = detail > 1 && isNear && at - last.at < DOUBLE_TAP_MS;
  const isStray = isSecond && layer !== last.layer;
  last = { x, y, at, layer: isStray ? last.layer : layer };
  return isStray;
}
