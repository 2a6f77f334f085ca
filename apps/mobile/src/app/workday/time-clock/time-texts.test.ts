import { expect, test } from 'vitest';
import { breakConfirmation, formatMoment, onBreakText } from './time-texts';

const JULY = Date.UTC(2026, 6, 4, 20, 30);
const pause = (status: string, plannedEndAt: number | null, reminderStatus: string) => ({
  status,
  startAt: 0,
  plannedEndAt,
  reminderStatus,
});

test('a moment is told in the store’s zone, and an unknown zone is no crash', () => {
  expect(formatMoment(JULY, 'America/Denver')).toMatch(/2:30/);
  expect(formatMoment(JULY, 'UTC')).toMatch(/8:30.*UTC/);
  expect(formatMoment(JULY, 'Nowhere/Town')).toMatch(/\d:\d\d/);
});

test.each([
  [[], /^Your break has started\. No email reminder is scheduled for this break\. End your break/],
  [
    [pause('ACTIVE', null, 'UNCERTAIN'), pause('CLOSED', JULY, 'SENT')],
    /^Your break has started\. Email delivery could not/,
  ],
  [
    [pause('CLOSED', null, 'SENT'), pause('CLOSED', JULY, 'SCHEDULED')],
    /^Planned return: .*8:30.*\. An email reminder is scheduled/,
  ],
])('the confirmation speaks of the running break, else of the last (%#)', (breaks, text) => {
  expect(breakConfirmation({ id: 1, status: 'ON_BREAK', clockOutAt: null, breaks }, 'UTC')).toMatch(text);
});

test.each([
  [JULY - 119_999, 'On break · 1 minute'],
  [JULY - 120_000, 'On break · 2 minutes'],
  [JULY + 60_000, 'On break · 0 minutes'],
  [NaN, 'On break'],
])('a break begun at %d reads "%s"', (startAt, text) => expect(onBreakText(startAt, JULY)).toBe(text));
