import { clamp } from '@brivel/core/values';
import type { StarDocument, StarOperation } from '@brivel/device';
import { parseQrCodeLine, type EscPosTextOptions } from '@brivel/receipts';
import { CANNABIS_COMPLIANCE_LINES } from '../labels/compliance-lines';
import { formatLabelDate } from '../labels/label-date';
import { isLabelBarcode, validateStarLabelDocument, type StarLabelDocument } from '../labels/star-label-document';
import type { StarCannabisLabel } from './star.types';

const LABEL_AREA_MM = 72;

const PLAIN_CHARACTERS: readonly StarOperation[] = [
  { type: 'internationalCharacter', value: 'usa' },
  { type: 'characterSpace', value: 0 },
];
const LEFT: StarOperation = { type: 'align', value: 'left' };
const CENTER: StarOperation = { type: 'align', value: 'center' };
const CUT: StarOperation = { type: 'cut' };
const text = (value: string): StarOperation => ({ type: 'text', value });
const feed = (lines: number): StarOperation => ({ type: 'feed', lines });
const qr = (value: string): StarOperation => ({ type: 'qr', value, cellSize: 6 });

export const STAR_DRAWER_DOCUMENT: StarDocument = { openDrawer: true };

export function starReceiptDocument(receipt: string, options: EscPosTextOptions = {}): StarDocument {
  const operations = [...PLAIN_CHARACTERS, LEFT];
  if (options.fontScale === 'large') operations.push({ type: 'size', width: 2, height: 1 });
  if (options.fontScale === 'xlarge') operations.push({ type: 'size', width: 2, height: 2 });
  appendReceiptContent(operations, receipt);

  const closingQr = options.qrCodeData?.trim();
  if (closingQr) operations.push(CENTER, qr(closingQr), LEFT);
  const feedLines = clamp(Math.floor(options.feedLines ?? 4), 0, 12);
  if (feedLines > 0) operations.push(feed(feedLines));
  operations.push(CUT);
  return options.openDrawer ? { operations, openDrawer: true } : { operations };
}

function appendReceiptContent(operations: StarOperation[], receipt: string): void {
  const lines = receipt.split('\n');
  let pending = '';
  lines.forEach((line, index) => {
    const code = parseQrCodeLine(line);
    if (!code) {
      pending += index < lines.length - 1 ? `${line}\n` : line;
      return;
    }
    if (pending) operations.push(text(pending));
    pending = '';
    operations.push(CENTER, qr(code), feed(1), LEFT);
  });
  if (pending) operations.push(text(pending));
}

function repeated(operations: readonly StarOperation[], copies: number): StarOperation[] {
  // Copies that are no number would print nothing and report success.
  const length = clamp(Math.floor(copies) || 1, 1, 100);
  return Array.from({ length }, () => operations).flat();
}

export function starCannabisLabelDocument(label: StarCannabisLabel, copies = 1): StarDocument {
  const barcode = label.barcodeId.trim();
  if (!isLabelBarcode(barcode)) throw new Error('Cannabis label requires a valid BioTrack/manufacturer barcode.');
  const oneLabel: StarOperation[] = [
    CENTER,
    { type: 'bold', value: true },
    text(`${label.name.trim()}\n`),
    { type: 'bold', value: false },
    LEFT,
    ...detailLines(label).map((line) => text(`${line}\n`)),
    feed(1),
    CENTER,
    { type: 'barcode', value: barcode, dots: 2, height: 12 },
    feed(1),
    LEFT,
    text(CANNABIS_COMPLIANCE_LINES.map((line) => `${line.text}\n`).join('')),
    feed(2),
    CUT,
  ];
  return { printableAreaMm: LABEL_AREA_MM, operations: [...PLAIN_CHARACTERS, ...repeated(oneLabel, copies)] };
}

function detailLines(label: StarCannabisLabel): string[] {
  const { harvestDate, expirationDate } = label;
  const stated = (before: string, value: string | undefined, after = '') => (value ? before + value + after : '');
  const potency = [
    stated('THC ', label.thc, '%'),
    stated('THCA ', label.thcA, '%'),
    stated('CBD ', label.cbd, '%'),
    stated('CBDA ', label.cbdA, '%'),
  ];
  return [
    potency.filter(Boolean).join('  '),
    stated('Net Weight: ', label.weight),
    stated('Lot: ', label.lotNumber),
    stated('Manufacturer: ', label.manufacturer),
    stated('Sold By: ', label.soldBy),
    stated('License: ', label.licenseNumber),
    harvestDate || expirationDate
      ? `Harvest: ${formatLabelDate(harvestDate)}  Exp: ${formatLabelDate(expirationDate)}`
      : '',
  ].filter(Boolean);
}

/** Styles are not reset between copies. */
export function starDocumentOfLabel(document: StarLabelDocument, copies = 1): StarDocument {
  validateStarLabelDocument(document);
  return { printableAreaMm: LABEL_AREA_MM, operations: repeated(document.operations, copies) };
}
