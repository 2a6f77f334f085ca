/*
 * Checks the clock that learns the service's time from the `Date` header of its answers. Random
 * journeys, with a device clock that is right, wrong or changed midway, bound how far it may
 * stray. Two fixed cases cover a clock set during a request and an answer without a date.
 */
import fc from 'fast-check';
import { afterEach, expect, test, vi } from 'vitest';
import { createServiceClock } from './service-clock';

/**
 * The header carries whole seconds, so an answer dated at this time loses 400 ms.
 */
const START = Date.parse('2026-05-09T18:00:00.400Z');
const HOUR = 3_600_000;

afterEach(() => void vi.useRealTimers());

const answerDated = (time: number) => new Response(null, { headers: { Date: new Date(time).toUTCString() } });

test('a device whose clock is right keeps its own time, and a wrong one is off by a slow answer at most', () => {
  vi.useFakeTimers();
  const travel = fc.record({ up: fc.nat(4000), down: fc.nat(4000), pause: fc.nat(60_000) });
  // 300 ms is finer than the header can show, and 8000 ms equals the longest round trip drawn
  // below.
  const wrongBy = fc.constantFrom(0, HOUR, -HOUR, 8000, -8000, 300);
  fc.assert(
    fc.property(wrongBy, wrongBy, fc.array(travel, { minLength: 1, maxLength: 8 }), (first, later, travels) => {
      const clock = createServiceClock();
      let serviceTime = START;
      for (const [index, { up, down, pause }] of travels.entries()) {
        // Somebody sets the device's clock after a few answers.
        const deviceAhead = index < 4 ? first : later;
        const setTo = (time: number) => vi.setSystemTime((serviceTime = time) + deviceAhead);
        setTo(serviceTime + pause);
        const sentAt = Date.now();
        setTo(serviceTime + up);
        const answer = answerDated(serviceTime);
        setTo(serviceTime + down);
        clock.hear(answer, sentAt);

        const early = clock.now() - serviceTime;
        // The answer is dated between the two legs, so an error may come from either leg plus the
        // fraction of a second that the header drops. A device that was right throughout must not
        // be shifted at all.
        expect(early).toBeGreaterThanOrEqual(first === 0 && later === 0 ? 0 : -down - 999);
        expect(early).toBeLessThanOrEqual(first === 0 && later === 0 ? 0 : up + 999);
      }
    }),
  );
});

test('a device whose clock is set right while it waits for an answer keeps nothing longer than the service meant', () => {
  vi.useFakeTimers({ now: START + HOUR });
  const clock = createServiceClock();
  const sentAt = Date.now();
  // Set back by an hour, the device sees the answer arrive before it was asked for.
  vi.setSystemTime(START);
  clock.hear(answerDated(START), sentAt);
  expect(Math.abs(clock.now() - START)).toBeLessThan(1000);
});

test('an answer that names no time, as a demo’s, leaves the device its own', () => {
  const clock = createServiceClock();
  clock.hear(answerDated(Date.now() + HOUR), Date.now());
  expect(clock.now() - Date.now()).toBeGreaterThan(HOUR / 2);
  clock.hear(new Response(), Date.now());
  expect(clock.now() - Date.now()).toBeLessThan(1000);
});
