import { expect, test } from 'vitest';
import { isTokenExpired, redactTokenForLog, shouldRefreshToken } from './token-expiry';

const tokenWith = (exp: unknown) => `h.${Buffer.from(JSON.stringify({ exp })).toString('base64url')}.s`;
const inMinutes = (minutes: number) => tokenWith(Date.now() / 1000 + minutes * 60);

test.each([
  ['expiry 0', tokenWith(0), true, true],
  ['four minutes left', inMinutes(4), false, true],
  ['six minutes left', inMinutes(6), false, false],
  ['an expiry in text', tokenWith('1'), false, false],
  ['no JSON', 'h.@@.s', false, false],
  ['no token', null, false, false],
])('%s', (_, token, expired, due) => {
  expect([isTokenExpired(token), shouldRefreshToken(token)]).toEqual([expired, due]);
});

test('a log shows only the start of a long token', () => {
  expect(['', 'abcdefghijkl', 'abcdefghijklm'].map(redactTokenForLog)).toEqual([
    '[empty]',
    '[redacted-short]',
    'abcdefgh...[5 chars]',
  ]);
});
