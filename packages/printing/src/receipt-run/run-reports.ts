import type { PrinterFailureInput } from '@brivel/api';
import { errorText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { StarCleanupError } from '../star/star.types';
import type { RunJournal } from './run-journal';
import type { ReceiptPrintLog } from './run.types';

export type PersistPrinterFailure = (failure: PrinterFailureInput) => Promise<{ failureReportId: string }>;

/** A printer that never lets go cleanly would otherwise be reported with every receipt. */
const CLEANUP_REPORT_INTERVAL_MS = 300_000;

function printerLines({ transportChosen, effectiveSettings: settings }: ReceiptPrintLog): string[] {
  const model = settings?.receiptNetworkModel ?? 'unknown';
  return [
    `transport=${transportChosen}`,
    `host=${settings?.tcpHost ?? 'none'} protocol=${settings?.rawProtocol ?? 'unknown'} model=${model}`,
  ];
}

export function failureMessage(log: ReceiptPrintLog): string {
  const { error, starStatus: status } = log;
  return [
    `FAIL ${log.source}`,
    `phase=${log.phase}`,
    ...printerLines(log),
    `error=${error?.name || 'Error'}: ${error?.message || 'Unknown printer error'}`,
    ...(error?.sdkError ? [`sdkError=${JSON.stringify(error.sdkError)}`] : []),
    `status=coverOpen=${status?.coverOpen} paperEmpty=${status?.paperEmpty} hasError=${status?.hasError}`,
    `usbIgnored=${log.usbIgnored} btIgnored=${log.btIgnored}`,
    `durationMs=${log.durationMs}`,
  ].join('\n');
}

function cleanupWarningMessage(log: ReceiptPrintLog, errors: readonly StarCleanupError[]): string {
  return [
    'PRINTED, cleanup failed',
    `source=${log.source}`,
    'phase=star-close',
    ...printerLines(log),
    `error=${errors.map(({ operation, message }) => `${operation}: ${message}`).join(' | ')}`,
    `durationMs=${log.durationMs}`,
  ].join('\n');
}

function reportOf(printLog: ReceiptPrintLog): PrinterFailureInput {
  const { effectiveSettings: effective, savedSettings: saved } = printLog;
  return {
    orderId: printLog.orderId,
    jobType: 'receipt',
    source: printLog.source,
    isTestPrint: printLog.isTestPrint,
    diagnosticId: printLog.attemptId,
    transport: printLog.transportChosen,
    host: effective?.tcpHost ?? saved?.tcpHost ?? null,
    port: effective?.tcpPort ?? saved?.tcpPort ?? null,
    printLog,
  };
}

/** Neither report can fail a run: what could not be stored is logged. */
export function createRunReports(persist: PersistPrinterFailure) {
  const lastCleanupReports = new Map<string, number>();

  return {
    /** The report's id, or null when it could not be stored. */
    async reportFailure(log: ReceiptPrintLog): Promise<string | null> {
      const { isTestPrint, forceReprint, openDrawer } = log;
      const message = failureMessage(log);
      const context = { isTestPrint, forceReprint, openDrawer, details: message };
      try {
        return (await persist({ ...reportOf(log), reason: 'RECEIPT_PRINT_FAILED', message, context })).failureReportId;
      } catch (error) {
        device.log.warn(`[BrivelPrint][${log.attemptId}] failure-report-persist-failed`, error);
        return null;
      }
    },

    async reportCleanup(log: ReceiptPrintLog, journal: RunJournal): Promise<void> {
      const host = log.effectiveSettings?.tcpHost?.trim().toLowerCase();
      const now = device.clock.now();
      if (!host || now - (lastCleanupReports.get(host) ?? -Infinity) < CLEANUP_REPORT_INTERVAL_MS) return;
      try {
        await persist({
          ...reportOf(log),
          reason: 'RECEIPT_PRINT_CLEANUP_WARNING',
          message: cleanupWarningMessage(log, journal.facts.cleanupErrors),
          context: { printed: true, isTestPrint: log.isTestPrint },
        });
        lastCleanupReports.set(host, now);
      } catch (error) {
        journal.localLog('star-close', 'failure', { reportingError: errorText(error) });
      }
    },
  };
}
