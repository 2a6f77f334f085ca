import { createWriteChain, type WriteChain } from '@brivel/core';
import { errorText } from '@brivel/core/values';
import { device, type StarPrinter, type StarPrinters } from '@brivel/device';
import { logPrint } from '../transports/diagnostics';
import type { StarScannerPayloadDecoder } from './scanner-decoder';
import { StarLanPrintError } from './star-errors';

export const STAR_OPEN_TIMEOUT_MS = 12_000;
export const STAR_STATUS_TIMEOUT_MS = 5000;
/** Our own timers run this much longer than the library's, whose error says more. */
export const STAR_NATIVE_RESPONSE_GRACE_MS = 2000;

export const timeoutOf = (wanted: number | undefined, usual: number): number => Math.max(1000, wanted || usual);

/** The connection that is held open for the scanner on a printer. */
export interface StarScannerSession {
  readonly host: string;
  readonly printer: StarPrinter;
  opened: boolean;
  opening: Promise<void> | null;
  readonly printQueue: WriteChain;
  readonly scannerDecoder: StarScannerPayloadDecoder;
  scanFlushTimer: ReturnType<typeof setTimeout> | undefined;
  readonly onCommunicationError: ((message: string) => void) | undefined;
}

interface Guard {
  readonly timeoutMs: number;
  readonly message: string;
  readonly skipDispose?: boolean;
}

export function starPrinters(): StarPrinters {
  if (!device.starPrinters) throw new Error('Star network printing is not available in this build.');
  return device.starPrinters;
}

/**
 * All network printing of the app takes turns here. A native call that never answers can't be cancelled, and may still
 * hold the printer or print: its printer is parked, and nothing else starts until the call has ended after all.
 */
export function createStarChain() {
  const starOperationChain = createWriteChain();
  const pendingStarCleanups = new Set<StarPrinter>();
  let activeScannerSession: StarScannerSession | null = null;

  function assertStarConnectionAvailable(): void {
    if (pendingStarCleanups.size === 0) return;
    throw new StarLanPrintError(
      'A previous Star printer connection is still finishing. Wait a moment and retry. If this continues, fully close and reopen Brivel.',
      'star-open',
    );
  }

  /** Only what lets go of a printer may `bypass` a parked one. */
  function queueStarConnectionOperation<Result>(operation: () => Promise<Result>, bypass = false): Promise<Result> {
    return starOperationChain(async () => {
      if (!bypass) assertStarConnectionAvailable();
      return operation();
    });
  }

  function detach(session: StarScannerSession): void {
    if (activeScannerSession === session) activeScannerSession = null;
    session.opened = false;
    clearTimeout(session.scanFlushTimer);
    session.scanFlushTimer = undefined;
    session.scannerDecoder.reset();
  }

  async function park(printer: StarPrinter, lateCall: Promise<unknown>, { skipDispose }: Guard): Promise<void> {
    pendingStarCleanups.add(printer);
    // The caller has been told of the time-out; how the call and the release end is of use to nobody.
    await Promise.allSettled([lateCall]);
    if (!skipDispose) await Promise.allSettled([printer.dispose()]);
    pendingStarCleanups.delete(printer);
  }

  function runStarNativeOperation<Result>(printer: StarPrinter, call: () => Promise<Result>, guard: Guard) {
    return new Promise<Result>((resolve, reject) => {
      const running = call();
      const timer = setTimeout(() => {
        const session = activeScannerSession?.printer === printer ? activeScannerSession : null;
        if (session) detach(session);
        void park(printer, running, guard);
        reject(new Error(guard.message));
        try {
          session?.onCommunicationError?.(guard.message);
        } catch (error) {
          logPrint('warn', undefined, 'scanner-callback-failed', { error: errorText(error) });
        }
      }, guard.timeoutMs);
      running.finally(() => clearTimeout(timer)).then(resolve, reject);
    });
  }

  function openStarPrinter(printer: StarPrinter): Promise<void> {
    const { openTimeout } = printer;
    return runStarNativeOperation(printer, () => printer.open(), {
      timeoutMs: openTimeout + STAR_NATIVE_RESPONSE_GRACE_MS,
      message: `StarIO10 open timed out after ${openTimeout}ms (native response grace ${STAR_NATIVE_RESPONSE_GRACE_MS}ms)`,
    });
  }

  /** Opens the session's printer, or joins the open that is under way. */
  async function openSession(session: StarScannerSession): Promise<void> {
    try {
      await (session.opening ??= openStarPrinter(session.printer));
      session.opened = true;
    } finally {
      session.opening = null;
    }
  }

  /** A parked printer is left to its cleanup. */
  async function disposeStarPrinter(printer: StarPrinter, timeoutMs = STAR_STATUS_TIMEOUT_MS): Promise<void> {
    if (pendingStarCleanups.has(printer)) return;
    const message = `StarIO10 dispose timed out after ${timeoutMs}ms`;
    await runStarNativeOperation(printer, () => printer.dispose(), { timeoutMs, message, skipDispose: true });
  }

  return {
    queueStarConnectionOperation,
    assertStarConnectionAvailable,
    runStarNativeOperation,
    openStarPrinter,
    openSession,
    disposeStarPrinter,
    /** For a printer that is given up whether or not it lets go. */
    discardStarPrinter: (printer: StarPrinter): Promise<void> =>
      disposeStarPrinter(printer).catch((error: unknown) =>
        logPrint('warn', undefined, 'star-dispose-failed', { error: errorText(error) }),
      ),
    isParked: (printer: StarPrinter): boolean => pendingStarCleanups.has(printer),
    activeSession: (): StarScannerSession | null => activeScannerSession,
    sessionAt: (host: string): StarScannerSession | null =>
      activeScannerSession?.host === host.trim() ? activeScannerSession : null,
    attach(session: StarScannerSession): void {
      activeScannerSession = session;
    },
    detach,
  };
}

export type StarChain = ReturnType<typeof createStarChain>;
