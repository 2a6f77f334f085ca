/*
 * Checks the conversion from a store's wall time to an instant, and the weekday and minute read
 * back from an instant, across time zones, clock changes and unknown zones.
 */
import { expect, test } from 'vitest';
import { minuteOfDay, storeDateTimeEpoch, weekdayLongEnUS } from '.';

// Two rows hold a time that occurs twice in autumn. The search starts from the text read as UTC,
// so Denver gets the earlier instant and Berlin the later one.
test.each([
  ['2026-07-04T12:00', 'America/Denver', '2026-07-04T18:00Z'],
  ['2026-07-04T00:15', 'America/Denver', '2026-07-04T06:15Z'],
  ['2026-07-04T12:00', 'Asia/Kolkata', '2026-07-04T06:30Z'],
  ['2026-11-01T01:30', 'America/Denver', '2026-11-01T07:30Z'],
  ['2026-10-25T02:30', 'Europe/Berlin', '2026-10-25T01:30Z'],
  ['2026-07-04T12:00-06:00', '', '2026-07-04T18:00Z'],
  ['2026-07-04', '', '2026-07-04T00:00Z'],
])('%s in %j is %s', (text, zone, instant) => {
  expect(storeDateTimeEpoch(text, zone)).toBe(Date.parse(instant));
});

test.each([
  ['2026-03-08T02:30', 'America/Denver'],
  ['2026-07-04T12:00:00', 'America/Denver'],
  ['2026-13-04T12:00', 'America/Denver'],
  ['2026-07-04T12:00', 'Mars/Olympus'],
  ['2026-02-31T12:00', ''],
  ['July 4', ''],
])('%s in %j is no instant', (text, zone) => expect(storeDateTimeEpoch(text, zone)).toBeNaN());

test("without a known zone, the device's clock counts", () => {
  // Months count from 0, so 6 is July; 12:05 is minute 12 * 60 + 5 = 725.
  const noon = new Date(2026, 6, 4, 12, 5);
  expect(storeDateTimeEpoch('2026-07-04T12:05:00')).toBe(noon.getTime());
  expect([weekdayLongEnUS(noon, 'Mars/Olympus'), minuteOfDay(noon, '')]).toEqual(['Saturday', 725]);
});
