import { isLocalDemoActive } from '@brivel/core';
import { errorText } from '@brivel/core/values';
import type { StarDocument } from '@brivel/device';
import type { EscPosTextOptions } from '@brivel/receipts';
import type { StarLabelDocument } from '../labels/star-label-document';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { startPhase } from '../transports/diagnostics';
import { sendFreshStarLanReceiptCommand } from './fresh-print';
import { startStarLanBarcodeScannerSession, type StopStarScanner } from './scanner-session';
import { sendScannerSessionReceiptCommand } from './session-print';
import { createStarChain, starPrinters } from './star-chain';
import {
  STAR_DRAWER_DOCUMENT,
  starCannabisLabelDocument,
  starDocumentOfLabel,
  starReceiptDocument,
} from './star-documents';
import { StarLanPrintError } from './star-errors';
import { readStarStatus } from './star-probe';
import type {
  StarCannabisLabel,
  StarLanPrintOptions,
  StarLanPrintResult,
  StarPayload,
  StarProbeResult,
  StarScanCallbacks,
} from './star.types';

const PRINTED_IN_DEMO: StarLanPrintResult = { printed: true, status: null, cleanupErrors: [] };

const commandOf = async (document: StarDocument) => starPrinters().buildCommand(document);

async function buildStarXpandReceiptCommand(
  text: string,
  textOptions: EscPosTextOptions,
  options: StarLanPrintOptions,
) {
  const about = { host: options.host.trim(), format: 'StarXpand' };
  const endPhase = startPhase(options, 'build-bytes', about);
  try {
    const command = await commandOf(starReceiptDocument(text, textOptions));
    endPhase('success', { ...about, commandLength: command.length });
    return command;
  } catch (error) {
    const reason = errorText(error);
    endPhase('failure', { ...about, error: reason });
    throw new StarLanPrintError(`StarIO10 could not build the receipt command: ${reason}`, 'build-bytes', error);
  }
}

/** Star printers on the network. A document is built before it takes its turn, so a faulty one holds up nobody. */
export function createStarLan() {
  const chain = createStarChain();
  const inTurn = chain.queueStarConnectionOperation;

  /** Only inside a step of the chain. */
  async function sendActiveStarLanReceiptCommand(payload: StarPayload, options: StarLanPrintOptions) {
    if (isLocalDemoActive()) return PRINTED_IN_DEMO;
    await Promise.allSettled([chain.sessionAt(options.host)?.opening]);
    const session = chain.sessionAt(options.host);
    return session
      ? sendScannerSessionReceiptCommand(chain, payload, options, session)
      : sendFreshStarLanReceiptCommand(chain, payload, options);
  }

  const print = (payload: StarPayload, options: StarLanPrintOptions): Promise<StarLanPrintResult> =>
    inTurn(() => sendActiveStarLanReceiptCommand(payload, options));

  return {
    printStarLanRawData: (bytes: Uint8Array, options: StarLanPrintOptions) => print(Uint8Array.from(bytes), options),

    printStarLanReceipt: async (text: string, textOptions: EscPosTextOptions, options: StarLanPrintOptions) =>
      isLocalDemoActive()
        ? PRINTED_IN_DEMO
        : print(await buildStarXpandReceiptCommand(text, textOptions, options), options),

    printStarLabelDocument: async (label: StarLabelDocument, copies: number, options: StarLanPrintOptions) => {
      // A demo refuses a faulty label too.
      const document = starDocumentOfLabel(label, copies);
      return isLocalDemoActive() ? PRINTED_IN_DEMO : print(await commandOf(document), options);
    },

    printStarLanCannabisLabel: async (label: StarCannabisLabel, copies: number, options: StarLanPrintOptions) =>
      isLocalDemoActive() ? PRINTED_IN_DEMO : print(await commandOf(starCannabisLabelDocument(label, copies)), options),

    openStarLanDrawer: async (options: StarLanPrintOptions): Promise<void> => {
      if (!isLocalDemoActive()) await print(await commandOf(STAR_DRAWER_DOCUMENT), options);
    },

    /** A printer that the scanner holds would not take a second connection, so its bytes go through the session. */
    sendStarLanRawDataOrTcp: (
      bytes: Uint8Array,
      options: StarLanPrintOptions & { readonly tcpPort: number },
      sendPlain: (bytes: Uint8Array) => Promise<void>,
    ): Promise<void> =>
      inTurn(async () => {
        const isHeld = options.tcpPort === DEFAULT_PRINTER_PORT && chain.sessionAt(options.host);
        await (isHeld ? sendActiveStarLanReceiptCommand(bytes, options) : sendPlain(bytes));
      }),

    /** Null when the scanner doesn't hold this printer and no connection may be made for the check. */
    probeStarLanPrinter: async (host: string, allowFresh = true): Promise<StarProbeResult | null> =>
      isLocalDemoActive()
        ? { ok: true, connectionAttempted: false, message: 'Simulated demo printer.' }
        : inTurn(() => readStarStatus(chain, host.trim(), allowFresh)),

    startStarLanBarcodeScanner: async (host: string, callbacks: StarScanCallbacks): Promise<StopStarScanner> =>
      isLocalDemoActive() ? async () => {} : inTurn(() => startStarLanBarcodeScannerSession(chain, host, callbacks)),
  };
}

export const {
  printStarLanRawData,
  printStarLanReceipt,
  printStarLabelDocument,
  printStarLanCannabisLabel,
  openStarLanDrawer,
  sendStarLanRawDataOrTcp,
  probeStarLanPrinter,
  startStarLanBarcodeScanner,
} = createStarLan();
