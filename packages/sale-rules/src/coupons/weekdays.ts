// A coupon numbers its days from 1 for Monday to 7 for Sunday.

import { WEEKDAYS_FROM_MONDAY } from '@brivel/core/rules';

export const WEEKDAYS: readonly string[] = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];

export type WeekdayStyle = 'full' | 'short';

export function isDayNumber(day: unknown): day is number {
  return typeof day === 'number' && Number.isInteger(day) && day >= 1 && day <= 7;
}

/**
 * An unknown name gives 0, because indexOf returns -1; isDayNumber rejects 0.
 */
export function dayNumber(fullName: string): number {
  return WEEKDAYS_FROM_MONDAY.indexOf(fullName) + 1;
}

export function dayNames(days: readonly number[], style: WeekdayStyle): string[] {
  const names = style === 'short' ? WEEKDAYS : WEEKDAYS_FROM_MONDAY;
  // A number outside 1 to 7 finds no name, and flatMap drops the empty list put in its place.
  return days.flatMap((day) => names[day - 1] ?? []);
}
