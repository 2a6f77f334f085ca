/*
 * Pins down how label dates are read and which Star label documents are refused. The date tests
 * run the same function under ordinary conditions, in a time zone behind UTC, and on a Date that
 * cannot parse text. The last table feeds in one faulty document per row and expects its specific
 * error.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { formatLabelDate, validateStarLabelDocument } from '.';

// 30 February would roll over into March, so it no longer matches its own text and comes back
// empty.
test.each([
  [' 2026-03-01 ', '03/01/2026'],
  ['2026-02-30', ''],
  [new Date(2026, 11, 5, 23, 59).getTime(), '12/05/2026'],
  ['soon', ''],
  [null, ''],
])('the label date of %j is %j', (value, text) => expect(formatLabelDate(value)).toBe(text));

// Exact midnight in UTC stands for that calendar day, although it is still the evening before in
// Denver. At 03:00 UTC it is a real moment, 21:00 on the 14th there.
test.each([
  [Date.UTC(2026, 4, 15), '05/15/2026'],
  ['2026-05-15T00:00:00Z', '05/15/2026'],
  ['2026-05-15T00:00:00.000+00:00', '05/15/2026'],
  ['2026-05-15T18:00:00', '05/15/2026'],
  ['2026-05-15T03:00:00Z', '05/14/2026'],
])('in New Mexico, the label date of %j is %j', (value, text) => {
  vi.stubEnv('TZ', 'America/Denver');
  expect(formatLabelDate(value)).toBe(text);
});

test.each([
  ['12/27/2026', '12/27/2026'],
  ['1/2/2026 12:00:00 AM', '01/02/2026'],
  ['12-27-2026', '12/27/2026'],
  ['2026/12/27', '12/27/2026'],
  ['02/30/2026', ''],
])('the label date of %j is %j on an engine that reads no such text', (value, text) => {
  // Only construction from a text fails; dates built from numbers still work, as the formatter
  // needs for its own check of the day.
  const readNoText = (real: DateConstructor, parts: unknown[]) =>
    typeof parts[0] === 'string' ? new real(Number.NaN) : Reflect.construct(real, parts);
  vi.stubGlobal('Date', new Proxy(Date, { construct: readNoText }));
  // Registered before the assertion, so the real Date returns even when that fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(formatLabelDate(value)).toBe(text);
});

// The row of 17 texts reaches 1,114,112 characters in total and is refused as a document, not for
// a single text.
test.each([
  [[], 'Invalid Star label document'],
  [Array.from({ length: 501 }, () => ({ type: 'cut' })), 'Invalid Star label document'],
  [Array.from({ length: 17 }, () => ({ type: 'text', value: 'x'.repeat(65_536) })), 'Invalid Star label document'],
  [
    [
      { type: 'text', value: 'a\tb\n' },
      { type: 'text', value: '\u001b\u0007' },
    ],
    'Invalid Star label text',
  ],
  [[{ type: 'align', value: 'middle' }], 'Invalid alignment'],
  [[{ type: 'bold', value: 1 }], 'Invalid bold'],
  [[{ type: 'size', width: '2', height: 1 }], 'Invalid font size'],
  [[{ type: 'feed', lines: 2.5 }], 'Invalid feed'],
  [[{ type: 'barcode', value: 'A\n', height: 12, dots: 2 }], 'Invalid barcode'],
  [[{ type: 'qr', value: 'A', cellSize: 17 }], 'Invalid QR'],
  [[{ type: 'cut' }, null], 'Unsupported Star label operation'],
])('faulty Star label %# is refused', (operations, message) => {
  // An Error object makes the whole message count, where a plain string would accept any message
  // containing it.
  expect(() => validateStarLabelDocument({ operations })).toThrow(new Error(message));
});
