import type { StarPrinter, StarPrinterStatus } from '@brivel/device';
import {
  STAR_NATIVE_RESPONSE_GRACE_MS,
  STAR_OPEN_TIMEOUT_MS,
  STAR_STATUS_TIMEOUT_MS,
  starPrinters,
  type StarChain,
} from './star-chain';
import { isNotOpened } from './star-errors';
import type { StarProbeResult } from './star.types';

const UNCONFIRMED: StarProbeResult = {
  ok: false,
  connectionAttempted: false,
  message:
    'The Star printer status could not be confirmed. Try a test customer receipt; this check did not mark the printer offline.',
};

function statusMessage({ coverOpen, paperEmpty, hasError }: StarPrinterStatus): string {
  if (coverOpen) return 'Star printer connected. Close its cover before printing.';
  if (paperEmpty) return 'Star printer connected. Load receipt paper before printing.';
  if (hasError) return 'Star printer connected, but reports an error. Check its indicator lights.';
  return 'Star printer connected. No receipt was printed.';
}

/** A step of the chain. */
export async function readStarStatus(
  chain: StarChain,
  host: string,
  allowFresh: boolean,
): Promise<StarProbeResult | null> {
  const session = chain.sessionAt(host);
  if (!session && !allowFresh) return null;
  if (!host) return { ok: false, connectionAttempted: false, message: 'Set the printer IP address first.' };

  const printer = session?.printer ?? starPrinters().createPrinter(host);
  printer.openTimeout = STAR_OPEN_TIMEOUT_MS;
  printer.getStatusTimeout = STAR_STATUS_TIMEOUT_MS;

  async function pass(mayReopen: boolean): Promise<StarProbeResult> {
    try {
      if (!session) await chain.openStarPrinter(printer);
      else if (!session.opened) await chain.openSession(session);
    } catch {
      // Whatever the library says, these are the things to check.
      const message = `Cannot connect to the Star printer at ${host}. Check its power, Ethernet cable and IP address, then retry.`;
      return { ok: false, connectionAttempted: true, message };
    }
    try {
      return { ok: true, connectionAttempted: true, message: statusMessage(await getStatus(chain, printer)) };
    } catch (error) {
      if (!isNotOpened(error)) return UNCONFIRMED;
      if (session) session.opened = false;
      return mayReopen ? pass(false) : UNCONFIRMED;
    }
  }

  const result = await pass(true);
  if (!session) await chain.discardStarPrinter(printer);
  return result;
}

function getStatus(chain: StarChain, printer: StarPrinter): Promise<StarPrinterStatus> {
  return chain.runStarNativeOperation(printer, () => printer.getStatus(), {
    timeoutMs: STAR_STATUS_TIMEOUT_MS + STAR_NATIVE_RESPONSE_GRACE_MS,
    message: 'StarIO10 status timed out.',
  });
}
