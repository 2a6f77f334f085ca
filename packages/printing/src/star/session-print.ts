import { errorText } from '@brivel/core/values';
import { startPhase } from '../transports/diagnostics';
import { detectedOf, printStarCommand, STAR_PRINT_TIMEOUT_MS } from './print-command';
import { STAR_OPEN_TIMEOUT_MS, timeoutOf, type StarChain, type StarScannerSession } from './star-chain';
import { couldNotOpen, couldNotPrint, isNotOpened } from './star-errors';
import type { StarLanPrintOptions, StarLanPrintResult, StarPayload } from './star.types';

/** The printer serves one connection, and the scanner holds it: so the print goes through it, and leaves it open. */
export function sendScannerSessionReceiptCommand(
  chain: StarChain,
  payload: StarPayload,
  options: StarLanPrintOptions,
  session: StarScannerSession,
): Promise<StarLanPrintResult> {
  const { host, printer } = session;
  const about = { host, reusedScannerSession: true };

  async function ensureOpen(): Promise<void> {
    const opening = { ...about, reusedOpenConnection: session.opened };
    const endPhase = startPhase(options, 'star-open', { ...opening, identifier: host, interfaceType: 'Lan' });
    if (!session.opened) {
      printer.openTimeout = timeoutOf(options.timeoutMs, STAR_OPEN_TIMEOUT_MS);
      await chain.openSession(session).catch((error: unknown) => {
        endPhase('failure', { ...opening, error: errorText(error) });
        throw couldNotOpen(host, error);
      });
    }
    endPhase('success', { ...opening, ...detectedOf(printer) });
  }

  async function print(attempt: 1 | 2): ReturnType<typeof printStarCommand> {
    await ensureOpen();
    printer.printTimeout = timeoutOf(options.printTimeoutMs, STAR_PRINT_TIMEOUT_MS);
    const endPhase = startPhase(options, 'star-print', { ...about, printTimeoutMs: printer.printTimeout, attempt });
    try {
      const spooling = await printStarCommand(chain, printer, payload, options);
      endPhase('success', { ...about, attempt, ...spooling });
      return spooling;
    } catch (error) {
      const willReconnect = attempt === 1 && isNotOpened(error);
      if (isNotOpened(error)) session.opened = false;
      endPhase('failure', { ...about, error: errorText(error), attempt, willReconnect });
      if (willReconnect) return print(2);
      throw couldNotPrint(host, error);
    }
  }

  return session.printQueue(async () => {
    let printed = false;
    try {
      const spooling = await print(1);
      printed = true;
      return { printed, status: null, cleanupErrors: [], ...spooling };
    } finally {
      const endPhase = startPhase(options, 'star-close', { ...about, printed });
      endPhase('success', { ...about, printed, keptOpenForScanner: session.opened });
    }
  });
}
