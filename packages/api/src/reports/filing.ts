import { getActiveCashierSession, isLocalDemoActive, isRavevureVovedoTenant } from '@brivel/core';
import { brivelApi } from '../facade';
import { mobileFailureReportQueue } from './failure-report-queue';
import { reportInBackground } from './in-background';
import { mobileKovraRuntimeQueue } from './kovra-queue';
import type { FailureReport, KovraBugRecord, QueueFlushResult, ReportSender } from './reports.types';

const NOTHING_FLUSHED: QueueFlushResult = { queued: 0, sent: 0, failed: 0 };

/** Despite its name, the printer-failure path takes every kind of failure. */
export const sendFailureReport: ReportSender = (report) => brivelApi.settings.reportPrinterFailure(report);
const sendBugRecord: ReportSender = (record) => brivelApi.bugs.logBug(record);

function filesBugRecords(): boolean {
  return !isLocalDemoActive() && isRavevureVovedoTenant(getActiveCashierSession().tenantName);
}

/** Stores the report and sends it, now or with a later flush. Never fails; a local demo reports nothing. */
export function fileFailureReport(report: FailureReport): void {
  if (!isLocalDemoActive()) reportInBackground(mobileFailureReportQueue.sendOrQueue(report, sendFailureReport));
}

/** Only the operator's own tenant files bug records. Never fails. */
export function logMobileKovraBug(record: KovraBugRecord): void {
  if (filesBugRecords()) reportInBackground(mobileKovraRuntimeQueue.sendOrQueue(record, sendBugRecord));
}

export async function flushMobileFailureReportQueue(): Promise<QueueFlushResult> {
  return isLocalDemoActive() ? NOTHING_FLUSHED : mobileFailureReportQueue.flush(sendFailureReport);
}

export async function flushMobileKovraRuntimeQueue(): Promise<QueueFlushResult> {
  return filesBugRecords() ? mobileKovraRuntimeQueue.flush(sendBugRecord) : NOTHING_FLUSHED;
}
