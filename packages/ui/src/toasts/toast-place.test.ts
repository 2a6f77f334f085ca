/*
 * Checks how far a toast is lifted to clear the boxes under it.
 */
import { expect, test } from 'vitest';
import { toastLift } from './toast-place';

const resting = { x: 100, y: 700, width: 400, height: 60 };
const bar = (y: number, height: number, x = 0) => ({ x, y, width: 600, height });

// Lifts add up from the lowest bar: 740 puts the toast at 668, then 600 puts it at 528, and 700 -
// 528 = 172.
test.each([
  ['stays where nothing is under it', [bar(300, 80)], 0],
  ['stays beside a ticket’s foot', [bar(500, 300, 500)], 0],
  ['rises above a footer', [bar(720, 80)], 52],
  ['rises above a footer that stands on the tab bar', [bar(600, 140), bar(740, 60)], 172],
  ['clears only the footer of a sheet that fills the window', [bar(20, 780), bar(720, 80)], 52],
])('a toast %s', (_, boxes, lift) => expect(toastLift(resting, boxes)).toBe(lift));
