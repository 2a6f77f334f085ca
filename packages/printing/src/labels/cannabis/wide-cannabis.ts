import type { CannabisLabelJob } from '../label.types';
import { FOUR_INCHES, landscapeReservedArea } from '../stock/label-stock';
import { wideModuleWidth } from '../zpl/code128';
import { beforeEnd } from '../zpl/fields';
import { createFittedLabelLayout } from '../zpl/fitted-layout';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { rotateLandscapeZplForGoDex } from '../zpl/turning';
import { cannabisFields } from './field-texts';
import { createFittedCannabisZpl } from './fitted-cannabis';
import { squareOf, symbolCornerOf } from './symbol-slot';
import { universalSymbolMarker, universalSymbolSize } from './universal-symbol';
import { warningSections } from './warnings';

const MARGIN = 14;

/** The compliance label on 4-inch stock, lying down. With `rotated`, it is laid out to be turned onto a GoDEX head. */
export function createWideCannabisZpl(job: CannabisLabelJob, width: number, length: number, rotated = false): string {
  if (!rotated) return createFittedCannabisZpl(job, width, length);

  const fields = cannabisFields(job.content);
  const scale = Math.min(labelTextScale(job.content.labelTextSize), 1.15);
  const hasStrip = job.stockProfile?.enabled;
  const detailFont = scaledFont(hasStrip ? 16 : 18, scale, 13, 19);
  const details = [
    ...fields.cannabinoids,
    `Net Weight: ${fields.weight}   Lot: ${fields.lot}`,
    `Manufacturer: ${fields.manufacturer}`,
    `Sold By: ${fields.soldBy}`,
    ...fields.licenseRows,
  ];

  const { x, bodyWidth } = landscapeReservedArea(job.stockProfile, MARGIN, true);
  const size = universalSymbolSize(Math.min(width, length));
  const slot = symbolCornerOf(job) && { x: x + bodyWidth - size - MARGIN, y: length - size - MARGIN, size };

  const document = createFittedLabelLayout({
    width,
    length,
    x,
    bodyWidth,
    y: 12,
    bottomMargin: MARGIN,
    sections: [
      { text: fields.name, font: scaledFont(hasStrip ? 24 : 26, scale, 20, 30), minimum: 18, gap: 4 },
      ...details.map((text) => ({ text, font: detailFont, minimum: 12 })),
      { text: `Harvest: ${fields.harvest}   Exp: ${fields.expiry}`, font: 14, minimum: 11, gap: 5 },
      ...warningSections(14, 16),
    ],
    barcode: fields.barcodeOrLot,
    barcodeHeight: 34,
    preferredModuleWidth: wideModuleWidth(fields.barcodeOrLot),
    exclusion: slot && squareOf(slot),
  });
  // The turn leaves markers alone, so this one is written where it will stand afterwards.
  return slot ? beforeEnd(document, universalSymbolMarker({ x: slot.y, y: slot.x, size, quarterTurns: 1 })) : document;
}

/** Turned onto the head, which is a DT2x's unless given. Its symbol is still a marker. */
export function createGoDexDt2xCannabisZpl(job: CannabisLabelJob, head = 432): string {
  return rotateLandscapeZplForGoDex(createWideCannabisZpl(job, FOUR_INCHES, head, true), head);
}
