import { textOf } from '@brivel/core/values';
import { formatFoodPrepDate, formatFoodPrepTime } from '../jobs/food-prep';
import type { FoodPrepLabelContent, PlainTextLabelContent, RestaurantLabelContent } from '../label.types';

export const FOOD_PREP_TITLE = 'FOOD PREP LABEL';

export const plainTextLines = ({ text }: PlainTextLabelContent): string[] => textOf(text).split(/\r?\n/);

/** A line feed, and then a line for each variant and each add-on. */
export function getToppings(content: RestaurantLabelContent): string {
  const names = [
    ...(content.cartDetailsVariantModelList ?? []).map((entry) => entry.childVariantModel?.variantName),
    ...(content.cartDetailsAddOnModelList ?? []).map((entry) => entry.addOnModel?.addOnName),
  ];
  return `\n${names.flatMap((name) => (name ? [`- ${name}`] : [])).join('\n')}`;
}

export function restaurantRows(content: RestaurantLabelContent): string[] {
  const toppings = getToppings(content)
    .split('\n')
    .map((row) => row.trim());
  return [`Name: ${textOf(content.productModel?.name)}`, ...toppings.filter(Boolean)];
}

/** Between the title and the days. */
export function foodPrepRows({ itemName, employeeName, preparedAt, useByAt }: FoodPrepLabelContent): string[] {
  return [
    `Item: ${textOf(itemName)}`,
    `Emp: ${textOf(employeeName)}`,
    `Prepared Date: ${formatFoodPrepDate(preparedAt)}`,
    `Prepared Time: ${formatFoodPrepTime(preparedAt)}`,
    `Use By Date: ${formatFoodPrepDate(useByAt)}`,
    `Use By Time: ${formatFoodPrepTime(useByAt)}`,
  ];
}
