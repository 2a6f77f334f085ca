import { errorText, isFiniteNumber, textOf, withoutAbsent } from '@brivel/core/values';
import type { StarPrinterStatus } from '@brivel/device';
import type { StarCleanupError } from './star.types';

/** What the printer library said, cut to a size that a failure report can carry. */
export interface NativePrinterSdkError {
  readonly name: string;
  readonly message: string;
  readonly errorCode?: string | number;
  readonly detail?: string;
}

export interface PrintDiagnostic {
  readonly stage: string;
  readonly errorName: string;
  readonly message: string;
  readonly stack?: string;
  readonly diagnosticId?: string;
  readonly sdkError?: NativePrinterSdkError;
}

export class StarLanPrintError extends Error {
  override readonly name = 'StarLanPrintError';
  readonly phase: 'build-bytes' | 'star-open' | 'star-print';
  readonly status: StarPrinterStatus | null = null;
  readonly sdkError: NativePrinterSdkError | undefined;
  cleanupErrors: readonly StarCleanupError[] = [];

  constructor(message: string, phase: StarLanPrintError['phase'], cause?: unknown) {
    super(message);
    this.phase = phase;
    this.sdkError = nativePrinterSdkError(cause);
    if (cause instanceof Error && cause.stack) {
      this.stack = `${this.stack ?? `${this.name}: ${message}`}\nCaused by: ${cause.stack}`;
    }
  }
}

export const couldNotOpen = (host: string, cause: unknown) =>
  new StarLanPrintError(`StarIO10 could not open ${host}: ${errorText(cause)}`, 'star-open', cause);

export const couldNotPrint = (host: string, cause: unknown) =>
  new StarLanPrintError(`StarIO10 could not print to ${host}: ${errorText(cause)}`, 'star-print', cause);

function member(value: unknown, name: string): unknown {
  try {
    return typeof value === 'object' && value !== null ? Reflect.get(value, name) : undefined;
  } catch {
    // A native error's getter may throw; the failure is still worth describing without that member.
    return undefined;
  }
}

const cut = (value: unknown, length = Infinity) => (typeof value === 'string' ? value.slice(0, length) : undefined);

export function nativePrinterSdkError(error: unknown): NativePrinterSdkError | undefined {
  if (typeof error !== 'object' || error === null) return undefined;
  const code = member(error, 'errorCode') ?? member(error, 'code');
  return withoutAbsent({
    name: cut(member(error, 'name'), 120) ?? 'Error',
    message: cut(member(error, 'message'), 2000) ?? 'Printer SDK error',
    errorCode: isFiniteNumber(code) ? code : cut(code, 120),
    detail: cut(member(error, 'detail') ?? member(error, 'errorDetail'), 2000),
  });
}

export function errorSnapshot(error: unknown): { name: string; message: string; stack?: string } {
  return withoutAbsent({
    name: cut(member(error, 'name')) ?? 'Error',
    message: cut(member(error, 'message')) ?? textOf(error ?? 'Unknown printer error'),
    stack: cut(member(error, 'stack')),
  });
}

export function describeNativePrintFailure(error: unknown, stage: string, diagnosticId?: string): PrintDiagnostic {
  const { name, message, stack } = errorSnapshot(error);
  const sdkError = nativePrinterSdkError(member(error, 'sdkError'));
  return withoutAbsent({ stage, errorName: name, message, stack, diagnosticId, sdkError });
}

/** The connection was lost before the call, so nothing was sent and trying again can't print twice. */
export function isNotOpened(error: unknown): boolean {
  const { name, message } = errorSnapshot(error);
  return name === 'StarIO10InvalidOperationError' && /^not opened\.?$/i.test(message.trim());
}

export function spoolerIsUnavailable(error: unknown): boolean {
  const { name, message } = errorSnapshot(error);
  return (
    name === 'StarIO10UnsupportedModelError' ||
    member(error, 'errorCode') === 3000 ||
    /spooler\s+(?:is\s+)?(?:off|disabled)|not supported model|unsupported model/i.test(message)
  );
}
