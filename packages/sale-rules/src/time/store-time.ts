import { parseIsoTime, twoDigits } from '@brivel/core/values';
import { zoneWallClock } from './wall-clock';

const WALL_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d$/;

/**
 * The instant at which the store's clock shows "YYYY-MM-DDTHH:MM". Without a zone the text is read as ISO 8601, in
 * the device's zone unless it has an offset. NaN for an unreadable text, an unknown zone, or a time that the clocks skip.
 */
export function storeDateTimeEpoch(text: string, timeZone?: string | null): number {
  if (!timeZone) return parseIsoTime(text);
  if (!WALL_TIME.test(text)) return NaN;

  // The zone's offset depends on the very instant that is sought, so guess, look at the clock, and correct.
  const target = Date.parse(`${text}Z`);
  let guess = target;
  for (let pass = 0; pass < 4; pass += 1) {
    const clock = zoneWallClock(guess, timeZone);
    if (!clock) return NaN;
    const shown = `${clock.date}T${twoDigits(clock.hour)}:${twoDigits(clock.minute)}`;
    if (shown === text) return guess;
    guess += target - Date.parse(`${shown}Z`);
  }
  return NaN;
}
