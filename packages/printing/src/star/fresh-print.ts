import { errorText } from '@brivel/core/values';
import type { StarPrinter } from '@brivel/device';
import { logPrint, startPhase } from '../transports/diagnostics';
import { detectedOf, printStarCommand, STAR_PRINT_TIMEOUT_MS } from './print-command';
import { STAR_OPEN_TIMEOUT_MS, STAR_STATUS_TIMEOUT_MS, starPrinters, timeoutOf, type StarChain } from './star-chain';
import { couldNotOpen, couldNotPrint, errorSnapshot, StarLanPrintError } from './star-errors';
import type { StarCleanupError, StarLanPrintOptions, StarLanPrintResult, StarPayload } from './star.types';

/** Opens, prints and lets go, so that the printer is free for other registers between prints. */
export async function sendFreshStarLanReceiptCommand(
  chain: StarChain,
  payload: StarPayload,
  options: StarLanPrintOptions,
): Promise<StarLanPrintResult> {
  const host = options.host.trim();
  const printer = createPrinter(host, options);
  let opened = false;

  async function open(): Promise<void> {
    const endPhase = startPhase(options, 'star-open', {
      host,
      identifier: host,
      interfaceType: 'Lan',
      autoSwitchInterface: false,
      openTimeoutMs: printer.openTimeout,
    });
    await chain.openStarPrinter(printer).catch((error: unknown) => {
      endPhase('failure', { host, error: errorText(error) });
      throw couldNotOpen(host, error);
    });
    opened = true;
    endPhase('success', { host, ...detectedOf(printer) });
  }

  async function print() {
    const endPhase = startPhase(options, 'star-print', { host, printTimeoutMs: printer.printTimeout });
    const spooling = await printStarCommand(chain, printer, payload, options).catch((error: unknown) => {
      endPhase('failure', { host, error: errorText(error) });
      throw couldNotPrint(host, error);
    });
    endPhase('success', { host, ...spooling });
    logPrint('info', options.diagnosticId, 'stario10-print-complete', { host });
    return spooling;
  }

  /** Never fails: a receipt that came out must not be reported as lost because the connection closed badly. */
  async function release(printed: boolean): Promise<StarCleanupError[]> {
    const timeoutMs = timeoutOf(options.statusTimeoutMs, STAR_STATUS_TIMEOUT_MS);
    const endPhase = startPhase(options, 'star-close', { host, opened, printed });
    const cleanupErrors: StarCleanupError[] = [];
    const noteAs = (operation: StarCleanupError['operation']) => (error: unknown) =>
      cleanupErrors.push({ operation, ...errorSnapshot(error) });

    if (opened && !chain.isParked(printer)) {
      const message = `StarIO10 close timed out after ${timeoutMs}ms`;
      await chain.runStarNativeOperation(printer, () => printer.close(), { timeoutMs, message }).catch(noteAs('close'));
    }
    await chain.disposeStarPrinter(printer, timeoutMs).catch(noteAs('dispose'));

    const cleanupDeferred = chain.isParked(printer);
    const state = cleanupErrors.length > 0 || cleanupDeferred ? 'failure' : 'success';
    endPhase(state, { host, opened, printed, cleanupErrors, cleanupDeferred });
    return cleanupErrors;
  }

  const spooling = await open()
    .then(print)
    .catch(async (error: unknown) => {
      const cleanupErrors = await release(false);
      if (error instanceof StarLanPrintError) error.cleanupErrors = cleanupErrors;
      throw error;
    });
  return { printed: true, status: null, cleanupErrors: await release(true), ...spooling };
}

function createPrinter(host: string, options: StarLanPrintOptions): StarPrinter {
  if (!host) throw new StarLanPrintError('Star printer IP address is required.', 'star-open');
  try {
    const printer = starPrinters().createPrinter(host);
    printer.openTimeout = timeoutOf(options.timeoutMs, STAR_OPEN_TIMEOUT_MS);
    printer.printTimeout = timeoutOf(options.printTimeoutMs, STAR_PRINT_TIMEOUT_MS);
    return printer;
  } catch (error) {
    throw couldNotOpen(host, error);
  }
}
