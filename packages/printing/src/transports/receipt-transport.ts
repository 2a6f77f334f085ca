/*
 * Prints receipts in two ways: on the one printer that the transport choice ranks first, or on
 * every usable printer in turn. The single print settles the protocol, lets chooseTransport pick,
 * then either hands a document, bytes or text to a Star printer or builds bytes and sends them to
 * the target. It throws on failure, whereas printing to all records each printer's outcome and
 * goes on. Both answer a local demo before building or sending anything.
 */
import { isLocalDemoActive } from '@brivel/core';
import { errorText } from '@brivel/core/values';
import { buildEscPosFromPlainText, type EscPosTextOptions } from '@brivel/receipts';
import { printStarLabelDocument, printStarLanRawData, printStarLanReceipt, type StarLanPrintOptions } from '../star';
import { sendToBluetoothPrinter, sendToBuiltInPrinter, sendToUsbPrinter } from './attached-printers';
import { startPhase } from './diagnostics';
import { sendTcpBuffer } from './raw-tcp';
import {
  chooseTransport,
  effectiveProtocol,
  isStarPrinter,
  NOTHING_IGNORED,
  usableByteTargets,
  type ByteTarget,
} from './transport-choice';
import type {
  ByteTargetResult,
  ByteTargetsResult,
  ReceiptTransportConfig,
  ReceiptTransportResult,
} from './transport.types';

/** Sends one receipt to the one printer that ranks first. Throws when it fails. */
export async function transportEscPosReceipt(
  text: string,
  textOptions: EscPosTextOptions,
  config: ReceiptTransportConfig,
): Promise<ReceiptTransportResult> {
  if (isLocalDemoActive()) {
    return {
      selection: { kind: 'raw-tcp-9100', reason: 'Simulated demo transport', ...NOTHING_IGNORED },
      printed: true,
    };
  }
  const protocol = effectiveProtocol(config, textOptions);
  // The settled protocol goes back into the options, so that the choice of printer and the
  // building of the bytes cannot disagree.
  const options = { ...textOptions, protocol };
  const { selection, target } = chooseTransport(protocol, config);
  // Checked before the Star branch too, so a Star document does not make up for missing bytes. An
  // empty byte array counts as present.
  if (config.renderedHtml && !config.rawBytes) {
    throw new Error('This rendered receipt requires printer-ready bytes for the selected transport.');
  }

  // chooseTransport pairs this selection with a TCP target; testing the target's kind as well lets
  // the compiler see its host.
  if (selection.kind === 'star-io10-lan' && target?.kind === 'tcp') {
    const star = await printOnStar(target.host, text, options, config);
    return { selection, printed: star.printed, star };
  }

  // Bytes come before the check for a target, so a text that cannot be built fails with its own
  // error even when no printer is set up.
  const bytes = buildBytes(text, options, config);
  if (!target) {
    throw new Error(
      'Configure a built-in printer, USB VID/PID, Bluetooth printer, or TCP host in Settings -> Printers.',
    );
  }
  await sendBytes(target, bytes, config);
  return { selection, printed: true };
}

/** Sends the same bytes to every printer, one after another. A printer that fails is a result, and the next is tried. */
export async function transportEscPosToAllByteTargets(
  text: string,
  options: EscPosTextOptions,
  config: ReceiptTransportConfig,
): Promise<ByteTargetsResult> {
  // A demo counts 1 success from 0 attempts, so the difference of the two is no count of failures.
  if (isLocalDemoActive()) return { attempted: 0, succeeded: 1, results: [{ kind: 'tcp', success: true }] };
  // Built outside the loop's try: a failure here rejects the whole call instead of becoming one
  // result per printer.
  const bytes = config.rawBytes ?? buildEscPosFromPlainText(text, options);

  const results: ByteTargetResult[] = [];
  for (const target of usableByteTargets(config)) {
    try {
      if (target.kind === 'tcp' && isStarPrinter(options.protocol, config.receiptNetworkModel)) {
        await printStarLanRawData(bytes, starOptions(target.host, config));
      } else {
        await sendBytes(target, bytes, { timeoutMs: config.timeoutMs, diagnosticId: config.diagnosticId });
      }
      results.push({ kind: target.kind, success: true });
    } catch (error) {
      results.push({ kind: target.kind, success: false, error: errorText(error) });
    }
  }
  // Each target adds exactly one result, so a failed USB printer and a working network one give 2
  // attempted and 1 succeeded; with no usable printer both counts are 0.
  return { attempted: results.length, succeeded: results.filter(({ success }) => success).length, results };
}

function starOptions(host: string, config: ReceiptTransportConfig): StarLanPrintOptions {
  const { timeoutMs, diagnosticId, onDiagnostic } = config;
  return { host, timeoutMs, diagnosticId, onDiagnostic };
}

function printOnStar(host: string, text: string, options: EscPosTextOptions, config: ReceiptTransportConfig) {
  const star = starOptions(host, config);
  if (config.starDocument) return printStarLabelDocument(config.starDocument, 1, star);
  return config.rawBytes ? printStarLanRawData(config.rawBytes, star) : printStarLanReceipt(text, options, star);
}

function buildBytes(text: string, options: EscPosTextOptions, config: ReceiptTransportConfig): Uint8Array {
  const { protocol } = options;
  const endPhase = startPhase(config, 'build-bytes', { protocol });
  try {
    const bytes = config.rawBytes ?? buildEscPosFromPlainText(text, options);
    endPhase('success', { protocol, byteLength: bytes.byteLength });
    return bytes;
  } catch (error) {
    endPhase('failure', { protocol, error: errorText(error) });
    throw error;
  }
}

function sendBytes(target: ByteTarget, bytes: Uint8Array, config: ReceiptTransportConfig): Promise<void> {
  switch (target.kind) {
    case 'usb':
      return sendToUsbPrinter(target, bytes);
    case 'bluetooth':
      return sendToBluetoothPrinter(target.address, bytes);
    case 'builtIn':
      return sendToBuiltInPrinter(target.provider, bytes);
    case 'tcp':
      return sendTcpBuffer(target.host, target.port, bytes, config.timeoutMs, config.diagnosticId, config.onDiagnostic);
  }
}
