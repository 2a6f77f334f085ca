import { FOOD_PREP_DAY_CODES, resolveFoodPrepDayCode } from '../jobs/food-prep';
import type { TextLabel } from '../label-kind';
import type { LabelStockProfile } from '../label.types';
import { FOUR_INCHES, landscapeReservedArea } from '../stock/label-stock';
import type { Alignment } from '../zpl/fields';
import { createFittedLabelLayout, type FittedLabelSection } from '../zpl/fitted-layout';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { rotateLandscapeZplForGoDex } from '../zpl/turning';
import { FOOD_PREP_TITLE, foodPrepRows, plainTextLines, restaurantRows } from './text-rows';

/** Along the long side of 4-inch stock. With a print width, it is turned onto a head that wide. */
export function createLandscapeTextZpl(
  sections: readonly FittedLabelSection[],
  profile: LabelStockProfile | null | undefined,
  rotatedPrintWidth: number | undefined,
  stockWidth: number,
  alignment: Alignment = 'L',
): string {
  const zpl = createFittedLabelLayout({
    width: FOUR_INCHES,
    length: rotatedPrintWidth ?? stockWidth,
    ...landscapeReservedArea(profile, 24, rotatedPrintWidth !== undefined),
    y: 22,
    bottomMargin: 22,
    sections,
    alignment,
    barcode: '',
  });
  return rotatedPrintWidth === undefined ? zpl : rotateLandscapeZplForGoDex(zpl, rotatedPrintWidth);
}

const rows = (texts: readonly string[], font: number) => texts.map((text) => ({ text, font, minimum: 12, gap: 6 }));

export function landscapeSections({ kind, content }: TextLabel): FittedLabelSection[] {
  const scale = labelTextScale(content.labelTextSize);
  switch (kind) {
    case 'plainText':
      return rows(plainTextLines(content), scaledFont(44, scale, 30, 64));
    case 'restaurant':
      return rows(restaurantRows(content), 36);
    case 'foodPrep': {
      const dayCode = resolveFoodPrepDayCode(content);
      const days = FOOD_PREP_DAY_CODES.map((code) => (code === dayCode ? `[${code}]` : code)).join('  ');
      return [
        { text: FOOD_PREP_TITLE, font: 30, minimum: 20, gap: 8 },
        ...rows([...foodPrepRows(content), `Days: ${days}`], scaledFont(26, Math.min(scale, 1.25), 21, 32)),
      ];
    }
  }
}
