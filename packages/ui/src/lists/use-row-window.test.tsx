import { act, renderHook } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { useRowWindow } from './use-row-window';

const ids = (count: number, from = 0) => Array.from({ length: count }, (_, index) => from + index);

interface Input {
  readonly keys: number[];
  readonly resetKey?: string;
  readonly revealKey?: number;
}

/** A window 500 high. `draw` plays the platform, which measures the rows that are drawn. */
function openList(first: Input, heightOf: (key: number) => number = () => 100) {
  let input = first;
  const scroller = { current: null };
  const { result, rerender } = renderHook(() =>
    useRowWindow({ scroller, lead: 0, initialRows: 4, resetKey: null, revealKey: null, ...input }),
  );
  const drawn = () => input.keys.slice(result.current.first, result.current.end);
  function draw() {
    for (const key of drawn()) result.current.measureRow(key, heightOf(key));
    act(() => void vi.advanceTimersByTime(500));
  }
  act(() => result.current.measureWindow(500));
  draw();
  draw();
  return {
    result,
    drawn,
    draw,
    change(next: Partial<Input>) {
      input = { ...input, ...next };
      rerender();
    },
  };
}

beforeEach(() => void vi.useFakeTimers());

test('far down a long list only the rows around the window are drawn, in their right place', () => {
  const { result, drawn } = openList({ keys: ids(10_000) });
  act(() => result.current.scrolledTo(480_000));
  expect(drawn()).toEqual(ids(16, 4795));
  expect([result.current.roomAbove, result.current.roomBelow]).toEqual([479_500, 518_900]);
});

test('a new search draws its first screenful at once, however far down the last one was', () => {
  const { result, drawn, change } = openList({ keys: ids(10_000), resetKey: '' });
  act(() => result.current.scrolledTo(480_000));
  change({ keys: ids(900, 20), resetKey: 'taco' });
  expect(drawn()).toEqual(ids(6, 20));
});

test('a list that shrinks under the window shows its end, not a blank', () => {
  const { result, drawn, change } = openList({ keys: ids(200) });
  act(() => result.current.scrolledTo(19_500));
  change({ keys: ids(8) });
  expect(drawn()).toEqual(ids(8));
});

test('the line just added comes into view, also when it is taller than was guessed, and then lets go', () => {
  const { result, drawn, draw, change } = openList({ keys: ids(200) }, (key) => (key === 200 ? 400 : 100));
  change({ keys: ids(201), revealKey: 200 });
  draw();
  expect(drawn().at(-1)).toBe(200);
  expect(result.current.windowsLeft).toBeLessThanOrEqual(0);

  act(() => result.current.scrolledTo(5000));
  draw();
  expect(drawn()).toContain(50);
});
