import { beforeEach, expect, test } from 'vitest';
import {
  clearPinClockInEvent,
  getActiveCashierSession,
  getPinClockInEvent,
  requestPinClockInPrompt,
  resetActiveCashierSession,
  setActiveCashierSession,
  subscribeActiveCashierSession,
} from '.';

beforeEach(() => void resetActiveCashierSession());

test('a change keeps the other fields and leaves records that were read before as they are', () => {
  const before = setActiveCashierSession({ cashierId: 5, stationId: 2, drawerId: 3 });
  setActiveCashierSession({ stationId: 4, drawerId: null, cashierId: undefined });
  expect(getActiveCashierSession()).toMatchObject({ cashierId: 5, stationId: 4, drawerId: null });
  expect(before.stationId).toBe(2);
});

test('a clock-in prompt outlasts the clearing of an older one, but not its session', () => {
  requestPinClockInPrompt({ tenant: 'acme', userId: 1 });
  const older = getPinClockInEvent()?.eventId ?? 0;
  requestPinClockInPrompt({ tenant: ' ', userId: 3 });
  requestPinClockInPrompt({ tenant: 'acme', userId: 1.5 });
  requestPinClockInPrompt({ tenant: ' ACME ', userId: 2, employeeName: 'Al' });
  clearPinClockInEvent(older);
  expect(getPinClockInEvent()).toMatchObject({ tenant: 'acme', userId: 2, employeeName: 'Al', eventId: older + 1 });

  const seen: unknown[] = [];
  const stop = subscribeActiveCashierSession(() => seen.push(getPinClockInEvent()));
  resetActiveCashierSession();
  stop();
  expect(seen).toEqual([null]);
});
