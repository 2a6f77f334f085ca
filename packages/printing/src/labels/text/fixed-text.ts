import type { LabelJob, PlainTextLabelContent, RestaurantLabelContent } from '../label.types';
import { FOUR_INCHES, fourInchStockWidthDots } from '../stock/label-stock';
import { END_OF_LABEL, fixedHeader, sanitizeZplText, textField } from '../zpl/fields';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { plainTextLines, restaurantRows } from './text-rows';

// The fixed layouts fit nothing and never refuse.

const BLOCK_LINE_BREAK = '\\&';

function plainTextFrame(labelSize: string | undefined, scale: number) {
  if (labelSize === '2x1') {
    return { width: 400, length: 203, margin: 18, font: scaledFont(32, scale, 24, 52), extra: 4, spacingShare: 0.12 };
  }
  const width = fourInchStockWidthDots(labelSize);
  const frame = width ? { width, length: FOUR_INCHES } : { width: 406, length: 609 };
  return { ...frame, margin: 24, font: scaledFont(width ? 44 : 40, scale, 30, 78), extra: 8, spacingShare: 0.16 };
}

export function createPlainTextZPLData({ labelSize, content }: LabelJob<PlainTextLabelContent>): string {
  const { width, length, margin, font, extra, spacingShare } = plainTextFrame(
    labelSize,
    labelTextScale(content.labelTextSize),
  );
  const lines = Math.max(1, Math.floor((length - 2 * margin) / (font + extra)));
  const spacing = Math.max(3, Math.round(font * spacingShare));
  const printed = plainTextLines(content)
    .map((line) => sanitizeZplText(line).trim())
    .filter(Boolean);
  const text = printed.slice(0, lines).join(BLOCK_LINE_BREAK) || ' ';
  const y = Math.max(margin, Math.floor((length - lines * (font + spacing)) / 2));
  const block = { width: width - 2 * margin, lines, spacing, alignment: 'C' } as const;
  return fixedHeader(width, length) + textField(margin, y, font, text, block) + END_OF_LABEL;
}

function restaurantFrame(labelSize: string | undefined) {
  if (labelSize === '2x1') return { width: 400, length: 203, x: 20, block: 360, font: 32, y: 20 };
  if (labelSize === '2x3') return { width: 406, length: 609, x: 24, block: 358, font: 36, y: 28 };
  const width = fourInchStockWidthDots(labelSize);
  if (width) return { width, length: FOUR_INCHES, x: 24, block: width - 48, font: 36, y: 28 };
  return { width: 800, length: 2000, x: 40, block: 760, font: 42, y: 20 };
}

export function createRestaurantZPLData({ labelSize, content }: LabelJob<RestaurantLabelContent>): string {
  const { width, length, x, block, font, y } = restaurantFrame(labelSize);
  const rows = restaurantRows(content).map((row, at) => textField(x, y + at * (font + 5), font, row, { width: block }));
  return fixedHeader(width, length) + rows.join('') + END_OF_LABEL;
}
