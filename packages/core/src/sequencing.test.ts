import { expect, test } from 'vitest';
import { createExclusive, createLatest } from './sequencing';

test('a run is overtaken by a newer one and by a cancel, but not by one who follows it', () => {
  const latest = createLatest();
  const first = latest.begin();
  const second = latest.begin();
  const follower = latest.hold();
  expect([first(), second(), follower()]).toEqual([false, true, true]);
  latest.cancel();
  expect([second(), follower()]).toEqual([false, false]);
});

test("a late second release doesn't free the next taker's flag", () => {
  const busy = createExclusive();
  const release = busy.take();
  expect(busy.take()).toBeNull();
  release?.();
  expect(busy.take()).not.toBeNull();
  release?.();
  expect(busy.isTaken()).toBe(true);
});
