/*
 * Puts a whole closeout together as plain text, or as HTML around that same text. A report that
 * asks for the Z-out style is handed over at once to the other formatter. Otherwise one page is
 * created for the report's width, currency and zone, and the heading, every section and the footer
 * are written with it and joined by line breaks.
 */
import { isCannabisBusinessType } from '@brivel/core/rules';
import type { PrintMoment } from '../text/dates';
import { compactText, escapeHtmlText } from '../text/plain-text';
import type { CloseoutReport } from './closeout-report';
import { CLOSEOUT_SECTIONS } from './closeout-sections';
import { createReportPage } from './report-page';
import { formatEmployeeZOut } from './z-out';

export interface CloseoutOptions extends PrintMoment {
  /** 32 to 48 characters; 42 unless given. */
  readonly width?: number;
  /**
   * Decides whether the cannabis form is printed. The business type inside the report isn't
   * consulted.
   */
  readonly businessType?: string | null;
  /** Used when the report names no employee itself. */
  readonly employeeName?: string | null;
}

const TITLES = new Map([
  ['END_OF_DAY', 'END OF DAY CLOSEOUT'],
  ['SHIFT', 'SHIFT CLOSEOUT'],
  ['WEEKLY', 'WEEKLY CLOSEOUT'],
  ['MONTHLY', 'MONTHLY CLOSEOUT'],
  ['CUSTOM', 'CUSTOM CLOSEOUT'],
]);

/**
 * A missing or unknown report type gets the title "DAILY CLOSEOUT".
 */
function reportTitle({ range }: CloseoutReport): string {
  return TITLES.get(range?.reportType ?? '') ?? 'DAILY CLOSEOUT';
}

export function formatCloseoutReportPlainText(report: CloseoutReport, options: CloseoutOptions): string {
  // The match is exact, and it comes first because the Z-out builds its own page and shares none
  // of the layout below.
  if (report.employeeReceipt?.style === 'Z_OUT') return formatEmployeeZOut(report, options.width, options);

  const page = createReportPage(report, options.width, options);
  const { center, dateTime } = page;
  const { business, range } = report;
  const isCannabis = isCannabisBusinessType(options.businessType);
  // A name of nothing but blanks falls through to the option. If both are blank, the lines that
  // mark a filtered closeout are left out.
  const employee = compactText(report.employeeReceipt?.employeeName) || compactText(options.employeeName);
  const employeeLabel = isCannabis ? 'Staff member' : 'Employee';
  // Built once because it heads the report and closes it too.
  const nameAndAddress = [center(business?.name || 'Brivel'), ...(business?.address ? [center(business.address)] : [])];

  return [
    ...nameAndAddress,
    ...(business?.phone ? [center(business.phone)] : []),
    '-'.repeat(page.width),
    center(reportTitle(report)),
    center(`${dateTime(range?.from)} -`),
    center(dateTime(range?.to)),
    ...(employee ? ['', center(`${employeeLabel}: ${employee}`), center('(Filtered closeout)')] : []),
    ...CLOSEOUT_SECTIONS.flatMap((section) => section({ report, page, isCannabis })),
    '',
    center(`Report generated ${dateTime(range?.generatedAt)}`),
    ...nameAndAddress,
    '',
    '',
  ].join('\n');
}

/**
 * The columns are made with spaces, so the text needs a fixed-width font and pre-wrap, which keeps
 * runs of spaces.
 */
const HTML_STYLE =
  'font-family: ui-monospace, SFMono-Regular, Menlo, Consolas, monospace; white-space: pre-wrap; font-size: 12px; line-height: 1.28; margin: 0;';

/** No caller in the app. */
export function formatCloseoutReportHtml(report: CloseoutReport, options: CloseoutOptions): string {
  return `<pre style="${HTML_STYLE}">${escapeHtmlText(formatCloseoutReportPlainText(report, options))}</pre>`;
}
