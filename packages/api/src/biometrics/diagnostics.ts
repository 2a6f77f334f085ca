/*
 * Reads whatever a passkey step throws into one flat set of fields and carries those fields along
 * as an error that knows its stage. runBiometricStage wraps a failing step in a
 * BiometricOperationError, whose constructor reads the cause through getBiometricErrorDiagnostics.
 * That error uses field names the same function understands, so it can be read again later for a
 * report or for the one-line text.
 */
import { asRecord, isFiniteNumber } from '@brivel/core/values';

const MAX_TEXT_LENGTH = 2000;

/** Any failure of a passkey step as one flat record. It masks nothing: that happens when a report is sent. */
export interface BiometricErrorDiagnostics {
  readonly message: string;
  readonly code: string | null;
  readonly errorName: string | null;
  readonly detail: string | null;
  readonly stage: string | null;
  readonly stack: string | null;
  readonly httpMethod: string | null;
  readonly httpPath: string | null;
  readonly httpStatus: number | null;
  readonly httpStatusText: string | null;
  readonly responseBody: string | null;
}

/**
 * Anything but a string, and a string of blanks, gives null, so callers can chain alternatives
 * with `??`. Trimming comes before the cut, so leading blanks don't use up the 2000 characters.
 */
function cleanText(value: unknown): string | null {
  return (typeof value === 'string' && value.trim().slice(0, MAX_TEXT_LENGTH)) || null;
}

/**
 * Fields are tried from the most specific to the most general. `originalErrorName` goes before
 * `name`, so a wrapped failure still reports the name of its cause and not that of the wrapper.
 */
export function getBiometricErrorDiagnostics(
  failure: unknown,
  fallbackMessage = 'Biometric operation failed.',
): BiometricErrorDiagnostics {
  const fields = asRecord(failure);
  const status = isFiniteNumber(fields.status) ? fields.status : null;
  // A failure with its code in `error` and no name is called a PasskeyError: { error:
  // 'UserCancelled' } gives the code UserCancelled and that name.
  const passkeyCode = cleanText(fields.error);
  // The status serves as code only when nothing better is there: { status: 403 } gives HTTP_403,
  // while { status: 404, code: 'GONE' } gives GONE and keeps 404 in httpStatus.
  const statusCode = status === null ? null : `HTTP_${status}`;
  return {
    message: cleanText(fields.message) ?? cleanText(failure) ?? fallbackMessage,
    code: cleanText(fields.code) ?? passkeyCode ?? cleanText(fields.nativeErrorCode) ?? statusCode,
    errorName: cleanText(fields.originalErrorName) ?? cleanText(fields.name) ?? (passkeyCode ? 'PasskeyError' : null),
    detail: cleanText(fields.detail),
    stage: cleanText(fields.stage),
    stack: cleanText(fields.stack),
    httpMethod: cleanText(fields.httpMethod) ?? cleanText(fields.method),
    httpPath: cleanText(fields.httpPath) ?? cleanText(fields.path),
    httpStatus: isFiniteNumber(fields.httpStatus) ? fields.httpStatus : status,
    httpStatusText: cleanText(fields.httpStatusText) ?? cleanText(fields.statusText),
    responseBody: cleanText(fields.responseBody),
  };
}

/** A passkey flow crosses the app, the device and the service; this failure says at which stage it stopped. */
export class BiometricOperationError extends Error {
  override readonly name = 'BiometricOperationError';
  readonly stage: string;
  readonly code: string | null;
  readonly originalErrorName: string | null;
  readonly detail: string | null;
  readonly httpMethod: string | null;
  readonly httpPath: string | null;
  readonly httpStatus: number | null;
  readonly httpStatusText: string | null;
  readonly responseBody: string | null;

  constructor(stage: string, cause: unknown, detail?: string | null) {
    const diagnostics = getBiometricErrorDiagnostics(cause);
    super(diagnostics.message);
    this.stage = stage;
    this.code = diagnostics.code;
    this.originalErrorName = diagnostics.errorName;
    // The cause's detail comes first, then the stage's own: 'offline' and 'request={}' become
    // 'offline; request={}'. If both are blank the result is null.
    this.detail = [diagnostics.detail, cleanText(detail)].filter(Boolean).join('; ') || null;
    this.httpMethod = diagnostics.httpMethod;
    this.httpPath = diagnostics.httpPath;
    this.httpStatus = diagnostics.httpStatus;
    this.httpStatusText = diagnostics.httpStatusText;
    this.responseBody = diagnostics.responseBody;

    const ownStack = this.stack || `${this.name}: ${this.message}`;
    // The cause's code is added to the stack only when the cause brought no stack, as a plain
    // rejected object does.
    if (diagnostics.stack) this.stack = `${ownStack}\nCaused by: ${diagnostics.stack}`;
    else if (diagnostics.code) this.stack = `${ownStack}\nCause code: ${diagnostics.code}`;
  }
}

/** Where stages are nested, the innermost one names the failure. */
export async function runBiometricStage<Result>(
  stage: string,
  work: () => Result | Promise<Result>,
  detail?: string | null,
): Promise<Result> {
  try {
    // The `await` keeps a rejected promise inside this try. Without it the rejection would reach
    // the caller with no stage.
    return await work();
  } catch (failure) {
    throw failure instanceof BiometricOperationError ? failure : new BiometricOperationError(stage, failure, detail);
  }
}

/**
 * The order here is the order in the text. The response body, often the longest, stands last, so
 * the cut at the end of the line takes from it first.
 */
const DETAIL_FIELDS = ['stage', 'errorName', 'httpStatus', 'httpMethod', 'httpPath', 'detail', 'responseBody'] as const;

export function formatBiometricDiagnosticDetail(diagnostics: Partial<BiometricErrorDiagnostics>): string | null {
  // Compared with null and '' and not tested for truth, so that httpStatus 0 stays in the line.
  const present = DETAIL_FIELDS.filter((field) => diagnostics[field] != null && diagnostics[field] !== '');
  const line = present.map((field) => `${field}=${diagnostics[field]}`).join('; ');
  return line.slice(0, MAX_TEXT_LENGTH) || null;
}
