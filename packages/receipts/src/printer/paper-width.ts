import { clamp } from '@brivel/core/values';
import { mergeReceiptLayoutV1 } from '../layout/merge-layout';
import {
  MAX_RECEIPT_COLUMNS,
  MIN_RECEIPT_COLUMNS,
  type PartialReceiptLayout,
  type ReceiptLayoutV1,
} from '../layout/receipt-layout';
import { asNum } from '../order/readers';
import type { PrinterRecord } from './printer-record';

export const RECEIPT_COLUMNS_58MM = 32;
export const RECEIPT_COLUMNS_80MM = 48;

export function clampReceiptColumns(value: unknown): number | undefined {
  const columns = asNum(value) ?? 0;
  return columns > 0 ? clamp(Math.trunc(columns), MIN_RECEIPT_COLUMNS, MAX_RECEIPT_COLUMNS) : undefined;
}

/** The columns that the printer's names suggest. */
export function inferPrinterPaperWidthChars(printer: PrinterRecord): number | undefined {
  const hints = [printer.paperWidthMm, printer.model, printer.deviceName, printer.name, printer.usbPrinter?.name]
    .filter((hint) => typeof hint === 'string')
    .map((hint) => hint.trim().toLowerCase())
    .filter(Boolean)
    .join(' ');
  if (/\b58(?:\s*mm)?\b|tm-m10/.test(hints)) return RECEIPT_COLUMNS_58MM;
  if (/\b80(?:\s*mm)?\b|tm-t88|tm-t20|ion[ -]pt2|pos-x/.test(hints)) return RECEIPT_COLUMNS_80MM;
  return undefined;
}

/** What the operator set outranks what the printer's name suggests. Undefined when neither tells. */
export function printersOwnWidthChars(printer: PrinterRecord): number | undefined {
  const custom = printer.paperWidthMode === 'custom' ? clampReceiptColumns(printer.paperWidthChars) : undefined;
  if (custom !== undefined) return custom;
  if (printer.paperWidthMode === '58mm') return RECEIPT_COLUMNS_58MM;
  if (printer.paperWidthMode === '80mm') return RECEIPT_COLUMNS_80MM;

  const millimetres = asNum(printer.paperWidthMm);
  if (millimetres !== undefined && millimetres <= 62) return RECEIPT_COLUMNS_58MM;
  if (millimetres !== undefined && millimetres >= 72) return RECEIPT_COLUMNS_80MM;
  return inferPrinterPaperWidthChars(printer);
}

/** The printer's own width outranks that of the store's layout. */
export function resolvePrinterPaperWidthChars(printer: PrinterRecord, layout?: PartialReceiptLayout | null): number {
  return printersOwnWidthChars(printer) ?? mergeReceiptLayoutV1(layout).paperWidthChars;
}

/** No caller in the app. */
export function receiptPaperWidthMmForPrinter(printer: PrinterRecord, layout?: PartialReceiptLayout | null): number {
  const millimetres = asNum(printer.paperWidthMm) ?? 0;
  if (millimetres >= 40 && millimetres <= 120) return Math.trunc(millimetres);
  return resolvePrinterPaperWidthChars(printer, layout) <= 34 ? 58 : 80;
}

/** The store's layout at this printer's width. */
export function layoutForPrinter(printer: PrinterRecord, layout?: PartialReceiptLayout | null): ReceiptLayoutV1 {
  return { ...mergeReceiptLayoutV1(layout), paperWidthChars: resolvePrinterPaperWidthChars(printer, layout) };
}
