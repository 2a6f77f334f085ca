import type { EscPosTextOptions } from '@brivel/receipts';
import type { PrintAttemptResult } from '../queue/queue.types';
import type { ReceiptPrintRetryTarget } from '../transports/transport.types';
import type { PrintJobRequest } from './service.types';

/** One request, made ready for its printers. */
export interface PreparedJob {
  readonly request: PrintJobRequest;
  readonly text: string;
  readonly options: EscPosTextOptions;
  readonly reportFailure: (message: string, context: object) => void;
}

/** Where a job goes, and the way to send it there. */
export interface Delivery {
  readonly printerId: string;
  readonly retryTargets: readonly ReceiptPrintRetryTarget[];
  readonly run: () => Promise<PrintAttemptResult>;
}

/** A printer that can't be reached from this device has no retry target, so places are counted without it. */
export function listRetryTargets<Printer>(candidates: readonly (readonly [Printer, ReceiptPrintRetryTarget | null])[]) {
  const listed = candidates.flatMap(([printer, target]) => (target ? [{ printer, target }] : []));
  return {
    retryTargets: listed.map(({ target }) => target),
    indexesOf: (printed: readonly Printer[]): number[] =>
      listed.flatMap(({ printer }, index) => (printed.includes(printer) ? [index] : [])),
  };
}

export function sentMessage(opening: string, printed: number, failed: readonly string[]): string {
  return `${opening} ${printed} printer(s)${failed.length > 0 ? `; failed: ${failed.join(', ')}` : ''}.`;
}
