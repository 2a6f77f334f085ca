import { textOf } from '@brivel/core/values';
import { formatFoodPrepMoment, resolveFoodPrepDayCode } from '../jobs/food-prep';
import type { TextLabel } from '../label-kind';
import type { LabelStockProfile } from '../label.types';
import { uprightClearance } from '../stock/label-stock';
import type { FittedLabelLayoutInput } from '../zpl/fitted-layout';
import { getToppings, plainTextLines } from './text-rows';

function paragraphsOf({ kind, content }: TextLabel): string[] {
  switch (kind) {
    case 'plainText':
      return plainTextLines(content);
    case 'restaurant':
      return [textOf(content.productModel?.name), getToppings(content)];
    case 'foodPrep':
      return [
        content.itemName,
        `Employee: ${textOf(content.employeeName)}`,
        `Prepared: ${formatFoodPrepMoment(content.preparedAt)}`,
        `Use by: ${formatFoodPrepMoment(content.useByAt)}`,
        `Day: ${resolveFoodPrepDayCode(content) ?? ''}`,
      ];
  }
}

export function fittedTextLayout(
  label: TextLabel,
  profile: LabelStockProfile | null | undefined,
  width: number,
  length: number,
): FittedLabelLayoutInput {
  const { top, bottom } = uprightClearance(profile);
  const sections = paragraphsOf(label).map((text) => ({ text, font: 24, minimum: 12, gap: 4 }));
  return { width, length, y: 20 + top, bottomMargin: 20 + bottom, sections, barcode: '' };
}
