import {
  getActiveCashierSession,
  isLocalDemoActive,
  mobileFailureVersion,
  NATIVE_PRINT_BUILD_INFO,
} from '@brivel/core';
import { device } from '@brivel/device';
import { CLIENT_PLATFORM_NAME } from './client-names';
import { mobileFailureReportQueue } from './failure-report-queue';
import { fileFailureReport, sendFailureReport } from './filing';
import type { FailureReport } from './reports.types';

export interface PrinterFailureInput {
  readonly source?: string | null;
  readonly reason?: string | null;
  readonly message?: string | null;
  /** "receipt", "kitchen_ticket" or another kind of print. */
  readonly jobType?: string | null;
  readonly isTestPrint?: boolean;
  readonly orderId?: number | null;
  readonly transport?: string | null;
  readonly host?: string | null;
  readonly port?: number | null;
  readonly printLog?: object | null;
  readonly diagnosticId?: string | null;
  readonly manual?: boolean;
  /** Descriptions of the printers that were tried. */
  readonly targets?: readonly unknown[] | null;
  readonly context?: object | null;
}

export function mobilePrinterFailurePayload(input: PrinterFailureInput): FailureReport {
  const { tenantName, stationId, stationName, deviceId, personalDevice } = getActiveCashierSession();
  const jobType = input.jobType ?? 'kitchen_ticket';
  return {
    tenant: tenantName,
    source: input.source ?? `android-${jobType}-printer`,
    reason: input.reason ?? (jobType === 'receipt' ? 'RECEIPT_PRINT_FAILED' : 'KITCHEN_PRINT_FAILED'),
    message: input.message || 'Printer did not accept the print job.',
    isTestPrint: input.isTestPrint === true,
    orderId: input.orderId ?? null,
    stationId,
    ...mobileFailureVersion(),
    transport: input.transport,
    host: input.host ?? null,
    port: input.port ?? null,
    printLog: input.printLog,
    context: {
      platform: CLIENT_PLATFORM_NAME,
      diagnosticId: input.diagnosticId ?? null,
      manual: input.manual ?? false,
      jobType,
      stationId,
      stationName,
      deviceId,
      personalDevice,
      targets: input.targets ?? [],
      printLog: input.printLog,
      ...input.context,
      nativePrintBuild: NATIVE_PRINT_BUILD_INFO,
    },
  };
}

function loggedReport(input: PrinterFailureInput): FailureReport {
  const report = mobilePrinterFailurePayload(input);
  device.log.warn(`[BrivelPrint][${input.diagnosticId ?? 'local'}] failure-report`, report);
  return report;
}

export function reportMobilePrinterFailure(input: PrinterFailureInput): void {
  if (!isLocalDemoActive()) fileFailureReport(loggedReport(input));
}

/** Answers once the report is stored, before it is sent. Fails when it can't be stored. */
export async function reportMobilePrinterFailurePersisted(
  input: PrinterFailureInput,
): Promise<{ failureReportId: string }> {
  if (isLocalDemoActive()) return { failureReportId: 'local-demo-no-notification' };
  const { id } = await mobileFailureReportQueue.persistBeforeSend(loggedReport(input), sendFailureReport);
  return { failureReportId: id };
}
