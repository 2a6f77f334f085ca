export type ScrollHintDirection = 'up' | 'down';

export interface ScrollMetrics {
  readonly contentHeight: number;
  readonly viewportHeight: number;
  readonly offset: number;
}

const SLACK = 8;
const STEP_OF_VIEWPORT = 0.72;

/** Down while more lies below, up once the end is in view, and null when everything fits. */
export function getScrollHintDirection(
  contentHeight: number,
  viewportHeight: number,
  offset: number,
  slack = SLACK,
): ScrollHintDirection | null {
  if (viewportHeight <= 0 || contentHeight <= viewportHeight + slack) return null;
  return offset + viewportHeight >= contentHeight - slack ? 'up' : 'down';
}

export function scrollHintTarget(
  { contentHeight, viewportHeight, offset }: ScrollMetrics,
  direction: ScrollHintDirection,
): number {
  const step = Math.max(1, viewportHeight * STEP_OF_VIEWPORT);
  return Math.max(0, direction === 'up' ? offset - step : Math.min(offset + step, contentHeight - viewportHeight));
}
