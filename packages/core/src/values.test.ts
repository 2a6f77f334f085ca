import { expect, test } from 'vitest';
import { failureMessage, parseIsoTime, SERVICE_UNREACHABLE } from './values';

test.each([
  ['2027-02-28T10:00-0700', Date.UTC(2027, 1, 28, 17)],
  ['2027-02-30T10:00Z', NaN],
  ['room 5', NaN],
])('%j as an ISO time is %d', (text, time) => expect(parseIsoTime(text)).toBe(time));

test.each([
  [new TypeError('Network request failed: connect ECONNREFUSED 10.0.0.9:443'), SERVICE_UNREACHABLE],
  [new TypeError("Cannot read properties of null (reading 'id')"), 'Not saved.'],
  [new SyntaxError('Unexpected token < in JSON'), 'Not saved.'],
  [new Error('That PIN is taken.'), 'That PIN is taken.'],
])('a person reads no script’s words (%#)', (error, said) => expect(failureMessage(error, 'Not saved.')).toBe(said));
