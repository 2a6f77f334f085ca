/*
 * Checks what the search and the type filter find together, and that a day's end follows the
 * calendar.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { matchingOrders, midnightOf } from './list-state';
import { readListedOrder } from './listed-order';

/**
 * "5" finds 15 by its number and 16 through its table, "Patio 5".
 */
const ORDERS = [
  { id: 15, customerName: 'Ana Ruiz', orderTypeModel: { id: 2, type: 'Takeout' } },
  { id: 16, tableNumber: 'Patio 5' },
  { id: 17, paid: true, orderType: 'Dine In' },
];

test.each([
  ['5', null, [15, 16]],
  ['#16', null, [16]],
  ['Table p', null, [16]],
  // Part of "Table", which is no guest's name.
  ['le', null, []],
  [' r', null, [15]],
  ['  ', null, [15, 16, 17]],
  ['DINE', null, [17]],
  ['', 2, [15]],
])('"%s" among type %s', (search, typeId, found) => {
  const orders = ORDERS.map((order) => readListedOrder(order, false));
  expect(matchingOrders(orders, typeId, search).map(({ id }) => id)).toEqual(found);
});

test('the day on which the clocks go back has 25 hours', () => {
  vi.stubEnv('TZ', 'America/Denver');
  onTestFinished(() => void vi.unstubAllEnvs());
  // Noon in Denver, after the change. That day runs from 06:00 UTC to 07:00 UTC on the next, hence
  // 25 hours.
  const noon = Date.parse('2026-11-01T19:00:00Z');
  expect((midnightOf(noon, 1) - midnightOf(noon)) / 3_600_000).toBe(25);
});
