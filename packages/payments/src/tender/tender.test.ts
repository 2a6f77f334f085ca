import { expect, test } from 'vitest';
import { canConfirmTender, cashTenderMode, estimatePaymentOption, startingCents, withDigit } from '.';
import { paymentCapability } from '../testing';

test.each([
  [12.34, false, 1234, true],
  [12.34, true, 1500, true],
  [15, true, 1500, true],
  [0, false, 0, true],
  [0, true, 0, false],
  [-1, false, -100, false],
  [NaN, false, 0, false],
])('a total of %s (debit reader: %s) starts at %s cents', (total, debitReader, cents, canConfirm) => {
  const mode = cashTenderMode(total, debitReader);
  expect([startingCents(total, mode), canConfirmTender(cents, total, mode)]).toEqual([cents, canConfirm]);
});

test('a digit that would pass 999,999.99 is ignored', () => {
  expect([withDigit(9_999_999, 9), withDigit(10_000_000, 0)]).toEqual([99_999_999, 10_000_000]);
});

test('a tax of 1 % is estimated as 1 %', () => {
  const option = paymentCapability(2, 'Card Reader', { supportsCash: true, supportsCardPresent: true });
  const fees = { enabled: true, useConnectedAccounts: true, taxRatePercent: 1 };
  const ticket = { subtotal: 100, tip: 0, total: 101 };
  expect(estimatePaymentOption(option, ticket, fees)).toEqual({ total: 105.19, fee: 4.19, isCashOnly: false });
  expect(estimatePaymentOption(option, ticket, { ...fees, enabled: false })).toMatchObject({ total: 101, fee: 0 });
});
