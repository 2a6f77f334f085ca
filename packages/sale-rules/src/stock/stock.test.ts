/*
 * Checks the stock rules through the folder's index: availability badges, snoozes, quick prices,
 * bulk moves between stock rooms and the repair of a changed package. The move tests share one
 * valid move and override single fields of it, so that each row fails for the reason it names. The
 * same bad moves go through both the validator and the parser, which must agree.
 */
import { expect, test } from 'vitest';
import {
  buildSnoozePayload,
  canMakeProductAvailable,
  getAvailabilityBadge,
  isCatalogInactive,
  parsePendingStockRoomMove,
  rldPackageProfileRepairInventoryId,
  stockRoomMoveStorageKey,
  validateBulkStockRoomMove,
  validateQuickPriceInput,
} from '.';

const snoozeActiveUntil = '2026-06-15T22:00:00Z';

// The columns are the product, its badge, whether the catalog counts it as inactive, and whether
// it can be made available. A null or unreadable quantity is not taken for zero, while '0' shows
// "Out of stock" even during a snooze. With a snooze running, active=false alone reads as snoozed,
// not as switched off.
test.each([
  [{ quantity: null }, null, false, false],
  [{ quantity: 'many' }, null, false, false],
  [{ quantity: '0', snoozeActiveUntil }, 'Out of stock', false, true],
  [{ active: false, snoozeActiveUntil }, 'Snoozed', false, true],
  [{ catalogActive: false, snoozeActiveUntil }, 'Snoozed', true, true],
  [{ active: false }, 'Inactive', true, true],
  [{ snoozeActiveUntil: '' }, null, false, true],
])('%j shows %s', (product, badge, switchedOff, canRestore) => {
  expect(getAvailabilityBadge(product)).toBe(badge);
  expect(isCatalogInactive(product)).toBe(switchedOff);
  expect(canMakeProductAvailable(product)).toBe(canRestore);
});

test('"indefinitely" is never sent as a snooze', () => {
  expect(buildSnoozePayload('ALL_DAY')).toEqual({ preset: 'ALL_DAY' });
  expect(() => buildSnoozePayload('INDEFINITE')).toThrow('active=false');
});

// The double nearest to 1.005 lies just below it, so it rounds to 1 and not 1.01. Trailing letters
// are dropped, but a thousands comma is refused, so '1,250' can't pass as 1.
test.each([
  [' 12.345 ', true, 12.35],
  ['1.005', true, 1],
  ['12abc', true, 12],
  ['0', false, 0],
  ['', false, 0],
  ['Infinity', false, 0],
  ['1,250', false, 0],
])('the quick price "%s"', (text, ok, price) => expect(validateQuickPriceInput(text)).toMatchObject({ ok, price }));

const item = { productId: 7, fromRoom: 'SALES' };
const move = {
  storeId: 1,
  menuId: 2,
  toRoom: 'WASTE',
  requestKey: '0a1b2c3d-0000-4000-8000-00000000abcd',
  items: [item],
};

// The 101 copies of one item get the count message, not the duplicate one, because the length is
// checked before the entries are read. Moving to 'SALES' fails since the shared item already
// stands there.
test.each([
  [{ menuId: '2' }, 'Choose this store and menu before moving stock.'],
  [{ requestKey: move.requestKey.toUpperCase() }, 'A saved request ID is required for this move.'],
  [{ toRoom: 'VAULT' }, 'Choose Sales Floor, Back Stock, or Waste Stock.'],
  [{ items: Array.from({ length: 101 }, () => item) }, 'Select 1–100 products to move.'],
  [{ items: [item, item] }, 'Select each valid product only once.'],
  [{ items: [{ productId: 7 }] }, 'Refresh the selected products to check their current stock areas.'],
  [{ toRoom: 'SALES' }, 'Choose a different destination for every selected product.'],
])('a bad move (%#) is neither sent nor restored', (changes, problem) => {
  expect(validateBulkStockRoomMove({ ...move, ...changes })).toBe(problem);
  expect(parsePendingStockRoomMove(JSON.stringify({ ...move, ...changes }))).toBeNull();
});

test('a kept move comes back clean, under a key of its own owner', () => {
  // The extra note and name must vanish: the parser builds a new move from the fields it knows,
  // and toStrictEqual would notice any leftover.
  const kept = JSON.stringify({ ...move, note: 'x', items: [{ ...item, name: 'Haze' }] });
  expect(parsePendingStockRoomMove(kept)).toStrictEqual(move);
  expect(parsePendingStockRoomMove('{')).toBeNull();

  const owner = { apiBaseUrl: ' https://a.test/v2/// ', tenant: 'a:b', userId: 3, storeId: 1, menuId: 2 };
  // The colon inside the tenant becomes %3A, so it can't be mistaken for the one that separates
  // the parts.
  expect(stockRoomMoveStorageKey(owner)).toBe('brivel_pending_stock_move_v1:https%3A%2F%2Fa.test%2Fv2:a%3Ab:3:1:2');
  for (const userId of [0, -1, '0:profile', ' ']) expect(stockRoomMoveStorageKey({ ...owner, userId })).toBeNull();
  expect(stockRoomMoveStorageKey({ ...owner, tenant: '\ud800' })).toBeNull();
});

test('a changed package is repaired only on the same batch', () => {
  const before = { rldInventoryId: 88, rldPackageContentQuantity: 3.5, rldSaleUnit: 'g' };
  const repair = (changes: object, previous: object = before) =>
    rldPackageProfileRepairInventoryId(
      { productCannabis: previous },
      { productCannabisModel: { ...before, ...changes } },
    );
  // Amount and unit are compared by meaning: '3.5' equals 3.5 and ' G ' equals 'g', so nothing is
  // left to repair.
  expect(repair({ cannabisQuantity: '3.5', uom: ' G ' })).toBeNull();
  expect(repair({ cannabisQuantity: 7 })).toBe(88);
  expect(repair({ uom: 'oz' })).toBe(88);
  // Without an inventory id on the earlier product there is no batch to compare with, so the
  // answer is null; a different id, 89 against 88, throws instead.
  expect(repair({ cannabisQuantity: 7 }, { cannabisQuantity: 1 })).toBeNull();
  expect(() => repair({ cannabisQuantity: 7, rldInventoryId: 89 })).toThrow('could not be verified');
});
