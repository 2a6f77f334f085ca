/*
 * Fixes the sentences, money texts, readable codes, typed amounts and tips by example, with most
 * of the cases at the edges: absent, empty, negative or malformed input.
 */
import { expect, test } from 'vitest';
import { customerDisplayStatus, isCustomerDisplayFinal } from './customer-display/payment-status';
import { calculateTipAmount } from './customer-display/tip-amount';
import { centsFromMoneyInput, formatMoney, formatMoneyFromCents } from './money-texts';
import { readableStatus } from './readable-status';

// The empty status in the third row hides the session's APPROVED, whereas an undefined one lets
// the session speak.
test.each([
  [undefined, undefined, 'Review your order', false],
  ['approved', 'DECLINED', 'Thank you', true],
  ['', 'APPROVED', 'Review your order', false],
  [undefined, 'DECLINED', 'Payment declined', false],
])('snapshot %j with session %j says %j', (paymentStatus, session, sentence, final) => {
  expect(customerDisplayStatus({ paymentStatus }, session)).toBe(sentence);
  expect(isCustomerDisplayFinal({ paymentStatus }, session)).toBe(final);
});

test('amounts and codes as text', () => {
  // The malformed currency code XYZ1 yields a plain dollar text without the thousands separator.
  const texts = [formatMoney(1234.5), formatMoney(null), formatMoney(1234.5, 'XYZ1'), formatMoneyFromCents(-500)];
  expect(texts).toEqual(['$1,234.50', '$0.00', '$1234.50', '$-5.00']);
  expect(['READY_FOR_PAYMENT', '__a--b__', ' '].map(readableStatus)).toEqual(['Ready For Payment', ' A B ', 'Unknown']);
});

test('typed amounts in cents', () => {
  // 1.005 gives 100 cents, not 101, and the last five inputs all give 0.
  const typed = ['$2,048.75', ' 12.5 ', '0.29', '1.005', '', '-5', 'abc', '0x10', '1e999'];
  expect(typed.map(centsFromMoneyInput)).toEqual([204875, 1250, 29, 100, 0, 0, 0, 0, 0]);
});

// 18 percent of 40 is 7.2, and a negative custom tip is raised to 0.
test.each([
  ['percent', 18, 7.2],
  ['custom', 3, 3],
  ['custom', -3, 0],
  ['custom', 'abc', 0],
  ['none', 18, 0],
])('a %s tip of %s on 40.00 is %d', (mode, value, tip) => {
  expect(calculateTipAmount({ totals: { subtotal: 40 } }, mode, value)).toBe(tip);
});
