// A coupon numbers its days from 1 for Monday to 7 for Sunday.

export const WEEKDAYS: readonly string[] = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];

const FULL_WEEKDAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

export type WeekdayStyle = 'full' | 'short';

export function isDayNumber(day: unknown): day is number {
  return typeof day === 'number' && Number.isInteger(day) && day >= 1 && day <= 7;
}

export function dayNumber(fullName: string): number {
  return FULL_WEEKDAYS.indexOf(fullName) + 1;
}

export function dayNames(days: readonly number[], style: WeekdayStyle): string[] {
  const names = style === 'short' ? WEEKDAYS : FULL_WEEKDAYS;
  return days.flatMap((day) => names[day - 1] ?? []);
}
