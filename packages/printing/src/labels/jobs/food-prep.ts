/*
 * Works out the dates and day codes of a food prep label and formats them as text. The builder
 * settles the shelf life, adds it to the preparation time and takes the day code from the
 * resulting use-by date. All of it uses the local time zone. Invalid dates give an empty text or
 * no code instead of an error.
 */
import { isFiniteNumber, twoDigits } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { DateValue, FoodPrepDayCode, FoodPrepLabelContent } from '../label.types';

export const DEFAULT_FOOD_PREP_SHELF_LIFE_DAYS = 7;

/** In the order of the label's day row. */
export const FOOD_PREP_DAY_CODES: readonly FoodPrepDayCode[] = ['M', 'T', 'W', 'TH', 'F', 'SA', 'SU'];

/** Calendar days, so the clock time stays across a change to summer time. */
export function addShelfLifeDays(date: DateValue, days: number): Date {
  // The copy matters: setDate changes its object, and the caller's date must stay as it was.
  const later = new Date(date);
  later.setDate(later.getDate() + days);
  return later;
}

/** None for an invalid date. */
export function getFoodPrepDayCode(date: DateValue): FoodPrepDayCode | undefined {
  // getDay counts from Sunday as 0, while the row starts on Monday: Sunday gives 6 and SU, Monday
  // gives 0 and M.
  return FOOD_PREP_DAY_CODES[(new Date(date).getDay() + 6) % 7];
}

export function resolveFoodPrepDayCode({ dayCode, useByAt }: FoodPrepLabelContent): FoodPrepDayCode | undefined {
  // A stored code counts only if it is one of the known ones; otherwise the use-by date decides.
  return FOOD_PREP_DAY_CODES.find((code) => code === dayCode) ?? getFoodPrepDayCode(useByAt);
}

export function formatFoodPrepDate(value: DateValue): string {
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return '';
  return [date.getMonth() + 1, date.getDate(), date.getFullYear() % 100].map(twoDigits).join('/');
}

export function formatFoodPrepTime(value: DateValue): string {
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return '';
  // Hours 0 and 12 both leave 0 and print as 12, so 00:05 is 12:05 AM and 15:30 is 3:30 PM.
  return `${date.getHours() % 12 || 12}:${twoDigits(date.getMinutes())} ${date.getHours() < 12 ? 'AM' : 'PM'}`;
}

export const formatFoodPrepMoment = (value: DateValue): string =>
  `${formatFoodPrepDate(value)} ${formatFoodPrepTime(value)}`;

export interface FoodPrepLabelInput {
  readonly itemName: string;
  readonly employeeName: string;
  readonly preparedAt?: DateValue | null;
  readonly shelfLifeDays?: number | null;
  readonly labelTextSize?: string;
}

export function buildRestaurantFoodPrepLabelContent(input: FoodPrepLabelInput): FoodPrepLabelContent {
  const { itemName, employeeName, labelTextSize, shelfLifeDays: days } = input;
  // Part days are dropped and negatives become 0: 2.9 gives 2 and -3 gives 0. Null, NaN or a
  // missing value gives the default.
  const shelfLifeDays = isFiniteNumber(days) ? Math.max(0, Math.floor(days)) : DEFAULT_FOOD_PREP_SHELF_LIFE_DAYS;
  const preparedAt = input.preparedAt ?? new Date(device.clock.now());
  const useByAt = addShelfLifeDays(preparedAt, shelfLifeDays);
  return {
    businessType: 'restaurant',
    labelPrintType: 'food_prep',
    itemName,
    employeeName,
    preparedAt,
    useByAt,
    shelfLifeDays,
    dayCode: getFoodPrepDayCode(useByAt),
    labelTextSize,
  };
}
