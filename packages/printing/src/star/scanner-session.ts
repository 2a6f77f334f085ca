import { createWriteChain } from '@brivel/core';
import { errorText } from '@brivel/core/values';
import { LICENSE_GAP_MS } from '@brivel/device';
import { StarScannerPayloadDecoder } from './scanner-decoder';
import { STAR_OPEN_TIMEOUT_MS, starPrinters, type StarChain, type StarScannerSession } from './star-chain';
import type { StarScanCallbacks } from './star.types';

/** A scanner that is set to send no line break has finished when it has been quiet this long. */
const SCAN_FLUSH_MS = 50;

export type StopStarScanner = () => Promise<void>;

/** A step of the chain. There is one session in the app, so this ends the one before, whichever printer that had. */
export async function startStarLanBarcodeScannerSession(
  chain: StarChain,
  address: string,
  callbacks: StarScanCallbacks,
): Promise<StopStarScanner> {
  const host = address.trim();
  if (!host) throw new Error('Star printer IP address is required for the attached scanner.');

  const previous = chain.activeSession();
  if (previous) {
    await endSession(chain, previous);
    chain.assertStarConnectionAvailable();
  }

  const printer = starPrinters().createPrinter(host);
  printer.openTimeout = STAR_OPEN_TIMEOUT_MS;
  const session: StarScannerSession = {
    host,
    printer,
    opened: false,
    opening: null,
    printQueue: createWriteChain(),
    scannerDecoder: new StarScannerPayloadDecoder(),
    scanFlushTimer: undefined,
    onCommunicationError: callbacks.onCommunicationError,
  };
  // Before the open: the printer announces its scanner while it opens.
  chain.attach(session);
  const isActive = () => chain.activeSession() === session;
  listenToScanner(session, callbacks, isActive);

  await chain.openSession(session).catch(async (error: unknown) => {
    await endSession(chain, session);
    throw error;
  });

  return () =>
    chain.queueStarConnectionOperation(async () => {
      if (isActive()) await endSession(chain, session);
    }, true);
}

async function endSession(chain: StarChain, session: StarScannerSession): Promise<void> {
  chain.detach(session);
  await Promise.allSettled([session.opening]);
  await session.printQueue(() => {
    session.opened = false;
    return chain.discardStarPrinter(session.printer);
  });
}

function listenToScanner(session: StarScannerSession, callbacks: StarScanCallbacks, isActive: () => boolean): void {
  const whileActive =
    <Args extends unknown[]>(handle: (...args: Args) => void) =>
    (...args: Args) => {
      if (isActive()) handle(...args);
    };
  const deliver = (scans: readonly string[]) => scans.forEach((scan) => callbacks.onScan(scan));
  const flush = whileActive(() => {
    session.scanFlushTimer = undefined;
    deliver(session.scannerDecoder.flush());
  });

  const delegate = session.printer.inputDeviceDelegate;
  delegate.onDataReceived = whileActive((bytes) => {
    clearTimeout(session.scanFlushTimer);
    deliver(session.scannerDecoder.push(bytes));
    const rest = session.scannerDecoder.mayBecomeLicense() ? LICENSE_GAP_MS : SCAN_FLUSH_MS;
    session.scanFlushTimer = setTimeout(flush, rest);
  });
  delegate.onConnected = whileActive(() => callbacks.onScannerConnected?.());
  delegate.onDisconnected = whileActive(() => callbacks.onScannerDisconnected?.());
  delegate.onCommunicationError = whileActive((error) => callbacks.onCommunicationError?.(errorText(error)));
}
