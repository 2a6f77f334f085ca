import { isBarcodeLabel } from '../label-kind';
import type { CannabisLabelContent, CannabisLabelJob } from '../label.types';
import { FOUR_INCHES, fourInchStockWidthDots, LABEL_STOCKS, labelSizeOf } from '../stock/label-stock';
import { END_OF_LABEL, fixedHeader, textField } from '../zpl/fields';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { cannabisFields, cannabisLicenseText } from './field-texts';
import { createFittedCannabisZpl } from './fitted-cannabis';
import { createSmallCannabisLabelSet } from './sticker-set';
import { addCannabisComplianceBlock } from './warnings';

// These go by the label size alone: no printer, orientation or head width.

const UNKNOWN_STOCK_WIDTH = 457;

export function createBarcodeZPLData(job: CannabisLabelJob): string {
  const size = labelSizeOf(job);
  if (size === '2x1' || size === '2x3') {
    return createFittedCannabisZpl(job, LABEL_STOCKS[size].across, LABEL_STOCKS[size].along, true);
  }
  const width = fourInchStockWidthDots(size);
  return width ? createFittedCannabisZpl(job, width, FOUR_INCHES, true) : createFittedCannabisZpl(job, 800, 2000, true);
}

/** The compliance label. */
export function createZPLDataRaw(job: CannabisLabelJob): string {
  if (job.labelSize === '2x1') return createSmallCannabisLabelSet(job);
  if (job.labelSize === '2x3') return createFittedCannabisZpl(job, 609, 406);
  const width = fourInchStockWidthDots(job.labelSize);
  if (width) return createFittedCannabisZpl(job, FOUR_INCHES, width);
  // The fixed layout has no row for a licence.
  return cannabisLicenseText(job.content)
    ? createFittedCannabisZpl(job, UNKNOWN_STOCK_WIDTH, FOUR_INCHES)
    : createFixedCannabisZpl(job.content);
}

export const createCannabisZplBySize = (job: CannabisLabelJob): string =>
  isBarcodeLabel(job.content) ? createBarcodeZPLData(job) : createZPLDataRaw(job);

export function createFixedCannabisZpl(content: CannabisLabelContent): string {
  const { name, cannabinoids, weight, lot, manufacturer, soldBy } = cannabisFields(content);
  const scale = labelTextScale(content.labelTextSize);
  const [x, width] = [15, 430];
  const nameFont = scaledFont(32, scale, 24, 40);
  let zpl = fixedHeader(UNKNOWN_STOCK_WIDTH, FOUR_INCHES) + textField(x, 30, nameFont, name, { width, lines: 2 });
  let y = 30 + 2 * nameFont + 8;

  function addRows(texts: readonly string[], font: number, gap: number, below: number): void {
    for (const text of texts) {
      zpl += textField(x, y, font, text);
      y += font + gap;
    }
    y += below;
  }

  addRows(cannabinoids, scaledFont(24, scale, 18, 32), 5, 3);
  const details = [`Weight: ${weight}`, `Lot: ${lot}`, `Manufacturer: ${manufacturer}`, `Sold By: ${soldBy}`];
  addRows(details, scaledFont(18, scale, 14, 24), 4, 4);
  const font = scaledFont(11, Math.min(scale, 1.05), 9, 13);
  const emphasisFont = scaledFont(14, Math.min(scale, 1.1), 11, 17);
  return addCannabisComplianceBlock(zpl, x, y, width, font, emphasisFont).zplData + END_OF_LABEL;
}
