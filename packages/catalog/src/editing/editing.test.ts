import { failure, heldReply, scriptAppService } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { StockRoomMove } from '@brivel/records';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { canEditCatalog, catalogEditRepository as edits } from '.';

const SAVE = 'PUT product/update/4';
const DETAIL = 'GET product/4/pos-detail';
const REPAIR = 'POST cannabis-compliance/admin/stores/3/inventory/5/compliance-profile/repair';
const CATEGORIES = 'GET category/getAll/8';
const LINK = 'GET cannabis-compliance/stores/3/transition-status';
const page = (size: number, index: number) =>
  `GET product/menu/8/paged?pageSize=${size}&pageIndex=${index}&status=false&skipAvailabilityFilter=true`;

const jar = (cannabisQuantity: number) => ({ id: 4, productCannabisModel: { rldInventoryId: 5, cannabisQuantity } });
let service: ReturnType<typeof scriptAppService>;

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  service = scriptAppService();
});

test("either the account's or the acting cashier's role allows edits", () => {
  expect(canEditCatalog({ profileRole: 'cashier', actingCashierRole: 'Role-Store Manager' })).toBe(true);
  expect(canEditCatalog({ profileRole: 'budtender', actingCashierRole: null })).toBe(false);
});

test('a change is refused offline, and a refused one rebuilds nothing', async () => {
  service.script['DELETE product/4'] = failure(403, 'Not allowed.');
  await expect(edits.deleteProduct(3, 8, 4)).rejects.toThrow('Not allowed.');
  connectivityStore.setServerReachable(false);
  await expect(edits.deleteProduct(3, 8, 4)).rejects.toThrow('Catalog edits require a connection.');
  expect(service.sent()).toEqual(['DELETE product/4']);
});

test('a new price goes out with the whole product and the approval', async () => {
  const tea = { id: 4, name: 'Tea', basePrice: 2 };
  service.script['GET product/4'] = tea;
  await edits.updateProductBasePrice(3, 8, 4, 5, { managerId: 9, managerPin: '1234' });
  expect(service.sent()).toEqual(['GET product/4', SAVE, DETAIL]);
  const approval = { priceApprovalManagerId: 9, priceApprovalManagerPin: '1234' };
  expect(service.requests[1]?.body).toEqual({ ...tea, basePrice: 5, ...approval });
});

test('nobody waits for the catalog to be read again, which happens once for a run of edits', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const held = heldReply();
  Object.assign(service.script, { [DETAIL]: held.reply, [CATEGORIES]: held.reply });
  for (const active of [false, true, false]) {
    await edits.updateProductActive(3, 8, 4, active);
    await vi.advanceTimersByTimeAsync(2000);
  }
  expect(service.sent()).not.toContain(CATEGORIES);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(service.sent().filter((request) => request === CATEGORIES)).toHaveLength(1);
});

test.each([
  ['the answer was lost', 504, 1],
  ['it was refused', 403, 0],
])('the menu is read again for an edit that failed when %s', async (_, status, reads) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  service.script[SAVE] = failure(status);
  const failed = expect(edits.updateProduct(3, 8, 4, { id: 4, basePrice: 5 })).rejects.toThrow();
  await vi.advanceTimersByTimeAsync(60_000);
  await failed;
  expect(service.sent().filter((request) => request === CATEGORIES)).toHaveLength(reads);
});

test('a price is not saved over a product that could not be read', async () => {
  await expect(edits.updateProductBasePrice(3, 8, 4, 5)).rejects.toThrow('The service sent no product.');
  expect(service.sent()).toEqual(['GET product/4']);
});

test("a change stands when the device's copy can't be read again", async () => {
  Object.assign(service.script, { 'POST product': { id: 4 }, [DETAIL]: failure(403), [CATEGORIES]: failure(403) });
  expect(await edits.createProduct(3, 8, { name: 'Tea' })).toEqual({ id: 4 });
  expect(service.sent()).toContain(DETAIL);
});

test.each<[string, number | null, number, Response | undefined, string[], string | null]>([
  ['is repaired after the save', 3, 7, undefined, [SAVE, REPAIR, DETAIL], null],
  ['that is unchanged is not', 3, 3.5, undefined, [SAVE, DETAIL], null],
  ['is not saved without a store', null, 7, undefined, [], 'Select the product store'],
  ['whose repair fails says so', 3, 7, failure(409, 'Locked.'), [SAVE, REPAIR], 'before selling this product. Locked.'],
])("a regulator item's package %s", async (_, storeId, quantity, repair, sent, message) => {
  service.script[REPAIR] = repair;
  const saving = edits.updateProduct(storeId, 8, 4, jar(quantity), null, jar(3.5));
  await (message ? expect(saving).rejects.toThrow(message) : saving);
  expect(service.sent()).toEqual(sent);
});

test('arguments reach the service in its own order, and each assignment has a key of its own', async () => {
  await edits.updateMultiProductActive(3, null, [1, 2], false);
  await edits.updatePriceTierValue(3, null, 7, 'sevenGrams', 60);
  await edits.assignProductTags(3, null, 4, [2]);
  await edits.assignProductTags(undefined, 8, 4, [2]);

  const [status, price, first, second] = service.requests;
  expect([status?.path, status?.body, price?.path]).toEqual([
    'product/status/false',
    [1, 2],
    'price-tier/seven-gram/7/60',
  ]);
  expect(first?.body).toEqual({ tagIds: [2], storeId: 3, requestKey: first?.headers['x-idempotency-key'] });
  expect(second?.body).toMatchObject({ storeId: null });
  expect(second?.headers['x-idempotency-key']).not.toBe(first?.headers['x-idempotency-key']);
});

const MOVE: StockRoomMove = {
  storeId: 3,
  menuId: 8,
  toRoom: 'WASTE',
  requestKey: 'key',
  items: [5, 6].map((productId) => ({ productId, fromRoom: 'SALES' })),
};
const BULK_MOVE = 'PATCH product/stock-room/bulk';
const inWaste = (...ids: number[]) => ids.map((id) => ({ id, stockRoom: 'WASTE' }));

test.each([
  [inWaste(5), 'is incomplete'],
  [inWaste(5, 5), 'does not confirm'],
  [inWaste(5, 7), 'does not confirm'],
  [[...inWaste(5), { id: 6, stockRoom: 'SALES' }], 'does not confirm'],
])('a move answered with %j is not taken for made', async (reply, message) => {
  service.script[BULK_MOVE] = reply;
  await expect(edits.moveProductStockRoomsBulk(MOVE)).rejects.toThrow(message);
  expect(service.sent()).toEqual([BULK_MOVE]);
});

test("a confirmed move gives its products, unless the caller's store has changed meanwhile", async () => {
  service.script[BULK_MOVE] = inWaste(6, 5);
  expect(await edits.moveProductStockRoomsBulk(MOVE)).toEqual(inWaste(6, 5));

  const sentBefore = service.requests.length;
  const assertScope = () => {
    if (service.requests.length > sentBefore) throw new Error('Another store.');
  };
  await expect(edits.moveProductStockRoomsBulk(MOVE, assertScope)).rejects.toThrow('Another store.');
  expect(service.sent().slice(sentBefore)).toEqual([BULK_MOVE]);
});

test("an editor's lists fall back to the pages and to a menu's number, and drop what has no id", async () => {
  const fifty = Array.from({ length: 50 }, (_, index) => ({ id: index + 1 }));
  Object.assign(service.script, {
    [page(50, 0)]: { content: fifty },
    [page(50, 1)]: [{ id: '51' }, { name: 'Stray' }],
  });
  expect(await edits.fetchProducts(8, 3)).toEqual([...fifty, { id: 51 }]);
  expect(await edits.fetchMenu(8)).toEqual({ id: 8, name: 'Menu #8' });
});

const everyRoom = () => edits.fetchProducts(8, 3, { includeAllStockRooms: true, isCannabis: true });

test.each<[object, number[] | string]>([
  [{ effectiveProvider: ' dav2i', rldLocationId: 12 }, [1]],
  [{ effectiveProvider: 'BIOTRACK' }, [1, 2]],
  [{ effectiveProvider: 'RLD' }, 'could not be checked'],
])('the products of a store whose link is %j', async (link, outcome) => {
  const products = [12, 13].map((locationId, index) => ({ id: index + 1, productCannabisModel: { locationId } }));
  Object.assign(service.script, { [page(2000, 0)]: products, [LINK]: link });
  if (typeof outcome === 'string') await expect(everyRoom()).rejects.toThrow(outcome);
  else expect((await everyRoom()).map(({ id }) => id)).toEqual(outcome);
});

test('a link that is not confirmed in ten seconds is given up', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  service.script[LINK] = () => new Promise(() => {});
  const outcome = everyRoom().catch((error: unknown) => error);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await outcome).toMatchObject({ message: expect.stringContaining('could not be checked') });
  expect(service.requests.find(({ path }) => LINK.endsWith(path))?.signal?.aborted).toBe(true);
});
