import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { Text, VirtualGrid, VirtualList } from '../index';
import { gridRows } from './grid-rows';

interface Line {
  readonly id: number;
  readonly name: string;
}

const linesOf = (count: number): Line[] => Array.from({ length: count }, (_, id) => ({ id, name: `Line ${id}` }));
const idOf = (line: Line) => line.id;
const draw = (line: Line) => <Text>{line.name}</Text>;

test.each([
  ['list', VirtualList<Line>],
  ['grid', VirtualGrid<Line>],
])('a %s of 10,000 draws a screenful, and after a change only the item that changed', (_, List) => {
  const renderItem = vi.fn(draw);
  const lines = linesOf(10_000);
  const { rerender } = render(<List items={lines} keyOf={idOf} renderItem={renderItem} />);
  expect(screen.getAllByText(/^Line/).length).toBeLessThan(30);

  renderItem.mockClear();
  const changed = { id: 4, name: 'Changed' };
  rerender(<List items={lines.map((line) => (line.id === 4 ? changed : line))} keyOf={idOf} renderItem={renderItem} />);
  expect(renderItem.mock.calls).toEqual([[changed]]);
  expect(screen.queryByText('Changed')).not.toBeNull();
});

test('a heading ends the row before it and takes one of its own', () => {
  const rows = gridRows(['A', 1, 2, 3, 'B', 4], 2, (item) => typeof item === 'string');
  expect(rows.map((row) => row.items)).toEqual([['A'], [1, 2], [3], ['B'], [4]]);
});

test.each([
  ['a long pull at the top refreshes', 0, 150, 1],
  ['a short pull does not', 0, 40, 0],
  ['scrolling back up does not', 300, 150, 0],
])('%s', (_, scrollTop, distance, calls) => {
  const onRefresh = vi.fn();
  render(<VirtualList testID="list" items={linesOf(3)} keyOf={idOf} renderItem={draw} onRefresh={onRefresh} />);
  screen.getByTestId('list').scrollTop = scrollTop;
  const row = screen.getByText('Line 0');
  const finger = (pageY: number) => ({
    touches: [{ identifier: 0, pageY }],
    changedTouches: [{ identifier: 0, pageY }],
  });
  fireEvent.touchStart(row, finger(10));
  fireEvent.touchMove(row, finger(10 + distance));
  fireEvent.touchEnd(row, { ...finger(10 + distance), touches: [] });
  expect(onRefresh).toHaveBeenCalledTimes(calls);
});
