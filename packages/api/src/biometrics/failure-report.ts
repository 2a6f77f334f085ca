/*
 * Sends a failed fingerprint enrolment or sign-in to the service as a failure report, without
 * making the caller wait. A map in this module remembers when each kind of failure was last
 * reported and holds back repeats. The error is flattened by getBiometricErrorDiagnostics, and its
 * fields travel in the report's context.
 */
import { getActiveCashierSession, mobileFailureVersion } from '@brivel/core';
import { device } from '@brivel/device';
import { brivelApi } from '../facade';
import { CLIENT_PLATFORM_NAME, type FailureReport } from '../reports';
import { getBiometricErrorDiagnostics } from './diagnostics';

const REPEAT_WINDOW_MS = 300_000;
const COMPARED_MESSAGE_LENGTH = 80;

export interface BiometricFailure {
  /** "enroll" or "auth". */
  readonly phase: string;
  readonly reason: string;
  readonly message: string;
  readonly error: unknown;
  readonly userId?: number | null;
  readonly storeId?: number | null;
  readonly bridgeCommand?: string | null;
}

/**
 * Lives as long as the process and is shared by all callers. Entries are overwritten but not
 * removed.
 */
const lastReportedAt = new Map<string, number>();

/** Returns at once and never fails. People retry a fingerprint many times, so repeats are dropped for five minutes. */
export function reportMobileBiometricFailure(failure: BiometricFailure): void {
  const { phase, userId, message } = failure;
  // A refusal for user 7 gives "auth:7:Refused.". Messages that differ only after their first 80
  // characters count as the same failure; the reason isn't compared.
  const key = `${phase}:${userId ?? 'unknown'}:${message.trim().slice(0, COMPARED_MESSAGE_LENGTH)}`;
  const now = device.clock.now();
  const last = lastReportedAt.get(key);
  if (last !== undefined && now - last < REPEAT_WINDOW_MS) return;
  // Noted before sending, so a report the service refuses also starts the window and a failing
  // service isn't asked again at each retry.
  lastReportedAt.set(key, now);

  // Unlike other reports this one isn't queued: the person has seen the failure, and no sale depends on it.
  brivelApi.settings.reportPrinterFailure(buildReport(failure)).catch(() => undefined);
}

/**
 * The report's message is the caller's; the error's own message isn't copied. Absent ids are sent
 * as null.
 */
function buildReport(failure: BiometricFailure): FailureReport {
  const diagnostics = getBiometricErrorDiagnostics(failure.error, failure.message);
  return {
    tenant: getActiveCashierSession().tenantName || null,
    source: 'biometric-failure',
    reason: failure.reason,
    message: failure.message,
    ...mobileFailureVersion(),
    deskshell: false,
    context: {
      phase: failure.phase,
      userId: failure.userId ?? null,
      storeId: failure.storeId ?? null,
      platform: CLIENT_PLATFORM_NAME,
      platformVersion: device.osApiLevel(),
      nativeShell: true,
      bridgeCommand: failure.bridgeCommand ?? null,
      failureStage: diagnostics.stage,
      errorName: diagnostics.errorName,
      errorCode: diagnostics.code,
      errorDetail: diagnostics.detail,
      httpMethod: diagnostics.httpMethod,
      httpPath: diagnostics.httpPath,
      httpStatus: diagnostics.httpStatus,
      httpStatusText: diagnostics.httpStatusText,
      responseBody: diagnostics.responseBody,
      stack: diagnostics.stack,
    },
  };
}
