import { expect, test } from 'vitest';
import { createStore } from './store';

test('a listener sees the change at once, with the state before it, until it stops', () => {
  const store = createStore({ count: 0, name: 'till' });
  const seen: number[][] = [];
  const stop = store.subscribe((state, previous) => seen.push([previous.count, state.count]));
  store.setState({ count: 1 });
  stop();
  store.setState({ count: 2 });
  expect(seen).toEqual([[0, 1]]);
  expect(store.getState()).toEqual({ count: 2, name: 'till' });
});
