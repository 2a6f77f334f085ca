import { device } from '@brivel/device';
import { loadPrintedLayout, type PrintResult, printService } from '@brivel/printing';
import { type CloseoutReport, formatCloseoutReportPlainText } from '@brivel/receipts';

export const CLOSEOUT_SENT = 'Closeout report sent to receipt printer.';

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
