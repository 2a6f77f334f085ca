/*
 * Pins what is masked in diagnostic texts and payloads, and what has to come through unchanged.
 */
import { expect, test } from 'vitest';
import { redactDiagnosticPayload, redactDiagnosticText } from './redaction';

/**
 * A space encoded `times` times over: 1 gives `a%20b`, 2 gives `a%2520b`. Each pass takes off one
 * layer, and one more turn must find nothing left to decode, so 12 layers still pass and 13 don't.
 */
const encodedTimes = (times: number) => `a%${'25'.repeat(times - 1)}20b`;

test.each([
  ['sent bearer abc.d-e/f=', 'sent Bearer [REDACTED]'],
  ['Authorization: Bearer abc', 'Authorization: [REDACTED] [REDACTED]'],
  ['https://x/cb?code=1&lang=es#State=2', 'https://x/cb?code=[REDACTED]&lang=es#State=[REDACTED]'],
  [
    'exit code=1, my_token=2, my-token=3; api_key = 4',
    'exit code=1, my_token=2, my-token=[REDACTED]; api_key = [REDACTED]',
  ],
  [String.raw`{\"password\":\"p$1\",\"id\":1}`, String.raw`{\"password\":\"[REDACTED]\",\"id\":1}`],
  ['token=', 'token=[REDACTED]'],
  ['next=%2Fcb%253Faccess_token%253Dabc', 'next=/cb?access_token=[REDACTED]'],
  ['%FF%20token%3Dabc', 'ÿ token=[REDACTED]'],
  ['100% of caf%C3%A9 %4', '100% of caf%C3%A9 %4'],
  [encodedTimes(12), encodedTimes(12)],
  [encodedTimes(13), '[REDACTED ENCODED DIAGNOSTIC]'],
])('%s', (text, redacted) => expect(redactDiagnosticText(text)).toBe(redacted));

test('a record loses whole secret members at any depth, and is itself left alone', () => {
  // `API_KEY` goes with its whole object because the key is tested before its members are visited.
  // `sessionToken` stays, as a key has to match a secret word from end to end. JSON turns `NaN`
  // into null.
  const report = { API_KEY: { a: 1 }, steps: [{ 'client%5Fsecret': 5 }, 'cookie: x'], sessionToken: 'abc', took: NaN };
  const before = structuredClone(report);

  expect(redactDiagnosticPayload(report)).toEqual({
    API_KEY: '[REDACTED]',
    steps: [{ 'client%5Fsecret': '[REDACTED]' }, 'cookie: [REDACTED]'],
    sessionToken: 'abc',
    took: null,
  });
  expect(report).toEqual(before);
  expect(redactDiagnosticPayload(undefined)).toBeUndefined();
});
