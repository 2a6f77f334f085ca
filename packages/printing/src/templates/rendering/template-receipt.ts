import { isFiniteNumber, textOf, trimmedText } from '@brivel/core/values';
import {
  buildEscPosFromPlainText,
  QR_CODE_LINE_PREFIX,
  templateRender,
  type AdminOrderPayload,
  type ReceiptFormattingContext,
} from '@brivel/receipts';
import { receiptSurroundings } from '../../customer-receipt/receipt-paper';
import { bytesOfHex, bytesPerRow } from '../../labels/zpl/bitmap';
import { escapeMarkup } from '../../markup';
import { printTemplateProvenance } from '../provenance';
import { validatePrintSnapshot } from '../snapshot-rules';
import type { PrintTemplateBlock, PrintTemplateContext, RenderedPrintTemplate } from '../template.types';
import { logoOf, placeRaster, resizePrintRaster, type PlacedLogo } from './raster';
import type { FieldValues } from './structured-label';

const RESET_AND_RASTER = [27, 64, 29, 118, 48, 0];
const LINE_FEED = 10;

function blockLine({ type, field, text }: PrintTemplateBlock, values: FieldValues): string {
  if (type === 'barcode' || type === 'qr')
    throw new Error('Receipt barcode/QR decoration requires a protocol-specific renderer');
  if (field && values[field] == null) throw new Error(`Receipt field ${field} is unavailable for this transaction`);
  if (type === 'separator') return '-'.repeat(32);
  // oxlint-disable-next-line no-control-regex
  return textOf(field ? values[field] : text).replace(/[\u0000-\u001f\u007f]/g, ' ');
}

function logoImage({ asset, x, y, width, height }: PlacedLogo, dpi: number): string {
  const mm = (dots: number) => `${(dots / dpi) * 25.4}mm`;
  const style = `display:block;width:${mm(width)};height:${mm(height)};margin-left:${mm(x)};margin-top:${mm(y)}`;
  return `<img alt="Business logo" src="data:image/png;base64,${escapeMarkup(asset.pngBase64)}" style="${style}">`;
}

function receiptPage(text: string, logo: PlacedLogo | null, dpi: number): string {
  const body = `${logo ? logoImage(logo, dpi) : ''}<pre style="white-space:pre-wrap">${escapeMarkup(text)}</pre>`;
  return `<!doctype html><html><head><meta charset="utf-8"></head><body>${body}</body></html>`;
}

function belowLogo({ asset, x, y, width, height }: PlacedLogo, receipt: Uint8Array): Uint8Array {
  const raster = placeRaster(resizePrintRaster(asset, width, height), { x, y, width: x + width, height: y + height });
  const size = [bytesPerRow(raster.width), raster.height].flatMap((count) => [count & 0xff, count >> 8]);
  return Uint8Array.from([...RESET_AND_RASTER, ...size, ...bytesOfHex(raster.hex), LINE_FEED, ...receipt]);
}

/** The blocks become rows above the text; their places and fonts count on labels only. */
export function renderTemplateReceipt(
  context: PrintTemplateContext,
  receiptText: string,
  values: FieldValues = {},
  qrCodeData?: string,
): RenderedPrintTemplate {
  const { snapshot } = context.revision;
  validatePrintSnapshot(snapshot);
  if (snapshot.kind !== 'RECEIPT') throw new Error('Not a receipt template');
  const logo = logoOf(context);
  const header = (snapshot.blocks ?? []).map((block) => blockLine(block, values)).join('\n');
  const text = header ? `${header}\n${receiptText}` : receiptText;
  const provenance = printTemplateProvenance(context);

  const { protocol, dpi } = snapshot.profile;
  if (protocol === 'zpl') throw new Error('Unsupported receipt protocol');
  if (protocol === 'airprint') {
    if (qrCodeData || text.split('\n').some((line) => line.startsWith(QR_CODE_LINE_PREFIX))) {
      throw new Error('AirPrint templates with payment QR codes require a verified QR image renderer');
    }
    return { kind: 'html', html: receiptPage(text, logo, dpi), provenance };
  }

  const fontScale = snapshot.receiptLayout?.customerReceiptFontScale;
  const bytes = buildEscPosFromPlainText(text, { protocol, openDrawer: false, fontScale, qrCodeData });
  if (logo && protocol === 'starline')
    throw new Error('Star Line uploaded images require verified native raster capability');
  return { kind: 'bytes', bytes: logo ? belowLogo(logo, bytes) : bytes, protocol, provenance };
}

export function renderTemplateOrderReceipt(
  context: PrintTemplateContext,
  order: AdminOrderPayload,
  receipt: ReceiptFormattingContext,
): RenderedPrintTemplate {
  const { receiptLayout } = context.revision.snapshot;
  if (!receiptLayout) throw new Error('Captured receipt layout unavailable');
  const { cashierModel: cashier, totalAmount } = order;
  const values = {
    seller: receipt.restaurantName,
    retailLicense: receipt.licenseNumber ?? '',
    employee: (trimmedText(cashier?.firstName) || trimmedText(cashier?.employeeName)).split(/\s/)[0],
    total: isFiniteNumber(totalAmount) ? totalAmount.toFixed(2) : undefined,
  };
  const text = templateRender.formatReceiptString(order, { ...receipt, receiptLayout }, receiptSurroundings());
  return renderTemplateReceipt(
    context,
    text,
    values,
    (receipt.payFromQrOnUnpaidReceiptEnabled && receipt.receiptPayUrl) || undefined,
  );
}
