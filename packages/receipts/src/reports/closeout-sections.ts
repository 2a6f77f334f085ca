/*
 * Turns a closeout report into blocks of printed lines, one function for each block. Each function
 * receives the same report, page and cannabis flag, takes what it needs and returns finished
 * lines, or an empty list to leave its block out. The page does the layout, so widths, currency
 * and time zone stay out of the code here. Missing figures print as zero, while some empty lists
 * print a sentence instead. For a cannabis store the functions drop card rows, card sections and
 * notes about non-cash payment. The list at the end sets the order on paper.
 */
import { isFiniteNumber, numberOr } from '@brivel/core/values';
import { sum } from '../money/cents';
import { compactText } from '../text/plain-text';
import { cashOnlyPaymentMethods, isNonCashReportingText } from './cash-only';
import type { CloseoutEmployeeTotal, CloseoutReport } from './closeout-report';
import { amountOf, type ReportPage } from './report-page';

/**
 * One such object serves a whole report. The sections only read it, so none depends on another
 * having run first.
 */
export interface Closeout {
  readonly report: CloseoutReport;
  readonly page: ReportPage;
  /** A cannabis store reports cash only, and speaks of staff. */
  readonly isCannabis: boolean;
}

/**
 * A rate up to 1 is read as a fraction and a larger one as a percentage, so 0.07 and 7 both give
 * "(7%)". A rate of 0.5 therefore means 50%. Without a positive rate the label stands alone.
 */
function formatTaxLabel(label: string, rate: number | null | undefined): string {
  if (!isFiniteNumber(rate) || rate <= 0) return label;
  const percent = rate <= 1 ? rate * 100 : rate;
  // Multiplying can leave binary dust: 0.07 * 100 is slightly over 7, and the tolerance below
  // still counts it as exact. A percentage of 8.304 isn't exact and prints as 8.30%, while 8.3
  // prints as 8.3%.
  const shown = percent.toFixed(2);
  // A rounded rate keeps both decimals, so that it isn't taken for an exact one.
  const isExact = Math.abs(Number(shown) - percent) < 1e-9;
  return `${label} (${isExact ? Number(shown) : shown}%)`;
}

/**
 * Splits on spaces, underscores and hyphens, then capitalizes each word: "CREDIT_CARD" becomes
 * "Credit Card". A type with no words left becomes "Other".
 */
function tenderLabel(type: string | null | undefined): string {
  const words = compactText(type)
    .split(/[ _-]+/)
    .filter(Boolean);
  return words.map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase()).join(' ') || 'Other';
}

/**
 * For a cannabis store a row stays only if its type names some cash method. "DEBIT_READER" stays
 * and "CREDIT_CARD" goes. Other stores keep every row, and a missing list counts as empty.
 */
function reportedRows<Row extends { readonly type?: string | null }>(
  rows: readonly Row[] | null | undefined,
  isCannabis: boolean,
): Row[] {
  return (rows ?? []).filter((row) => !isCannabis || cashOnlyPaymentMethods(row.type) !== '');
}

function salesSummary({ report, page: { section, amountRow }, isCannabis }: Closeout): string[] {
  const sales = report.salesSummary ?? {};
  // Excise tax has a row only for a cannabis store with a non-zero amount. A zero row would
  // otherwise appear at stores that don't charge it.
  const hasExcise = isCannabis && amountOf(sales.exciseTax) !== 0;
  return section('Sales Summary', [
    amountRow('Gross Sales', sales.grossSales),
    amountRow('Discounts', sales.discounts),
    amountRow('Refunds', sales.refunds),
    amountRow('Net Sales', sales.netSales),
    amountRow(formatTaxLabel('Tax', sales.salesTaxRate), sales.tax),
    ...(hasExcise ? [amountRow(formatTaxLabel('Excise Tax', sales.exciseTaxRate), sales.exciseTax)] : []),
    amountRow('Tips', sales.tips),
    amountRow('Additional Charges', sales.additionalCharges),
    amountRow('Amount Collected', sales.amountCollected),
  ]);
}

function tenders({ report, page, isCannabis }: Closeout): string[] {
  const lines: string[] = [];
  for (const tender of reportedRows(report.tenderTotals, isCannabis)) {
    lines.push(page.threeColumn(tenderLabel(tender.type), tender.count, page.money(tender.total)));
    // These rows explain a tender whose charge differs from its sale: 50 charged less 5 returned
    // leaves the 45 in the row above.
    if (numberOr(tender.readerCharged, 0) > 0) {
      lines.push(page.amountSubRow('Reader charged', tender.readerCharged));
      lines.push(page.amountSubRow('Cash change returned', tender.changeReturned));
    }
  }
  return page.section('Sales By Tender Type', lines.length > 0 ? lines : ['No tender activity']);
}

function cashDeposit({ report, page: { section, amountRow } }: Closeout): string[] {
  const cash = report.cashDeposit ?? {};
  return section('Total Cash Deposit', [
    amountRow('Cash Sales', cash.cashSales),
    amountRow('Cash Refund', cash.cashRefunds),
    amountRow('Cash Added', cash.cashAdded),
    amountRow('Cash Back', cash.cashBack),
    amountRow('Cash Collected', cash.cashCollected),
    amountRow('Tips Payout', cash.tipsPayout),
    amountRow('Expected Deposit', cash.expectedDeposit),
  ]);
}

function cashRounding({ report, page }: Closeout): string[] {
  // Rounding belongs to the end-of-day report alone. Other report types leave the section out even
  // when the service sends figures.
  if (report.range?.reportType !== 'END_OF_DAY' || !report.cashRounding) return [];
  return page.section('Cash Rounding', [
    page.leftRight('Rounded Transactions', report.cashRounding.transactionCount ?? 0),
    page.amountRow('Net Rounding', report.cashRounding.netAmount),
  ]);
}

function cardTotals({ report, page, isCannabis }: Closeout): string[] {
  if (isCannabis) return [];
  const lines: string[] = [];
  for (const card of report.cardTypeTotals ?? []) {
    const total = amountOf(card.total);
    const tips = amountOf(card.tips);
    lines.push(page.threeColumn(`${card.type || 'CARD'} w/tips`, card.count, page.money(total)));
    // Tips of half a cent or less count as none, so the two sub rows don't appear with an amount
    // that would round to nothing.
    if (tips > 0.005) {
      // The service's own figure wins, even when it is 0. Otherwise 1053.44 with 120.10 in tips
      // gives 933.34, and tips above the total give 0 instead of a negative amount.
      const withoutTips = isFiniteNumber(card.totalWithoutTips) ? card.totalWithoutTips : Math.max(0, total - tips);
      lines.push(page.amountSubRow('Less tips', withoutTips), page.amountSubRow('Card tips', tips));
    }
  }
  return page.section('Card Type Totals', lines.length > 0 ? lines : ['No card totals available']);
}

function reconciliation({ report, page, isCannabis }: Closeout): string[] {
  const stripe = report.stripeReconciliation;
  // A missing reconciliation leaves no trace, unlike missing card totals, which print a sentence.
  if (isCannabis || !stripe) return [];
  const lines = [
    ...(stripe.localBusinessDate ? [page.leftRight('Business Date', stripe.localBusinessDate)] : []),
    page.amountRow('Brivel Card Sales', stripe.brivelCardSales),
    page.amountRow('Stripe Gross', stripe.stripeGross),
    page.amountRow('Stripe Fees', stripe.stripeFees),
    page.amountRow('Stripe Net', stripe.stripeNet),
    page.amountRow('Stripe Refunds', stripe.stripeRefunds),
    page.amountRow('Difference', stripe.difference),
    page.leftRight('Stripe Txns', stripe.transactionCount ?? 0),
  ];
  // Each end of the window is tested on its own, because the page would print a missing time as
  // the current one.
  if (stripe.stripeUtcStart || stripe.stripeUtcEnd) lines.push('', 'Stripe UTC window:');
  if (stripe.stripeUtcStart) lines.push(page.clip(`  From ${page.dateTime(stripe.stripeUtcStart, 'UTC')}`));
  if (stripe.stripeUtcEnd) lines.push(page.clip(`  To   ${page.dateTime(stripe.stripeUtcEnd, 'UTC')}`));

  // The built-in note names the zone of the reconciliation first, then the zone the page prints
  // in, so that the text matches the times on the report.
  const zone = stripe.timezone || page.timeZone;
  const note =
    stripe.note ||
    `Card sales use local store time (${zone}). Stripe exports use UTC, so late-night card payments can appear on the next UTC date.`;
  return page.section('Stripe Reconciliation', [...lines, '', ...page.wrapped(note)]);
}

function batches({ report, page, isCannabis }: Closeout): string[] {
  const lines = (report.batchTotals ?? []).flatMap((batch) => {
    const rows = reportedRows(batch.rows, isCannabis);
    // A cannabis store's batch disappears once its card rows are filtered out. Elsewhere a batch
    // without rows still prints its number and column headings.
    if (isCannabis && rows.length === 0) return [];
    return [
      page.clip(`Batch ${batch.batchId ?? ''}`),
      page.threeColumn('Type', 'Count', 'Total'),
      ...rows.map((row) => page.threeColumn(row.type, row.count, page.money(row.total))),
      '',
    ];
  });
  return lines.length > 0 ? page.section('Batch Totals', lines) : [];
}

/**
 * The total and the separate rows read deletedAmount in the same way, so they add up. An order
 * without a time gets no time line, since the page would otherwise print the current moment.
 */
function deletedOrders({ report, page, isCannabis }: Closeout): string[] {
  const orders = report.deletedOrders ?? [];
  if (orders.length === 0) return [];
  return page.section('Deleted Cash Orders', [
    page.amountRow('Total Deleted', sum(orders.map((order) => numberOr(order.deletedAmount, 0)))),
    page.leftRight('Deleted Orders', orders.length),
    ...orders.flatMap((order) => [
      '',
      page.amountRow(`Order #${order.orderId ?? '-'}`, numberOr(order.deletedAmount, 0)),
      page.clip(`  ${isCannabis ? 'Order created by' : 'Owner'}: ${order.orderTakerName || 'Unassigned'}`),
      page.clip(`  Deleted by: ${order.deletedByUserName || 'Unknown admin'}`),
      ...(order.deletedAt ? [page.clip(`  ${page.dateTime(order.deletedAt)}`)] : []),
    ]),
  ]);
}

/**
 * Begins with a blank line that separates one employee from the next. The fallbacks between the
 * paired payment fields act only on null or missing, so a reported 0 is printed and doesn't fall
 * through.
 */
function employeeLines(
  { page: { clip, amountRow, leftRight }, isCannabis }: Closeout,
  employee: CloseoutEmployeeTotal,
): string[] {
  // Returns a list so that the caller can spread it. For a cannabis store the list is empty and
  // the row vanishes without leaving a gap.
  const cardRow = (label: string, amount: unknown) => (isCannabis ? [] : [amountRow(label, amount)]);
  return [
    '',
    clip(employee.employeeName || 'Unassigned'),
    isCannabis ? '  ORDERS CREATED' : '  ORDERS TAKEN',
    amountRow('Net Sales', employee.netSales),
    amountRow('Cash Tips', employee.cashTips),
    ...cardRow('Non-cash Tips', employee.nonCashTips),
    amountRow('Taxes', employee.taxes),
    amountRow('Additional Charges', employee.additionalCharges),
    leftRight('Orders', employee.salesCount ?? 0),
    leftRight('Refunds', employee.refundCount ?? 0),
    isCannabis ? '  PAYMENTS COLLECTED' : '  PAYMENTS CHARGED',
    leftRight(
      isCannabis ? 'Payment Count' : 'Payments Charged',
      employee.paymentsCharged ?? employee.numberOfPayments ?? 0,
    ),
    amountRow(isCannabis ? 'Cash Collected' : 'Cash Charged', employee.cashCharged),
    ...cardRow('Card Charged', employee.cardCharged),
    amountRow(isCannabis ? 'Total Collected' : 'Total Charged', employee.amountCharged ?? employee.amountCollected),
  ];
}

function employees(closeout: Closeout): string[] {
  const { report, page, isCannabis } = closeout;
  const lines = (report.employeeTotals ?? []).flatMap((employee) => employeeLines(closeout, employee));
  const none = isCannabis ? 'No staff totals available' : 'No employee totals available';
  return page.section(isCannabis ? 'Sales By Staff' : 'Sales By Employees', lines.length > 0 ? lines : [none]);
}

function dataNotes({ report, page, isCannabis }: Closeout): string[] {
  // Notes are free text, so a cannabis store filters them by their wording instead of by a type.
  const notes = (report.dataNotes ?? []).filter((note) => !isCannabis || !isNonCashReportingText(note));
  // The flatMap call also hands over an index and the array. That is harmless while wrapped takes
  // one parameter, but a second one would receive the index.
  return notes.length > 0 ? page.section('Data Notes', notes.flatMap(page.wrapped)) : [];
}

/**
 * The order here is the order on paper. A new section needs only the same signature and a place in
 * this list.
 */
export const CLOSEOUT_SECTIONS = [
  salesSummary,
  tenders,
  cashDeposit,
  cashRounding,
  cardTotals,
  reconciliation,
  batches,
  deletedOrders,
  employees,
  dataNotes,
];
