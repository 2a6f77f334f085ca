/*
 * Drives a reactor over a small two-number store to check when reactions run, when listeners hear
 * of the settled state, and when a run's timers end.
 */
import { createStore } from '@brivel/core';
import { expect, test, vi } from 'vitest';
import { createReactor } from './reactor';

function setUp() {
  const store = createStore({ one: 0, other: 0 });
  const reactor = createReactor();
  reactor.follow(store.subscribe);
  return { ...store, reactor };
}

test('a reaction never sees half a change, and the screen hears of it once, after what followed', async () => {
  const { reactor, getState, setState } = setUp();
  const seen: unknown[] = [];
  reactor.react(
    () => [getState().one],
    (_, [one]) => setState({ other: one * 10 }),
  );
  reactor.start();
  reactor.onRest(() => seen.push(getState()));
  // Both writes land before the reaction runs, so it sees 2 and not 1, and its own write of 20
  // settles before the listener is called.
  reactor.batch(() => [setState({ one: 1 }), setState({ one: 2 })]);
  expect(seen).toEqual([{ one: 2, other: 20 }]);

  setState({ one: 3 });
  setState({ one: 4 });
  // Outside a batch the reactions run in a microtask, already queued ahead of this await.
  await Promise.resolve();
  expect(seen.slice(1)).toEqual([{ one: 4, other: 40 }]);
});

test('a run takes its timers with it', () => {
  vi.useFakeTimers();
  const { reactor, getState, setState } = setUp();
  const fired: number[] = [];
  reactor.react(
    () => [getState().one],
    (run, [one]) => run.every(100, () => fired.push(one)),
  );
  const stop = reactor.start();
  // Ends the run that began with 0, so its interval is cleared before it fires.
  reactor.batch(() => setState({ one: 1 }));
  vi.advanceTimersByTime(100);
  stop();
  vi.advanceTimersByTime(100);
  expect(fired).toEqual([1]);
});

test('a reaction that feeds itself fails instead of freezing the register', () => {
  const { reactor, getState, setState } = setUp();
  reactor.react(
    () => [getState().one],
    (_, [one]) => setState({ one: one + 1 }),
  );
  expect(reactor.start).toThrow('The register keeps changing by itself.');
});
