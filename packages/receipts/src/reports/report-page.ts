/*
 * Provides the line-writing tools that both closeout forms share. A page is created once for each
 * report. It fixes the width, the time zone and the currency, and its functions close over those
 * three, so callers can pull them out and pass them around without the page. Text is compacted and
 * cut to fit before it is padded, which keeps the columns aligned.
 */
import { wallTimeIn } from '@brivel/core/rules';
import { clamp, isFiniteNumber, twoDigits } from '@brivel/core/values';
import { plainDollars } from '@brivel/sale-rules';
import { asNum } from '../order/readers';
import { hourAndMinute, isValidTime, localDateTimeText, meridiem, monthName, type PrintMoment } from '../text/dates';
import { compactText, twoColumnRow, wrapTextToWidth } from '../text/plain-text';
import type { CloseoutReport } from './closeout-report';

type Text = string | null | undefined;

/** A cut text ends in "." to show that it was cut. */
function clipTo(text: string, width: number): string {
  if (text.length <= width) return text;
  // With a width of 1 there is no room for both a letter and the dot, so the letter wins.
  return width <= 1 ? text.slice(0, width) : `${text.slice(0, width - 1)}.`;
}

/**
 * Intl throws on a malformed code such as "dollars" when the format is created. Trying it here,
 * once, settles the writer before any line is printed.
 */
function currencyWriter(currency: string): (amount: number) => string {
  try {
    const style = new Intl.NumberFormat('en-US', {
      style: 'currency',
      currency,
      minimumFractionDigits: 2,
      maximumFractionDigits: 2,
    });
    return (amount) => style.format(amount);
  } catch {
    // A mistyped currency code must not cost the shift its report.
    return plainDollars;
  }
}

/**
 * Null, missing, NaN and infinite values all become 0, so sums and rows built on this stay finite.
 */
export function amountOf(value: unknown): number {
  return isFiniteNumber(value) ? value : 0;
}

/** The ways to write a line at one report's width, in its currency and time zone. */
export function createReportPage(report: CloseoutReport, wantedWidth: number | undefined, moment: PrintMoment) {
  // Fractions are dropped first, then the width is held to its range: 24 gives 32, 56 gives 48,
  // and no width gives 42.
  const width = clamp(Math.floor(asNum(wantedWidth) ?? 42), 32, 48);
  const timeZone = report.range?.timezone || 'UTC';
  const writeCurrency = currencyWriter(report.business?.currencyCode || 'USD');

  const clip = (text: string) => clipTo(text, width);

  function money(value: unknown): string {
    const amount = amountOf(value);
    // A negated zero, or the dust of a subtraction, would print as "-$0.00".
    return writeCurrency(Math.abs(amount) < 0.005 ? 0 : amount);
  }

  function center(text: Text): string {
    // Cutting before measuring keeps the padding from going negative, which would make repeat
    // throw. An odd space falls on the right.
    const line = clip(compactText(text));
    return ' '.repeat(Math.floor((width - line.length) / 2)) + line;
  }

  /** The label gives way; the value is never cut. */
  function leftRight(label: string, value: string | number, indent = ''): string {
    // At 42 columns a value of "$1,300.00" takes 9 and one space follows the label, which leaves
    // the label 32.
    const right = compactText(value);
    return twoColumnRow(clipTo(indent + compactText(label), Math.max(1, width - right.length - 1)), right, width);
  }

  function threeColumn(name: Text, count: string | number | null | undefined, amount: string): string {
    const amountWidth = clamp(amount.length, 8, 12);
    // The 8 stands for the count's 6 columns and the two joining spaces. At 42 columns with
    // "$400.00" the parts are 26 + 1 + 6 + 1 + 8.
    const nameWidth = Math.max(8, width - amountWidth - 8);
    return [
      clipTo(compactText(name), nameWidth).padEnd(nameWidth),
      String(count ?? 0).padStart(6),
      clipTo(amount, amountWidth).padStart(amountWidth),
    ].join(' ');
  }

  function wrapped(text: Text): string[] {
    return wrapTextToWidth(compactText(text), width).split('\n').filter(Boolean).map(clip);
  }

  /** "Apr 02, 2026, 3:18 PM". A missing time prints as now. */
  function dateTime(value: unknown, zone = timeZone): string {
    const given = asNum(value);
    // A time of 0 counts as missing too.
    const time = given && isValidTime(given) ? given : moment.now;
    const wall = wallTimeIn(time, zone);
    // An unknown zone yields no wall time, and the line falls back to the moment's own way of
    // writing dates.
    if (!wall) return localDateTimeText(time, moment);
    return `${monthName(wall)} ${twoDigits(wall.day)}, ${wall.year}, ${hourAndMinute(wall)} ${meridiem(wall)}`;
  }

  // The type of this object is the ReportPage type, so a helper added here reaches the sections
  // without a second declaration.
  return {
    width,
    timeZone,
    clip,
    money,
    center,
    leftRight,
    threeColumn,
    wrapped,
    dateTime,
    amountRow: (label: string, amount: unknown) => leftRight(label, money(amount)),
    amountSubRow: (label: string, amount: unknown) => leftRight(label, money(amount), '  '),
    section: (title: string, lines: readonly string[]) => ['', center(title.toUpperCase()), '', ...lines],
  };
}

export type ReportPage = ReturnType<typeof createReportPage>;
