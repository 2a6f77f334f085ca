/*
 * Checks the printed closeout, the Z-out, the HTML form and the two cash-wording helpers from the
 * outside, through the package's index. Most cases start from the shared sample report and replace
 * just the part under test, then look for wording or amounts in the output.
 */
import { expect, test } from 'vitest';
import {
  cashOnlyPaymentMethods,
  formatCloseoutReportHtml,
  formatCloseoutReportPlainText,
  isNonCashReportingText,
  type CloseoutOptions,
  type CloseoutReport,
} from '../index';
import { atTheRegister, closeout } from '../testing/sales';

/**
 * Options given by a test override the shared clock and zone.
 */
const print = (report: CloseoutReport, options: Partial<CloseoutOptions> = {}) =>
  formatCloseoutReportPlainText(report, { ...atTheRegister, ...options });

test("a cannabis store's report says nothing of cards", () => {
  const salesSummary = { exciseTax: 12, exciseTaxRate: 0.07 };
  const text = print({ ...closeout, salesSummary }, { businessType: ' Cannabis ', employeeName: 'Ana' });
  // The sample carries card totals, a Stripe block, a batch and a note on card tips, so their
  // absence shows the filtering at work.
  expect(text).not.toMatch(/card|visa|stripe|batch|employee|non-cash/i);
  expect(text).toMatch(
    /Staff member: Ana[^]*Excise Tax \(7%\) +\$12\.00[^]*Debit Reader[^]*SALES BY STAFF[^]*Cash drawer variance/,
  );
});

test.each([
  [24, 32],
  [56, 48],
])('a wanted width of %i gives %i columns, however long the texts', (width, columns) => {
  // Eighty letters without a space, so wrapping at words alone could not make them fit.
  const long = 'Supercalifragilistic'.repeat(4);
  const report = {
    ...closeout,
    business: { name: long },
    tenderTotals: [{ type: long, count: 1, total: 99_999 }],
    dataNotes: [long],
  };
  expect(
    Math.max(
      ...print(report, { width })
        .split('\n')
        .map((line) => line.length),
    ),
  ).toBe(columns);
});

test('an unknown currency or zone does not cost the report', () => {
  // The time 04:30 UTC on April 23 is 10:30 PM on April 22 at the register. The closeout prints
  // that local time, while the Z-out falls back to the UTC day.
  const report = {
    business: { currencyCode: 'dollars' },
    range: { to: closeout.range.to, timezone: 'Mars/Base' },
    salesSummary: { grossSales: 1300 },
  };
  // The missing thousands comma shows that the plain dollar writer took over.
  expect(print(report)).toMatch(/4\/22\/2026, 10:30:00 PM[^]*Gross Sales +\$1300\.00/);
  expect(print({ ...report, employeeReceipt: { style: 'Z_OUT' } })).toContain('Z-Out for Thursday 2026-04-23');
});

test('a Z-out needs its date, and shows no difference for a drawer without an opening', () => {
  const employeeReceipt = { style: 'Z_OUT', cashCountRecorded: true };
  // With no range at all there is no end time to date the Z-out by.
  expect(() => print({ employeeReceipt })).toThrow('cannot be dated');
  expect(print({ ...closeout, employeeReceipt })).toMatch(/Cash Counted +\|\$380\.10[^]*Difference +\|Not recorded/);
});

test('the HTML form escapes the text', () => {
  expect(formatCloseoutReportHtml({ business: { name: 'A&B <i>' } }, atTheRegister)).toContain('A&amp;B &lt;i&gt;');
});

// "coach" contains the letters "ach" and must not count as a bank transfer, and "credit" in a
// sentence isn't enough by itself.
test.each([
  ['Cash / Card + debit-reader', 'Cash, debit-reader', true],
  ['cash_payments', 'cash_payments', false],
  ['debit reader', 'debit reader', false],
  ['Debit', '', true],
  ['CREDIT_CARD', '', true],
  ['ACH transfers pending', '', true],
  ['Store credit for the coach', '', false],
])('%s: the cash in it is %j', (text, cash, isNonCash) => {
  expect([cashOnlyPaymentMethods(text), isNonCashReportingText(text)]).toEqual([cash, isNonCash]);
});
