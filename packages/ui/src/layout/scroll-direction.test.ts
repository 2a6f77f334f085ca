import { expect, test } from 'vitest';
import { getScrollHintDirection, scrollHintTarget } from './scroll-direction';

test.each([
  ['before the first layout', 2000, 0, 0, null],
  ['content within the slack', 508, 500, 0, null],
  ['at the top of a long page', 2000, 500, 0, 'down'],
  ['just short of the end', 2000, 500, 1491, 'down'],
  ['within the slack of the end', 2000, 500, 1492, 'up'],
])('the hint %s', (_, content, viewport, offset, direction) => {
  expect(getScrollHintDirection(content, viewport, offset)).toBe(direction);
});

test.each([
  ['down', 0, 360],
  ['down', 1400, 1500],
  ['up', 1500, 1140],
  ['up', 100, 0],
] as const)('%s from %d leads to %d', (direction, offset, target) => {
  expect(scrollHintTarget({ contentHeight: 2000, viewportHeight: 500, offset }, direction)).toBe(target);
});
