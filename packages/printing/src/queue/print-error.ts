/*
 * Turns whatever was thrown into a failed print result, choosing its code by testing the message
 * against an ordered list of patterns.
 */
import { errorText } from '@brivel/core/values';
import type { PrintAttemptResult, PrintErrorCode } from './queue.types';

// The first that matches holds: a missing native module that "is not available" is UNSUPPORTED.
const CODES: readonly (readonly [RegExp, PrintErrorCode])[] = [
  [/permission|denied/i, 'NO_PERMISSION'],
  [/not found|no device/i, 'NO_DEVICE'],
  [/configure|no printer/i, 'NO_PRINTER'],
  [/timeout|timed out/i, 'TIMEOUT'],
  [/unsupported|not available/i, 'UNSUPPORTED'],
  [/native module/i, 'NATIVE_MODULE_MISSING'],
];

export interface PrintFailure extends PrintAttemptResult {
  readonly success: false;
  readonly code: PrintErrorCode;
}

export function normalizePrintError(error: unknown, fallback = 'Print failed'): PrintFailure {
  const message = error ? errorText(error) : fallback;
  // An Error with an empty text ends here as UNKNOWN, while undefined takes the default fallback
  // and becomes TRANSPORT_ERROR.
  if (!message) return { success: false, message: fallback, code: 'UNKNOWN' };
  return { success: false, message, code: CODES.find(([words]) => words.test(message))?.[1] ?? 'TRANSPORT_ERROR' };
}
