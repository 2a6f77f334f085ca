import {
  authenticateMobileBiometric,
  enrollMobileBiometric,
  formatBiometricDiagnosticDetail,
  getBiometricErrorDiagnostics,
  reportMobileBiometricFailure,
} from '@brivel/api';
import { hostBridgeError, type BridgeReply } from '../protocol/bridge-reply';
import type { RequestOf } from '../protocol/bridge-request';

const FAILURES = {
  START_BIOMETRIC_ENROLL: {
    phase: 'enroll',
    reason: 'BIOMETRIC_ENROLL_FAILED',
    replyType: 'BIOMETRIC_ENROLL_ERROR',
    fallback: 'Fingerprint enrollment failed.',
  },
  START_BIOMETRIC_AUTH: {
    phase: 'auth',
    reason: 'BIOMETRIC_AUTH_FAILED',
    replyType: 'BIOMETRIC_AUTH_ERROR',
    fallback: 'Fingerprint verification failed.',
  },
} as const;

export async function answerBiometricRequest({
  type,
  requestId,
  payload,
}: RequestOf<keyof typeof FAILURES>): Promise<BridgeReply> {
  const user = { userId: payload.userId, storeId: payload.storeId ?? null };
  try {
    if (type === 'START_BIOMETRIC_ENROLL') {
      const { credentialId = null } = await enrollMobileBiometric(user);
      return { type: 'BIOMETRIC_ENROLL_RESULT', requestId, payload: { ok: true, credentialId } };
    }
    // The service's answer holds a token, which is not the page's to have.
    await authenticateMobileBiometric({ ...user, pinReplacement: false });
    return { type: 'BIOMETRIC_AUTH_RESULT', requestId, payload: { ok: true } };
  } catch (error) {
    const { phase, reason, replyType, fallback } = FAILURES[type];
    const diagnostics = getBiometricErrorDiagnostics(error, fallback);
    const { message, code, stage, errorName, httpMethod, httpPath, httpStatus, httpStatusText, responseBody } =
      diagnostics;
    reportMobileBiometricFailure({ phase, reason, message, ...user, error, bridgeCommand: type });
    const extra = { stage, errorName, httpMethod, httpPath, httpStatus, httpStatusText, responseBody };
    return hostBridgeError(requestId, replyType, message, formatBiometricDiagnosticDetail(diagnostics), code, extra);
  }
}
