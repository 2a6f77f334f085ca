import { deviceWallTime, wallTimeIn, weekdayName, type WallTime } from '@brivel/core/rules';
import { twoDigits } from '@brivel/core/values';

export const DEFAULT_STORE_TIME_ZONE = 'America/Denver';

/** Milliseconds since the epoch, or a date. */
export type Instant = number | Date;

/** What the calendar and the clock on the wall show. */
export interface WallClock {
  /** YYYY-MM-DD */
  date: string;
  /** "Monday" to "Sunday" */
  weekday: string;
  /** 0 to 23 */
  hour: number;
  minute: number;
}

function wallClockOf(wall: WallTime): WallClock {
  const date = `${String(wall.year).padStart(4, '0')}-${twoDigits(wall.month)}-${twoDigits(wall.day)}`;
  return { date, weekday: weekdayName(wall), hour: wall.hour, minute: wall.minute };
}

export function deviceWallClock(instant: Instant): WallClock {
  return wallClockOf(deviceWallTime(instant));
}

/** The wall clock of an IANA time zone, or null when the platform doesn't know the zone or the instant is none. */
export function zoneWallClock(instant: Instant, timeZone: string): WallClock | null {
  const wall = wallTimeIn(instant, timeZone);
  return wall ? wallClockOf(wall) : null;
}

/** The zone's wall clock; the device's own for an empty or unknown zone. */
export function wallClock(instant: Instant, timeZone?: string | null): WallClock {
  const zone = timeZone?.trim();
  return (zone ? zoneWallClock(instant, zone) : null) ?? deviceWallClock(instant);
}

/** No caller in the app. */
export function weekdayLongEnUS(instant: Instant, timeZone?: string | null): string {
  return wallClock(instant, timeZone).weekday;
}

export function minutesSinceMidnight({ hour, minute }: WallClock): number {
  return hour * 60 + minute;
}

/** No caller in the app. */
export function minuteOfDay(instant: Instant, timeZone?: string | null): number {
  return minutesSinceMidnight(wallClock(instant, timeZone));
}
