import type { StarPrinter } from '@brivel/device';
import { STAR_NATIVE_RESPONSE_GRACE_MS, type StarChain } from './star-chain';
import { spoolerIsUnavailable } from './star-errors';
import type { StarLanPrintOptions, StarPayload } from './star.types';

export const STAR_PRINT_TIMEOUT_MS = 30_000;
const STAR_SPOOL_JOB_TIMEOUT_SECONDS = 60;

const sharedPrinterTimeoutMessage = (printTimeout: number) =>
  `StarIO10 print timed out after ${printTimeout}ms. The printer may be held by another tablet or desktop. ` +
  'Enable the printer-hosted scanner on only one Brivel device; enable the Star printer spooler for simultaneous terminals.';

/** Documents go through the printer's spooler where it has one, so that several registers can share it. */
export async function printStarCommand(
  chain: StarChain,
  printer: StarPrinter,
  payload: StarPayload,
  { diagnosticId }: StarLanPrintOptions,
): Promise<{ spooled: boolean; spoolJobId?: number }> {
  const guarded = <Result>(call: () => Promise<Result>) =>
    chain.runStarNativeOperation(printer, call, {
      timeoutMs: printer.printTimeout + STAR_NATIVE_RESPONSE_GRACE_MS,
      message: sharedPrinterTimeoutMessage(printer.printTimeout),
    });

  if (typeof payload !== 'string') {
    await guarded(() => printer.printRawData(payload));
    return { spooled: false };
  }

  const note = `Brivel ${diagnosticId || 'print'}`.slice(0, 64);
  // A spooler that retried by itself would print a job that we have reported as failed.
  const spool = { isRetryEnabled: false, timeoutSeconds: STAR_SPOOL_JOB_TIMEOUT_SECONDS, note };
  try {
    return { spooled: true, spoolJobId: await guarded(() => printer.print(payload, spool)) };
  } catch (error) {
    if (!spoolerIsUnavailable(error)) throw error;
    await guarded(() => printer.print(payload));
    return { spooled: false };
  }
}

export const detectedOf = ({ information }: StarPrinter) => ({
  detectedModel: information?.model,
  detectedEmulation: information?.emulation,
});
