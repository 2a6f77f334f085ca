/*
 * Writes the cannabis compliance label lying on its long side. Unless it is to be turned, the
 * fitted layout does the work. For a GoDEX head, rows are placed from the top down: name,
 * cannabinoids, weight and parties, dates, a rule, the warnings and the barcode. A running `y`
 * carries the position between steps, so their order is the order on the label. With a preprinted
 * strip, names and warnings are wrapped here and the warnings shrink to keep room for the barcode.
 */
import { cannabisFields } from '../cannabis/field-texts';
import { CANNABIS_COMPLIANCE_LINES } from '../compliance-lines';
import type { CannabisLabelJob } from '../label.types';
import { landscapeReservedArea } from '../stock/label-stock';
import { dt2xCode128Barcode } from '../zpl/code128';
import { boxField, END_OF_LABEL, fixedHeader, textField } from '../zpl/fields';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { createFittedCannabisZpl } from './fitted-layouts';

/** Fields so far, and where the next one goes. */
interface Written {
  readonly zpl: string;
  readonly y: number;
}

/** By characters. A longer word stands alone. */
export function wrapLabelWords(text: string, maxChars: number): string[] {
  const rows: string[] = [];
  let row = '';
  for (const word of text.split(/\s+/).filter(Boolean)) {
    // The 1 is the joining space: with a limit of 7, "aa bb ccc" becomes "aa bb" and "ccc".
    if (row && row.length + 1 + word.length > maxChars) {
      rows.push(row);
      row = word;
    } else row = row ? `${row} ${word}` : word;
  }
  return row ? [...rows, row] : rows;
}

function addDt2xCannabisComplianceBlock({ zpl, y }: Written, x: number, width: number, normal: number, strong: number) {
  for (const { text, emphasis } of CANNABIS_COMPLIANCE_LINES) {
    const font = emphasis ? strong : normal;
    // The limit is estimated from the font: 581 dots at font 14 give 55 characters. It does not go
    // below 24.
    for (const row of wrapLabelWords(text, Math.max(24, Math.floor(width / (0.75 * font))))) {
      zpl += textField(x, y, font, row, { width });
      y += font + 1;
    }
    y += 1;
  }
  return { zpl, y };
}

function addWideCannabisComplianceBlock({ zpl, y }: Written, x: number, width: number, normal: number, strong: number) {
  for (const { text, emphasis } of CANNABIS_COMPLIANCE_LINES) {
    const font = emphasis ? strong : normal;
    zpl += textField(x, y, font, text, { width });
    // One step per statement, without wrapping: with fonts 11 and 14 the steps are 13 and 16 dots.
    y += font + Math.max(2, Math.round(0.22 * normal));
  }
  return { zpl, y };
}

/** The largest fonts that leave room for the barcode; the smallest where none does. */
function addShrunkWarnings(above: Written, x: number, width: number, head: number): Written {
  for (let font = 14; ; font--) {
    // Each try starts again from `above`, which the block leaves unchanged. The 54 dots cover the
    // gap of 4 and the 34-dot barcode with some to spare, so on a 432-dot head the warnings must
    // end by 366. Font 9 is accepted whether it fits or not, which ends the loop.
    const block = addDt2xCannabisComplianceBlock(above, x, width, font, font + 2);
    if (font === 9 || block.y + 54 <= head - 12) return block;
  }
}

/** The compliance label lying down. With `rotated`, it is laid out to be turned onto a GoDEX head. */
export function createWideCannabisZpl(job: CannabisLabelJob, frame: number, length: number, rotated = false): string {
  if (!rotated) return createFittedCannabisZpl(job, frame, length);

  const fields = cannabisFields(job.content);
  const hasStrip = Boolean(job.stockProfile?.enabled);
  // Without a strip the width is 812 - 28 = 784; a one-inch strip leaves 581.
  const { x, bodyWidth: width } = landscapeReservedArea(job.stockProfile, 14, true);
  const textScale = labelTextScale(job.content.labelTextSize);
  const scale = Math.min(textScale, 1.15);
  const nameFont = scaledFont(hasStrip ? 24 : 26, scale, 20, hasStrip ? 28 : 30);
  const potencyFont = scaledFont(hasStrip ? 17 : 18, scale, 14, hasStrip ? 18 : 20);
  const bodyFont = scaledFont(hasStrip ? 16 : 18, scale, 13, hasStrip ? 17 : 19);
  const dateFont = scaledFont(hasStrip ? 14 : 15, Math.min(textScale, 1.1), 11, 16);

  let zpl = fixedHeader(frame, length);
  let y = 12;
  // Moves the shared `zpl` and `y` on, so calls must follow the order of the rows on the label.
  function addRows(texts: readonly string[], font: number, gap: number): void {
    for (const text of texts) {
      zpl += textField(x, y, font, text, { width });
      y += font + gap;
    }
  }

  if (hasStrip) {
    // At font 24 and width 581 this allows 44 characters a row, and `y` grows with the rows
    // actually used.
    addRows(wrapLabelWords(fields.name, Math.max(16, Math.floor((width * 20) / (11 * nameFont)))), nameFont, 2);
  } else {
    // Two lines are reserved even when the name fills one, so the rows below do not move.
    zpl += textField(x, y, nameFont, fields.name, { width, lines: 2 });
    y += 2 * nameFont + 4;
  }
  const parties = [`Manufacturer: ${fields.manufacturer}`, `Sold By: ${fields.soldBy}`];
  addRows(fields.cannabinoids, potencyFont, hasStrip ? 2 : 4);
  addRows(
    [`Net Weight: ${fields.weight}   Lot: ${fields.lot}`, ...(hasStrip ? parties : [parties.join('   ')])],
    bodyFont,
    hasStrip ? 2 : 3,
  );
  addRows([`Harvest: ${fields.harvest}   Exp: ${fields.expiry}`], dateFont, hasStrip ? 4 : 7);

  const ruled = { zpl: zpl + boxField(x, y, width, 1, 1), y: y + (hasStrip ? 4 : 5) };
  const warned = hasStrip
    ? addShrunkWarnings(ruled, x, width, length)
    : addWideCannabisComplianceBlock(ruled, x, width, 11, 14);
  // The barcode follows the warnings, so its place depends on the height of everything above it.
  return warned.zpl + dt2xCode128Barcode(fields.barcodeOrLot, x, warned.y + 4, 34, width) + END_OF_LABEL;
}
