import { expect, test } from 'vitest';
import { parseIsoTime } from './values';

test.each([
  ['2027-02-28T10:00-0700', Date.UTC(2027, 1, 28, 17)],
  ['2027-02-30T10:00Z', NaN],
  ['room 5', NaN],
])('%j as an ISO time is %d', (text, time) => expect(parseIsoTime(text)).toBe(time));
