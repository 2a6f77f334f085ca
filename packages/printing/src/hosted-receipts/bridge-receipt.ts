import { asRecord, isWholeBetween, trimmedText } from '@brivel/core/values';
import type { PrinterProtocol } from '@brivel/receipts';
import { NO_ATTACHED_PRINTER, receiptSettingsForNativeTarget } from '../receipt-run/receipt-settings';
import type { ReceiptPrintRun } from '../receipt-run/run.types';
import type { NativePrinterTarget } from '../settings/printer.types';
import type { PrinterProfile, PrintTemplateProvenance } from '../templates/template.types';
import { decodePrintBase64 } from '../transports/print-base64';
import { isPrinterBase64 } from './strict-base64';

/** A receipt that the hosted register rendered through the station's template, for a printer that it names. */
export interface RenderedBridgeReceipt {
  readonly bridgeVersion: 1;
  readonly protocol: PrinterProtocol | 'airprint';
  readonly profile: PrinterProfile;
  readonly provenance: PrintTemplateProvenance;
  /** Not for AirPrint. */
  readonly base64?: string;
  /** Not for AirPrint. */
  readonly printerTarget?: NativePrinterTarget;
  /** For AirPrint. */
  readonly html?: string;
  readonly plainText: string;
  readonly isTestPrint?: boolean;
  readonly orderId?: number | null;
}

const MAX_HTML_CHARACTERS = 12_582_912;
const AIRPRINT_ONLY = { tcpHost: null, ...NO_ATTACHED_PRINTER, iosAirPrint: true, rawProtocol: 'escpos' } as const;

const isSha256 = (value: unknown) => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);

function isSoundProfile(profile: unknown, protocol: unknown): boolean {
  const { protocol: own, dpi, widthDots, heightDots, supportsRaster } = asRecord(profile);
  const hasSoundSize = isWholeBetween(widthDots, 128, 2400) && isWholeBetween(heightDots, 128, 8000);
  return own === protocol && (dpi === 203 || dpi === 300) && hasSoundSize && supportsRaster === true;
}

function isSoundProvenance(provenance: unknown): boolean {
  const { setupId, revisionId, checksum, renderer, assetHashes } = asRecord(provenance);
  return (
    Boolean(setupId && revisionId) &&
    isSha256(checksum) &&
    (renderer === 'structured-v1' || renderer === 'legacy-v1') &&
    Array.isArray(assetHashes) &&
    assetHashes.every(isSha256)
  );
}

export function validateRenderedReceipt(receipt: unknown): asserts receipt is RenderedBridgeReceipt {
  const { bridgeVersion, protocol, profile, provenance, base64, printerTarget, html } = asRecord(receipt);
  const isKnown = bridgeVersion === 1 && (protocol === 'escpos' || protocol === 'starline' || protocol === 'airprint');
  if (!isKnown || !isSoundProfile(profile, protocol) || !isSoundProvenance(provenance)) {
    throw new Error('Unsupported rendered receipt version or missing printer profile/provenance.');
  }
  if (protocol === 'airprint') {
    if (typeof html === 'string' && isWholeBetween(html.length, 1, MAX_HTML_CHARACTERS)) return;
    throw new Error('Rendered AirPrint receipt requires self-contained HTML.');
  }
  if (!isPrinterBase64(base64)) throw new Error('Invalid rendered printer bytes.');
  const { host, port, rawProtocol } = asRecord(printerTarget);
  if (typeof host !== 'string' || !trimmedText(host) || !isWholeBetween(port, 1, 65_535) || rawProtocol !== protocol) {
    throw new Error('Rendered receipt printer protocol mismatch.');
  }
}

export function bridgeReceiptRun(receipt: RenderedBridgeReceipt, diagnosticId: string): ReceiptPrintRun {
  const { protocol, base64, html, provenance } = receipt;
  const isTestPrint = receipt.isTestPrint === true;
  return {
    plainText: receipt.plainText,
    escOptions: { openDrawer: false },
    source: isTestPrint ? 'settings-test-receipt-print' : 'native-post-checkout-print',
    isTestPrint,
    orderId: receipt.orderId,
    diagnosticId,
    settingsOverrides: protocol === 'airprint' ? AIRPRINT_ONLY : receiptSettingsForNativeTarget(receipt.printerTarget),
    renderedPayload: {
      protocol: protocol === 'airprint' ? 'escpos' : protocol,
      bytes: base64 ? decodePrintBase64(base64) : undefined,
      html,
      provenance,
    },
    queue: { idempotencyKey: `rendered-receipt:${diagnosticId}` },
  };
}
