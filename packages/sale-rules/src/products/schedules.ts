import { asRecord, isRecord, recordsIn, trimmedText, type UnknownRecord } from '@brivel/core/values';
import {
  DEFAULT_STORE_TIME_ZONE,
  minutesSinceMidnight,
  wallClock,
  type Instant,
  type WallClock,
} from '../time/wall-clock';

/** Hours are written like "9:00 AM". */
export interface WorkingHoursModel {
  openingHour?: string;
  closingHour?: string;
  /** Closed all day. */
  offHours?: boolean;
}

export interface WorkingDayModel {
  /** "Monday" to "Sunday" */
  day?: string;
  workingHoursModel?: WorkingHoursModel | null;
}

/** A product or a category. Its days are meant to be `WorkingDayModel`s, but come from the service unread. */
export interface Scheduled {
  workingDayModels?: readonly unknown[] | null;
}

/** Judges schedules at one instant, and reads each time zone's clock only once for it. */
export interface ScheduleEvaluation {
  /** Within today's hours. An empty zone is the device's. */
  available(record: Scheduled, timeZone?: string | null): boolean;
  /** Open at any time today. An empty zone is the stores' default. */
  productAvailableOnDay(record: Scheduled, timeZone?: string | null): boolean;
}

export function storeTimeZoneOrDefault(timeZone: string | null | undefined): string {
  return timeZone?.trim() || DEFAULT_STORE_TIME_ZONE;
}

/** Minutes since midnight, or null when the text is no time. */
function parseClockTime(text: unknown): number | null {
  const match = /^(\d{1,2}):([0-5]\d)\s*([AP])M$/.exec(trimmedText(text).toUpperCase());
  if (!match) return null;
  const written = Number(match[1]);
  const hour = (written === 12 ? 0 : written) + (match[3] === 'P' ? 12 : 0);
  return hour > 23 ? null : hour * 60 + Number(match[2]);
}

function hasHours(day: UnknownRecord): boolean {
  return isRecord(day.workingHoursModel);
}

function isOpenDay(day: UnknownRecord): boolean {
  return hasHours(day) && asRecord(day.workingHoursModel).offHours !== true;
}

function isWithinHours(day: UnknownRecord, minute: number): boolean {
  const hours = asRecord(day.workingHoursModel);
  const opens = parseClockTime(hours.openingHour);
  const closes = parseClockTime(hours.closingHour);
  if (opens === null || closes === null) return false;
  // Closing before opening runs across midnight; closing at the opening hour is open around the clock.
  return opens < closes ? minute >= opens && minute < closes : minute >= opens || minute < closes;
}

export function createScheduleEvaluation(instant: Instant): ScheduleEvaluation {
  const clocks = new Map<string, WallClock>();
  function clockIn(timeZone: string): WallClock {
    const clock = clocks.get(timeZone) ?? wallClock(instant, timeZone);
    clocks.set(timeZone, clock);
    return clock;
  }

  return {
    available(record, timeZone) {
      const days = recordsIn(record.workingDayModels);
      if (!days.some(hasHours)) return true;
      const clock = clockIn(trimmedText(timeZone));
      const today = days.find(({ day }) => day === clock.weekday);
      return today !== undefined && isOpenDay(today) && isWithinHours(today, minutesSinceMidnight(clock));
    },
    productAvailableOnDay(record, timeZone) {
      const days = recordsIn(record.workingDayModels);
      if (!days.some(hasHours)) return true;
      const weekday = clockIn(storeTimeZoneOrDefault(timeZone)).weekday.toLowerCase();
      return days.some((entry) => trimmedText(entry.day).toLowerCase() === weekday && isOpenDay(entry));
    },
  };
}

/** No caller in the app. */
export function isCategoryAvailableNow(
  category: Scheduled,
  now: Instant = Date.now(),
  timeZone?: string | null,
): boolean {
  return createScheduleEvaluation(now).available(category, timeZone);
}

/** No caller in the app. */
export function isProductAvailableOnDay(
  product: Scheduled,
  now: Instant = Date.now(),
  timeZone?: string | null,
): boolean {
  return createScheduleEvaluation(now).productAvailableOnDay(product, timeZone);
}
