/*
 * Reads the free text of a stored printer record to tell GoDEX and Zebra heads apart, limit the
 * layout width to what the head can print, and choose 203 or 300 dpi. `labelPrintHeadWidthDots`
 * asks for a two-inch Zebra head first, then for a GoDEX head, and otherwise keeps the stock
 * width. Matching ignores case.
 */
import { textOf, trimmedText } from '@brivel/core/values';
import type { StoredPrinter } from './label.types';

export type LabelPrinterDpi = 203 | 300;

/**
 * Whole words only: "DT2X-300" matches because the hyphen ends the word, but "DT230" does not.
 */
const GODEX_NARROW_HEAD = /\b(?:dt2x?|rt200i?)\b/i;
const GODEX_NARROW_HEAD_DOTS = 432;
const ZEBRA_TWO_INCH_HEAD = /\b(?:zd41[01]|zd2[23]0|zq[56]\d\d|lp2824|gc420d)\b/i;
const ZEBRA_TWO_INCH_HEAD_DOTS = 448;
const RESOLUTIONS: readonly LabelPrinterDpi[] = [203, 300];

const brandOf = (printer: StoredPrinter) => trimmedText(printer.brand).toLowerCase();
/**
 * The space keeps the two fields from running together, which would hide a word boundary the
 * patterns need.
 */
const modelText = (printer: StoredPrinter) => `${textOf(printer.model)} ${textOf(printer.deviceName)}`;
const nameText = (printer: StoredPrinter) => `${textOf(printer.deviceName)} ${textOf(printer.model)}`;

export const isNamedGoDex = (printer: StoredPrinter): boolean =>
  brandOf(printer) === 'godex' || /\bgodex\b/i.test(modelText(printer));

/**
 * A model such as "DT2X" is enough here without a brand, while `isNamedGoDex` needs the make
 * itself.
 */
export function isGoDexLabelPrinter(printer: StoredPrinter): boolean {
  return isNamedGoDex(printer) || GODEX_NARROW_HEAD.test(modelText(printer));
}

/** No caller in the app. */
export const isGoDexDt2x = (printer: StoredPrinter): boolean => /\bdt2x\b/i.test(modelText(printer));

export function goDexPrintHeadWidthDots(printer: StoredPrinter, stockWidth: number): number {
  return GODEX_NARROW_HEAD.test(modelText(printer)) ? Math.min(stockWidth, GODEX_NARROW_HEAD_DOTS) : stockWidth;
}

/** The head's width for a GoDEX printer, and nothing for any other. */
export function goDexHeadOf(printer: StoredPrinter | null | undefined, stockWidth: number): number | undefined {
  // Undefined also tells callers that this is no GoDEX, so a wider GoDEX model still gets a
  // number: its stock width.
  return printer && isGoDexLabelPrinter(printer) ? goDexPrintHeadWidthDots(printer, stockWidth) : undefined;
}

export function hasTwoInchZebraHead(printer: StoredPrinter | null | undefined): boolean {
  return printer != null && !isGoDexLabelPrinter(printer) && ZEBRA_TWO_INCH_HEAD.test(modelText(printer));
}

export function labelPrintHeadWidthDots(printer: StoredPrinter | null | undefined, stockWidth: number): number {
  // Stock of 508 dots is cut to 448; stock of 406 stays 406.
  if (hasTwoInchZebraHead(printer)) return Math.min(stockWidth, ZEBRA_TWO_INCH_HEAD_DOTS);
  return goDexHeadOf(printer, stockWidth) ?? stockWidth;
}

export function isSupportedZplLabelPrinter(printer: StoredPrinter): boolean {
  if (['zebra', 'godex'].includes(brandOf(printer))) return true;
  const name = nameText(printer);
  return /\b(?:zebra|godex|zd\d{3,4})\b/i.test(name) || GODEX_NARROW_HEAD.test(name);
}

/** No caller in the app. */
export function labelPrinterName({ deviceName, model, brand }: StoredPrinter): string {
  return trimmedText(deviceName ?? model ?? brand) || 'Label printer';
}

/**
 * The part before the number keeps "1300dpi" from being read as 300.
 */
const namesResolution = (name: string, dpi: number) =>
  new RegExp(`(?:^|\\D)${dpi}\\s*dpi|dpi\\s*[-_:]?\\s*${dpi}`, 'i').test(name);

/** What the printer's record or name says outranks the stock profile. */
export function resolveLabelPrinterDpi(printer?: StoredPrinter | null, profileDpi?: number | null): LabelPrinterDpi {
  const fallback = profileDpi === 300 ? 300 : 203;
  if (!printer) return fallback;
  // `Number` lets a stored '300' count. An unlisted value such as 600 matches nothing, so the name
  // is tried next. 203 is tried first and wins if a name holds both.
  return (
    RESOLUTIONS.find((dpi) => dpi === Number(printer.labelDpi ?? printer.dpi)) ??
    RESOLUTIONS.find((dpi) => namesResolution(nameText(printer), dpi)) ??
    fallback
  );
}
