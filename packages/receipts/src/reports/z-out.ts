/*
 * Prints one employee's shift as a table of two columns in a box. The report is first turned into
 * a flat list of rows, built group by group: sales and tax, tenders, cash movements and the
 * drawer. Amounts stay plain numbers in those rows until the table is drawn, where each becomes
 * money and long cells break over several lines. Dating comes early, so a report without a valid
 * end time fails before any row is built.
 */
import { wallTimeIn, weekdayName } from '@brivel/core/rules';
import { numberOr, textOf, trimmedText, twoDigits } from '@brivel/core/values';
import { sum } from '../money/cents';
import { isValidTime, type PrintMoment } from '../text/dates';
import { breakTextToWidth } from '../text/plain-text';
import type { CloseoutReport, CloseoutTender } from './closeout-report';
import { amountOf, createReportPage } from './report-page';

/** A row of the table: its left cell, and in its right cell a text or, as a number, an amount. */
type Row = readonly [left: string, right?: string | number];

/**
 * Being text and not a number, this passes through the table without being formatted as money.
 */
const NOT_RECORDED = 'Not recorded';

/**
 * Negated amounts come in here too. A negative zero equals 0, so a missing discount is dropped
 * like any other zero.
 */
const unlessZero = (...rows: Row[]) => rows.filter(([, amount]) => amount !== 0);

function businessDay(time: unknown, timeZone: string): { date: string; weekday: string } {
  if (!isValidTime(time)) throw new Error('The Z-out cannot be dated because the report has no valid end time.');
  const wall = wallTimeIn(time, timeZone);
  // The date belongs to the store's zone: 04:30 UTC on April 23 is 04/22/2026 in Denver, a
  // Wednesday.
  if (wall) return { date: `${twoDigits(wall.month)}/${twoDigits(wall.day)}/${wall.year}`, weekday: weekdayName(wall) };
  // Without a usable zone both date and weekday come from the UTC day, so they agree with each
  // other. The same time then gives 2026-04-23 and Thursday. The added 1 is needed because
  // getUTCMonth counts from 0.
  const utc = new Date(time);
  const weekday = weekdayName({ year: utc.getUTCFullYear(), month: utc.getUTCMonth() + 1, day: utc.getUTCDate() });
  return { date: utc.toISOString().slice(0, 10), weekday };
}

function salesRows({ employeeReceipt, salesSummary }: CloseoutReport): Row[] {
  const groups = employeeReceipt?.taxGroups ?? [];
  const groupRows = (label: string): Row[] => {
    // The first group with the exact label is used. If there is none, its three rows still print,
    // as zeros.
    const group = groups.find((candidate) => candidate.label === label);
    return [
      [label],
      ['Sales', amountOf(group?.sales)],
      ['Tax', amountOf(group?.tax)],
      ['Excise Tax', amountOf(group?.exciseTax)],
    ];
  };
  // Adds up every group, including those whose label has no block of its own. The totals can
  // therefore exceed the two printed blocks.
  const overGroups = (field: 'sales' | 'tax' | 'exciseTax') => sum(groups.map((group) => numberOr(group[field], 0)));
  // Gross Sales here is this sum over the tax groups, not the summary's own grossSales. With sales
  // of 100, tax of 8, discounts of 10, refunds of 5 and tips of 3, the Total row comes to 96.
  const [sales, tax, excise] = [overGroups('sales'), overGroups('tax'), overGroups('exciseTax')];
  const discounts = amountOf(salesSummary?.discounts);
  const refunds = amountOf(salesSummary?.refunds);
  const tips = amountOf(salesSummary?.tips);
  const charges = amountOf(salesSummary?.additionalCharges);
  return [
    ['Total Sales and Tax Breakdown'],
    ...groupRows('Tax Exempt'),
    ...groupRows('Tax Standard'),
    ['Gross Sales', sales],
    ['Total Tax', tax],
    ['Total Excise Tax', excise],
    ...unlessZero(['Discounts', -discounts], ['Refunds', -refunds], ['Tips', tips], ['Additional Charges', charges]),
    ['Total', sales + tax + excise - discounts - refunds + tips + charges],
    ['Donation Count', NOT_RECORDED],
    ['Donation Amount', NOT_RECORDED],
    [''],
  ];
}

/**
 * Goes through the tenders twice: once for a row each, with the reader's details, and after the
 * cash total once more for the others. Tenders that share a type aren't merged and keep separate
 * rows.
 */
function tenderRows(tenders: readonly CloseoutTender[]): Row[] {
  // Only the word "cash" itself counts, whatever its case or outer blanks. A type such as
  // "cash_payments" is listed with the other tenders.
  const isCash = (tender: CloseoutTender) => trimmedText(tender.type).toLowerCase() === 'cash';
  const rows: Row[] = [];
  for (const tender of tenders) {
    rows.push([`Retail ${textOf(tender.type)} In`, amountOf(tender.total)]);
    if (numberOr(tender.readerCharged, 0) > 0) {
      rows.push(
        ['Reader charged', amountOf(tender.readerCharged)],
        ['Cash change returned', amountOf(tender.changeReturned)],
      );
    }
  }
  rows.push(['Total Cash In', sum(tenders.filter(isCash).map((tender) => amountOf(tender.total)))]);
  for (const tender of tenders) {
    if (!isCash(tender)) rows.push([`Total ${textOf(tender.type)} In`, amountOf(tender.total)]);
  }
  return rows;
}

/**
 * Money that leaves the drawer is shown as negative. Cash Back prints even at zero, while the
 * three rows after it need an amount. Cash Remaining is the service's expected deposit and isn't
 * summed from these rows.
 */
function cashMovementRows({ cashDeposit: cash }: CloseoutReport): Row[] {
  return [
    ['Cash Back', -amountOf(cash?.cashBack)],
    ...unlessZero(
      ['Cash Added', amountOf(cash?.cashAdded)],
      ['Cash Removed', -amountOf(cash?.cashRemoved)],
      ['Tips Payout', -amountOf(cash?.tipsPayout)],
    ),
    ['Cash Remaining', amountOf(cash?.expectedDeposit)],
  ];
}

/** A drawer that nobody counted shows no amount: 0.00 would read as an empty drawer. */
function drawerRows({ cashDeposit: cash, employeeReceipt }: CloseoutReport): Row[] {
  const opened = employeeReceipt?.cashOpeningRecorded;
  const counted = employeeReceipt?.cashCountRecorded;
  const opening = amountOf(cash?.openingFloat);
  const closing = amountOf(cash?.closingCount);
  const deposit = amountOf(cash?.expectedDeposit);
  // An opening of 100.20 and a deposit of 279.90 make 380.10 expected. The difference is the count
  // less this, so a short drawer shows a negative amount. It needs both flags, because either
  // figure alone would make it meaningless.
  const expected = opening + deposit;
  return [
    ['Cash Opening', opened ? opening : NOT_RECORDED],
    ['Cash Expected', opened ? expected : NOT_RECORDED],
    ['Cash Counted', counted ? closing : NOT_RECORDED],
    ['Difference', opened && counted ? closing - expected : NOT_RECORDED],
    ['Deposit', deposit],
  ];
}

/** An employee's shift as a boxed table. Throws when the report has no valid end time. */
export function formatEmployeeZOut(
  report: CloseoutReport,
  wantedWidth: number | undefined,
  moment: PrintMoment,
): string {
  const { width, timeZone, center, money, dateTime } = createReportPage(report, wantedWidth, moment);
  const { date, weekday } = businessDay(report.range?.to, timeZone);
  const employee = textOf(report.employeeReceipt?.employeeName);
  const stationId = report.employeeReceipt?.stationId;
  // The loose comparison covers null and undefined only, so a station numbered 0 still prints as
  // "#0".
  const terminalRows: Row[] = stationId == null ? [] : [['Terminal', `#${stationId}`]];

  // The order of the table. A row with one cell acts as a heading, and the transaction count is
  // made a string because a number would print as dollars.
  const rows: Row[] = [
    ['Summary', 'Amount'],
    [textOf(report.business?.name)],
    ['Employee', employee],
    ['Date', date],
    ...salesRows(report),
    ...tenderRows(report.tenderTotals ?? []),
    ...cashMovementRows(report),
    ...terminalRows,
    ['Time Period', `${dateTime(report.range?.from)} - ${dateTime(report.range?.to)}`],
    ...drawerRows(report),
    ['Retail Transaction Count', String(report.salesSummary?.orderCount ?? 0)],
  ];

  // Three columns go to the vertical bars. At a width of 42 the cells get 21 and 18, and rounding
  // the left one down gives the right one the remainder.
  const leftWidth = Math.floor((width - 3) * 0.55);
  const rightWidth = width - leftWidth - 3;
  const border = `+${'-'.repeat(leftWidth)}+${'-'.repeat(rightWidth)}+`;
  // The taller cell decides how many lines the row has, and the shorter is filled with blanks.
  // Each row brings the border beneath it, so only the topmost border is added separately.
  const boxed = ([left, right = '']: Row) => {
    const lefts = breakTextToWidth(left, leftWidth);
    const rights = breakTextToWidth(typeof right === 'number' ? money(right) : right, rightWidth);
    const lineAt = (index: number) =>
      `|${(lefts[index] ?? '').padEnd(leftWidth)}|${(rights[index] ?? '').padEnd(rightWidth)}|`;
    return [...Array.from({ length: Math.max(lefts.length, rights.length) }, (_, index) => lineAt(index)), border];
  };
  // The heading is broken to the full width before centering, because center would cut a long
  // employee name.
  const heading = [`Z-Out for ${weekday} ${date}`, employee].flatMap((text) => breakTextToWidth(text, width));
  return [...heading.map(center), border, ...rows.flatMap(boxed), ''].join('\n');
}
