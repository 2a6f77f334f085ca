/*
 * Lays out restaurant, food-prep and plain-text labels along the 812-dot side of the stock. The
 * reserved area gives the start and width of the text, and the GoDEX head, or else the stock
 * width, gives the short side. Fields are placed in that lying frame, and only the finished ZPL is
 * turned for a GoDEX.
 */
import type { TextLabel } from '../label-kind';
import type {
  FoodPrepLabelContent,
  LabelStockProfile,
  PlainTextLabelContent,
  RestaurantLabelContent,
} from '../label.types';
import { FOUR_INCHES, landscapeReservedArea } from '../stock/label-stock';
import { dayCodeFields } from '../text/fixed-food-prep';
import { FOOD_PREP_TITLE, foodPrepRows, plainTextLines, restaurantRows } from '../text/text-rows';
import { boxField, END_OF_LABEL, fixedHeader, sanitizeZplText, textField } from '../zpl/fields';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { rotateLandscapeZplForGoDex } from '../zpl/turning';

/**
 * `x` and `width` run along the 812-dot side; `length` is the short side.
 */
interface Body {
  readonly x: number;
  readonly width: number;
  readonly length: number;
}

function restaurantFields(content: RestaurantLabelContent, { x, width }: Body): string[] {
  // The eighth row starts at 22 + 48 * 7 = 358 and ends near 394, inside a 432-dot head.
  return restaurantRows(content)
    .slice(0, 8)
    .map((row, at) => textField(x, 22 + 48 * at, 36, row, { width }));
}

function foodPrepFields(content: FoodPrepLabelContent, { x, width }: Body): string[] {
  const font = scaledFont(26, Math.min(labelTextScale(content.labelTextSize), 1.25), 21, 32);
  // Rows are 42 dots apart from 52, so a sixth starts at 262, but a seventh at 304 would run into
  // the day codes.
  const y = 312;
  return [
    textField(x, 14, 30, FOOD_PREP_TITLE),
    ...foodPrepRows(content).map((row, at) => textField(x, 52 + 42 * at, font, row, { width })),
    textField(x, y, 24, 'Days:'),
    dayCodeFields(content, {
      x: x + 91,
      y,
      font: 24,
      box: (codeX, isLong) => boxField(codeX - 5, y - 5, isLong ? 45 : 34, 33, 2),
      advance: (isLong) => (isLong ? 64 : 52),
    }),
  ];
}

function plainTextFields(content: PlainTextLabelContent, { x, width, length }: Body): string[] {
  const font = scaledFont(44, labelTextScale(content.labelTextSize), 30, 64);
  const spacing = Math.max(6, Math.round(0.16 * font));
  // Lines are dropped after sanitising, so one left blank by it takes no room in the count below.
  const written = plainTextLines(content)
    .map((line) => sanitizeZplText(line).trim())
    .filter(Boolean);
  // At font 44 and spacing 7, 400 / 51 leaves room for seven lines. The single space keeps the
  // field from being empty.
  const lines = written.length > 0 ? written.slice(0, Math.floor(400 / (font + spacing))) : [' '];
  // Seven lines on 508 dots take 357, so the block starts at 75.
  const y = Math.max(12, Math.floor((length - lines.length * (font + spacing)) / 2));
  return [textField(x, y, font, lines.join('\\&'), { width, lines: lines.length, spacing, alignment: 'C' })];
}

function fieldsOf({ kind, content }: TextLabel, body: Body): string[] {
  switch (kind) {
    case 'restaurant':
      return restaurantFields(content, body);
    case 'foodPrep':
      return foodPrepFields(content, body);
    case 'plainText':
      return plainTextFields(content, body);
  }
}

/** Along the long side of 4-inch stock, at fixed places: rows that find no room are left out. */
export function createLandscapeTextZpl(
  label: TextLabel,
  profile: LabelStockProfile | null | undefined,
  head: number | undefined,
  stockWidth: number,
): string {
  // A head means the frame will be turned, so the strip is reserved at the opposite end.
  const { x, bodyWidth: width } = landscapeReservedArea(profile, 24, head !== undefined);
  const length = head ?? stockWidth;
  const zpl = fixedHeader(FOUR_INCHES, length) + fieldsOf(label, { x, width, length }).join('') + END_OF_LABEL;
  return head === undefined ? zpl : rotateLandscapeZplForGoDex(zpl, head);
}
