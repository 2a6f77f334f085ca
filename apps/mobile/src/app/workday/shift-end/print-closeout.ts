import { device } from '@brivel/device';
import { nativeCashSummaries, openNativeCardRows } from '@brivel/offline';
import { loadPrintedLayout, type PrintResult, printService } from '@brivel/printing';
import { type CloseoutReport, formatCloseoutReportPlainText } from '@brivel/receipts';

const SENT = 'Closeout report sent to receipt printer.';
/** A printer that is off is named in the words of a socket, or of the printer's own library. */
const NO_CONNECTION = /\bconnect E[A-Z]+|failed to connect to|TCP connect|StarIO10 could not open/i;
const UNREACHABLE = 'Brivel couldn’t reach the receipt printer. Check the printer’s power and network cable.';

interface UnsentSales {
  readonly cash: number;
  readonly card: number;
}

/** Sales from a time without connection go up in portions, and the service's report knows nothing of them before. */
async function countUnsentSales(employeeId: number): Promise<UnsentSales> {
  const cash = (await nativeCashSummaries()).filter(
    ({ state, complianceStatus }) => state === 'CASH_COLLECTED' && complianceStatus === null,
  );
  const cards = (await openNativeCardRows()).filter(({ state }) => state === 'STORED' || state === 'FORWARDED');
  return {
    cash: cash.filter(({ cashierId }) => cashierId === employeeId).length,
    card: cards.filter(({ intent }) => intent.cashierId === employeeId).length,
  };
}

function sentText({ cash, card }: UnsentSales): string {
  const counted = (count: number, tender: string) =>
    count > 0 && `${count} offline ${tender} ${count === 1 ? 'sale' : 'sales'}`;
  const lacking = [counted(cash, 'cash'), counted(card, 'card')].filter(Boolean).join(' and ');
  if (!lacking) return SENT;
  const are = cash + card === 1 ? 'is' : 'are';
  return `${SENT} It lacks ${lacking} that ${are} not uploaded yet. Print it again in a few minutes.`;
}

/** A printer's failure is in the result; this fails only when the settings can't be read or the text can't be made. */
export async function printEmployeeCloseoutReport(
  report: CloseoutReport,
  fallbackName?: string | null,
): Promise<PrintResult> {
  const { paperWidthChars: width } = await loadPrintedLayout();
  const plainText = formatCloseoutReportPlainText(report, {
    employeeName:
      report.employeeReceipt?.employeeName ||
      fallbackName ||
      report.employeeTotals?.[0]?.employeeName ||
      `#${report.range?.cashierId ?? ''}`,
    businessType: report.business?.businessType,
    width,
    now: device.clock.now(),
    timeZone: device.timeZone(),
  });
  return printService.print({ type: 'report', plainText });
}

/** Prints what `readReport` gives. The message is for the employee, after a success too. */
export async function printEmployeeCloseout(
  employeeId: number,
  readReport: () => Promise<CloseoutReport>,
  fallbackName?: string | null,
): Promise<PrintResult> {
  // Counted first: a sale that goes up meanwhile may be missing in the report. Without the count it is printed all the same.
  const unsent = await countUnsentSales(employeeId).catch(() => ({ cash: 0, card: 0 }));
  const result = await printEmployeeCloseoutReport(await readReport(), fallbackName);
  if (result.success) return { ...result, message: sentText(unsent) };
  return NO_CONNECTION.test(result.message) ? { ...result, message: UNREACHABLE } : result;
}
