import type { ScannerPush } from '@brivel/records';

export type ErrorReplyType =
  | 'DOCUMENT_EXPORT_ERROR'
  | 'TERMINAL_PAYMENT_ERROR'
  | 'NATIVE_PRINT_ERROR'
  | 'NATIVE_SCAN_ERROR'
  | 'NATIVE_SCALE_TEST_ERROR'
  | 'NATIVE_SCALE_SESSION_ERROR'
  | 'BIOMETRIC_ENROLL_ERROR'
  | 'BIOMETRIC_AUTH_ERROR';

/** What the device tells the page. */
export interface BridgeReply {
  readonly type:
    | ErrorReplyType
    | ScannerPush['type']
    | 'NATIVE_CAPABILITIES'
    | 'HOST_ACTIVITY_RESULT'
    | 'DOCUMENT_EXPORT_RESULT'
    | 'RESTAURANT_DRAFT_CHECKPOINT_RESULT'
    | 'USB_PERMISSION_RESULT'
    | 'TERMINAL_PAYMENT_RESULT'
    | 'NATIVE_PRINT_RESULT'
    | 'NATIVE_SCAN_RESULT'
    | 'NATIVE_SCALE_TEST_RESULT'
    | 'NATIVE_SCALE_SESSION_STARTED'
    | 'NATIVE_SCALE_SESSION_STOPPED'
    | 'NATIVE_SCALE_WEIGHT'
    | 'NATIVE_SCALE_STATUS'
    | 'BIOMETRIC_ENROLL_RESULT'
    | 'BIOMETRIC_AUTH_RESULT';
  /** Absent when nobody asked. */
  readonly requestId?: string;
  readonly payload: object;
}

/** False when the page that asked is gone, so that nobody hears the reply. */
export type SendReply = (reply: BridgeReply) => boolean;

export function hostBridgeError(
  requestId: string,
  type: ErrorReplyType,
  message: string,
  detail: string | null = null,
  code: string | null = null,
  extra: object = {},
): BridgeReply {
  return { type, requestId, payload: { message, detail, code, ...extra } };
}

export function bridgeResponseScript(reply: BridgeReply): string {
  return `try {
  window.dispatchEvent(new CustomEvent("brivel:nativeBridgeResult", { detail: ${JSON.stringify(reply)} }));
} catch (error) {}
true;`;
}
