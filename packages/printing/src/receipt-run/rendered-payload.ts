import { withoutAbsent } from '@brivel/core/values';
import type { PrinterProtocol } from '@brivel/receipts';
import type { ReceiptTransportConfig } from '../transports/transport.types';
import type { ReceiptPrintRun, RenderedReceiptPayload } from './run.types';

/** A job may wait its turn; what the caller does to its own payload meanwhile must not reach the paper. */
export function copyRenderedPayload(payload: RenderedReceiptPayload): RenderedReceiptPayload {
  const { bytes, provenance } = payload;
  return {
    ...payload,
    bytes: bytes && Uint8Array.from(bytes),
    provenance: provenance && { ...provenance, assetHashes: [...provenance.assetHashes] },
  };
}

/** What the transport sends in place of the text. Throws for a payload that this printer must not get. */
export function renderedExtras(run: ReceiptPrintRun, protocol: PrinterProtocol): ReceiptTransportConfig {
  const payload = run.renderedPayload;
  if (!payload) return {};
  if (run.openDrawer || run.escOptions.openDrawer) {
    throw new Error('Rendered template receipts cannot contain drawer commands. Open the drawer separately.');
  }
  if (payload.protocol !== protocol) throw new Error('Rendered receipt protocol does not match the selected printer.');
  if (!payload.bytes?.length) throw new Error('Rendered receipt is missing the payload required by this printer.');
  const { bytes, html, starDocument } = payload;
  return withoutAbsent({ rawBytes: starDocument ? undefined : bytes, renderedHtml: html, starDocument });
}
