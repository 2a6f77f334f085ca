import type { CannabisLabelContent, CannabisLabelJob } from '../label.types';
import { FOUR_INCHES, landscapeReservedArea, uprightClearance } from '../stock/label-stock';
import { graphicField } from '../zpl/bitmap';
import type { FittedLabelLayoutInput, FittedLabelSection } from '../zpl/fitted-layout';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { ELK_TARN_LOGO, ELK_TARN_LOGO_MARGIN, ELK_TARN_LOGO_SIZE } from './brandings';
import { cannabisFields } from './field-texts';
import { fittedWithSymbol, symbolCornerOf } from './symbol-slot';
import { uprightUniversalSymbolSlot } from './universal-symbol';
import { warningSections } from './warnings';

const MARGIN = 20;

const isWide = (width: number) => width > 700;

function fontsFor(content: CannabisLabelContent, width: number, isShort: boolean) {
  const scale = labelTextScale(content.labelTextSize);
  const wide = isWide(width);
  const capped = (most: number) => Math.min(scale, most);
  return {
    name: scaledFont(isShort ? 14 : wide ? 26 : 24, scale, isShort ? 12 : 20, wide ? 38 : 32),
    detail: scaledFont(isShort ? 12 : wide ? 18 : 16, capped(1.15), isShort ? 10 : 13, wide ? 21 : 18),
    date: scaledFont(wide ? 15 : 13, capped(1.1), 11, 17),
    warning: scaledFont(wide ? 12 : 11, capped(1.18), 9, 14),
    emphasis: scaledFont(wide ? 15 : 14, capped(1.18), 12, 18),
  };
}

function sectionsOf(content: CannabisLabelContent, width: number, length: number, barcodeKind: boolean) {
  const { name, cannabinoids, weight, lot, manufacturer, soldBy, licenseRows, harvest, expiry } =
    cannabisFields(content);
  const isShort = length <= 203;
  const fonts = fontsFor(content, width, isShort);
  const title = (text: string): FittedLabelSection => ({ text, font: fonts.name, minimum: isShort ? 10 : 18, gap: 4 });
  const detail = (text: string): FittedLabelSection => ({ text, font: fonts.detail, minimum: isShort ? 9 : 12 });
  // Small enough to keep the number on one line.
  const license = licenseRows.map((text) => ({
    text,
    font: Math.min(fonts.detail, Math.max(9, Math.floor((width - 2 * MARGIN) / (text.length * 0.75)))),
    minimum: 9,
  }));

  if (barcodeKind) {
    const rows = [`Quantity: ${weight}`, `Barcode: ${lot}`, `Manufacturer: ${manufacturer}`, `Sold By: ${soldBy}`];
    return [title(`Name: ${name}`), ...rows.map(detail), ...license];
  }
  return [
    title(name),
    ...cannabinoids.map((text) => ({ text, font: fonts.detail, minimum: 12 })),
    detail(`Net Weight: ${weight}   Lot: ${lot}`),
    detail(`Manufacturer: ${manufacturer}   Sold By: ${soldBy}`),
    ...license,
    { text: `Harvest: ${harvest}   Exp: ${expiry}`, font: fonts.date, minimum: 11, gap: 5 },
    ...warningSections(fonts.warning, fonts.emphasis),
  ];
}

/** Everything of the fitted label but its symbol. `logo` is a field, or empty. */
export function fittedCannabisLayout(job: CannabisLabelJob, width: number, length: number, barcodeKind: boolean) {
  const profile = job.stockProfile;
  const reserved = isWide(width) && profile?.enabled ? landscapeReservedArea(profile, MARGIN, false) : undefined;
  const clearance = uprightClearance(length === FOUR_INCHES && !isWide(width) ? profile : null, Math.ceil);
  const hasLogo = length === FOUR_INCHES && profile?.branding === 'elk-tarn';
  const logoInset = ELK_TARN_LOGO_SIZE + ELK_TARN_LOGO_MARGIN;
  const layout: FittedLabelLayoutInput = {
    width,
    length,
    ...reserved,
    y: MARGIN + clearance.top,
    bottomMargin: (hasLogo ? ELK_TARN_LOGO_SIZE + 32 : MARGIN) + clearance.bottom,
    sections: sectionsOf(job.content, width, length, barcodeKind),
    barcode: cannabisFields(job.content).barcodeId,
  };
  return {
    layout,
    logo: hasLogo ? graphicField(width - logoInset, length - logoInset, ELK_TARN_LOGO) : '',
    rightEdge: reserved ? reserved.x + reserved.bodyWidth : width,
  };
}

/** The compliance label, or the compact barcode label. */
export function createFittedCannabisZpl(job: CannabisLabelJob, width: number, length: number, barcodeKind = false) {
  const { layout, logo, rightEdge } = fittedCannabisLayout(job, width, length, barcodeKind);
  const corner = symbolCornerOf(job, logo ? 'top-right' : undefined);
  const slot = corner && uprightUniversalSymbolSlot({ corner, width: rightEdge, length, margin: 14 });
  return fittedWithSymbol(layout, slot, logo);
}
