// Dates are put together here from their numbers: engines differ in their English forms, and newer ones put a narrow
// no-break space before AM and PM, which a printer shows as "?".
import { deviceWallTime, wallTimeIn, type WallTime } from '@brivel/core/rules';
import { twoDigits } from '@brivel/core/values';

/** When and where a paper is printed. */
export interface PrintMoment {
  /** Milliseconds since the epoch. */
  readonly now: number;
  /** An IANA name; absent or unknown means the zone the app runs in. */
  readonly timeZone?: string;
}

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

export function isValidTime(time: unknown): time is number {
  return typeof time === 'number' && !Number.isNaN(new Date(time).getTime());
}

export function localWallTime(time: number, { timeZone }: PrintMoment): WallTime {
  return (timeZone ? wallTimeIn(time, timeZone) : undefined) ?? deviceWallTime(time);
}

export function monthName({ month }: WallTime): string {
  return MONTHS[month - 1] ?? '';
}

/** "3:05", on a 12-hour clock. */
export function hourAndMinute({ hour, minute }: WallTime): string {
  return `${hour % 12 || 12}:${twoDigits(minute)}`;
}

export function meridiem({ hour }: WallTime): 'AM' | 'PM' {
  return hour < 12 ? 'AM' : 'PM';
}

function timeWithSeconds(wall: WallTime): string {
  return `${hourAndMinute(wall)}:${twoDigits(wall.second)} ${meridiem(wall)}`;
}

/** "03-07-2025 1:05:09 PM" */
export function receiptDateText(time: number, moment: PrintMoment): string {
  const wall = localWallTime(time, moment);
  return `${twoDigits(wall.month)}-${twoDigits(wall.day)}-${wall.year} ${timeWithSeconds(wall)}`;
}

/** "3/7/2025, 1:05:09 PM" */
export function localDateTimeText(time: number, moment: PrintMoment): string {
  const wall = localWallTime(time, moment);
  return `${wall.month}/${wall.day}/${wall.year}, ${timeWithSeconds(wall)}`;
}
