import { errorText } from '@brivel/core/values';
import { device } from '@brivel/device';

export type PrintPhase = 'build-bytes' | 'tcp-connect' | 'tcp-write' | 'star-open' | 'star-print' | 'star-close';
type Details = Readonly<Record<string, unknown>>;

export interface PrintDiagnosticEvent {
  readonly phase: PrintPhase;
  readonly state: 'start' | 'success' | 'failure';
  readonly timestamp: number;
  /** Since the phase's start. */
  readonly durationMs?: number;
  readonly details: Details;
}

/** How a caller follows one print. */
export interface PrintObserver {
  /** Goes into log lines and the names of Star jobs. */
  readonly diagnosticId?: string;
  readonly onDiagnostic?: (event: PrintDiagnosticEvent) => void;
}

export type EndPhase = (state: 'success' | 'failure', details: Details) => void;

export function logPrint(level: 'info' | 'warn', diagnosticId: string | undefined, what: string, details: Details) {
  device.log[level](`[BrivelPrint][${diagnosticId || 'local'}] ${what} ${JSON.stringify(details)}`);
}

function emitDiagnostic({ diagnosticId, onDiagnostic }: PrintObserver, event: PrintDiagnosticEvent): void {
  try {
    onDiagnostic?.(event);
  } catch (error) {
    // A faulty observer must not turn a receipt that came out into a failure, which someone would print again.
    logPrint('warn', diagnosticId, 'diagnostic-callback-failed', { error: errorText(error) });
  }
}

/** Tells the observer that a phase has started, and gives the way to tell how it ended. */
export function startPhase(observer: PrintObserver, phase: PrintPhase, details: Details): EndPhase {
  const startedAt = device.clock.now();
  emitDiagnostic(observer, { phase, state: 'start', timestamp: startedAt, details });
  return (state, endDetails) => {
    const timestamp = device.clock.now();
    emitDiagnostic(observer, { phase, state, timestamp, durationMs: timestamp - startedAt, details: endDetails });
  };
}
