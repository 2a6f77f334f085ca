/*
 * Pins down where the three cent roundings part ways, which typed texts count as a number, and how
 * a tiny negative remainder is displayed.
 */
import { expect, test } from 'vitest';
import { formatCurrency, roundLineCurrency, roundNudgedCurrency, roundPlainCurrency, typedNumber } from './money';

// At 10.075 the nudge is too small to change the number, so only the line rounding goes up.
test.each([
  [1.005, 1.01, 1, 1.01],
  [0.285, 0.29, 0.28, 0.29],
  [10.075, 10.08, 10.07, 10.07],
])('the three roundings of %d', (amount, line, plain, nudged) => {
  expect([roundLineCurrency, roundPlainCurrency, roundNudgedCurrency].map((round) => round(amount))).toEqual([
    line,
    plain,
    nudged,
  ]);
});

test.each([
  ['3.5g', 3.5],
  [' -2', -2],
  ['3,5', null],
  ['1,250.00', null],
  ['1 250', null],
  ['1 .50', null],
  ['1/8', null],
  ['g', null],
  ['', null],
])('"%s" is typed for %s', (text, number) => expect(typedNumber(text)).toBe(number));

test('a hair below zero is not shown as a negative amount', () => {
  expect(formatCurrency(roundLineCurrency(0.3 - 0.1 - 0.2))).toBe('$0.00');
});
