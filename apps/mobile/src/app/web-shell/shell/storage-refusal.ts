/*
 * Picks the reply for a request that can't run because the device's storage is not verified.
 * Activity questions and document exports have reply forms of their own; the other types look up
 * their error type in a table.
 */
import { hostBridgeError, type BridgeReply, type ErrorReplyType } from '../protocol/bridge-reply';
import type { BridgeRequest, BridgeRequestType } from '../protocol/bridge-request';
import { hostActivityResponse } from '../protocol/host-activity';

const NOT_VERIFIED = 'Saved device work has not been verified. Retry device preparation before continuing.';

/**
 * A type that is missing here gets no refusal, so the page would wait in vain for a command that
 * it expects to be answered.
 */
const ERROR_TYPES: Partial<Record<BridgeRequestType, ErrorReplyType>> = {
  START_TERMINAL_PAYMENT: 'TERMINAL_PAYMENT_ERROR',
  START_NATIVE_PRINT: 'NATIVE_PRINT_ERROR',
  START_NATIVE_SCAN: 'NATIVE_SCAN_ERROR',
  START_NATIVE_SCALE_TEST: 'NATIVE_SCALE_TEST_ERROR',
  START_NATIVE_SCALE_SESSION: 'NATIVE_SCALE_SESSION_ERROR',
  START_BIOMETRIC_ENROLL: 'BIOMETRIC_ENROLL_ERROR',
  START_BIOMETRIC_AUTH: 'BIOMETRIC_AUTH_ERROR',
};

/** The answer to a request that came before the device's storage was ready; null for one that is never answered. */
export function storageRefusal({ type, requestId }: BridgeRequest): BridgeReply | null {
  // Without an id the page could not match a reply to its request.
  if (!requestId) return null;
  if (type === 'HOST_ACTIVITY_REQUEST')
    return hostActivityResponse(requestId, { unresolvedOutcome: true }, NOT_VERIFIED);
  if (type === 'EXPORT_DOCUMENT')
    return { type: 'DOCUMENT_EXPORT_ERROR', requestId, payload: { message: NOT_VERIFIED } };
  const errorType = ERROR_TYPES[type];
  // START_NATIVE_SCAN becomes NATIVE_SCAN_ERROR, while SYNC_NATIVE_PRINTER_CONFIG finds nothing
  // and gives null.
  return errorType ? hostBridgeError(requestId, errorType, NOT_VERIFIED) : null;
}
