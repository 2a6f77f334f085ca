import { failure, scriptAppService } from '@brivel/api/testing';
import { authStore, setActiveCashierSession, SIGNED_OUT_ACCOUNT } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { RldLiveCatalog } from '@brivel/regulator';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { onCatalogUpdated } from '.';
import { createCatalogSyncService } from './catalog-sync-service';

const CATEGORIES = 'GET category/getAll/8';
const page = (index: number) => `GET product/50/${index}?search=&menuId=8`;
const products = (count: number, firstId = 1) =>
  Array.from({ length: count }, (_, index) => ({ id: firstId + index, name: `Item ${firstId + index}`, basePrice: 2 }));

const sync = createCatalogSyncService({ loadLiveCatalog: async () => null });
const announced = vi.fn();
let service: ReturnType<typeof scriptAppService>;

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  service = scriptAppService({ [CATEGORIES]: [{ id: 1, name: 'Teas', color: 'green' }], [page(0)]: products(2) });
  announced.mockClear();
  return onCatalogUpdated(announced);
});

test('a pass reads until a page is short, stores the reduced catalog and announces the records as they came', async () => {
  Object.assign(service.script, { [page(0)]: products(50), [page(1)]: products(50, 51), [page(2)]: [] });
  onCatalogUpdated(announced);

  expect(await sync.syncCatalog(3, 8)).toEqual({ success: true });
  expect(service.sent()).toEqual([CATEGORIES, page(0), page(1), page(2)]);
  expect(await sync.getMeta(3, 8)).toMatchObject({ isOfflineReady: true, categoryCount: 1, productCount: 100 });
  expect(await sync.getCachedCategories(3, 8)).toEqual([
    { id: 1, name: 'Teas', color: 'green', menuId: 8, sequence: 0 },
  ]);
  expect(await sync.searchCachedProducts(3, 8, 'item 100', 0)).toMatchObject([{ id: 100, price: 2, categoryId: 0 }]);
  expect(await sync.searchCachedProducts(3, 8, '', 1)).toEqual([]);
  expect(announced).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ tenantName: 'acme', products: products(100) }),
  );
});

test('unlike the register, the stored catalog keeps category 0, the base price and back stock active', async () => {
  const product = { id: 1, categoryModel: { id: 0 }, categoryId: 5, cashPrice: 9, stockRoom: 'BACK_STOCK' };
  service.script[page(0)] = [{ ...product, basePrice: 2 }];
  await sync.syncCatalog(3, 8);
  expect(await sync.getCachedProducts(3, 8)).toMatchObject([{ categoryId: 0, price: 2, active: true }]);
});

function changeCashier() {
  setActiveCashierSession({ cashierId: 7 });
  return [];
}

test.each([
  ['a refused page', failure(403, 'Not allowed.'), 'Not allowed.'],
  ['a page that is no list', { message: 'Maintenance' }, 'Catalog sync failed'],
  ['the first page once more', products(50), 'Catalog sync failed'],
  ['a change of cashier', changeCashier, 'The signed-in session changed.'],
])('%s leaves the last whole catalog in place', async (_, secondPage, error) => {
  await sync.syncCatalog(3, 8);
  Object.assign(service.script, { [CATEGORIES]: [], [page(0)]: products(50), [page(1)]: secondPage });

  expect(await sync.syncCatalog(3, 8)).toEqual({ success: false, error });
  expect(await sync.getCachedCategories(3, 8)).toHaveLength(1);
  expect(await sync.getCachedProducts(3, 8)).toHaveLength(2);
  expect(announced).toHaveBeenCalledOnce();
});

test('only a list empties the shelf', async () => {
  await sync.syncCatalog(3, 8);
  for (const [reply, left] of [
    [null, 2],
    [[], 0],
  ] as const) {
    service.script[page(0)] = reply;
    await sync.syncCatalog(3, 8);
    expect(await sync.getCachedProducts(3, 8)).toHaveLength(left);
  }
});

test("the caller's own check ends a pass", async () => {
  const result = await sync.syncCatalog(3, 8, () => {
    if (service.requests.length > 0) throw new Error('Another store.');
  });
  expect([result, service.sent()]).toEqual([{ success: false, error: 'Another store.' }, [CATEGORIES]]);
});

const EMPTY_LIVE: RldLiveCatalog = { locationId: 1, inventory: [], products: [], readAt: 0 };
const STOCKED = [{ inventoryId: 1, availableQuantity: 5 }];

test.each<[string, RldLiveCatalog | Error, string[], number]>([
  ['stands in for the menu', { ...EMPTY_LIVE, categories: [{ id: 5 }], products: products(50) }, [], 50],
  ["borrows the menu's categories", EMPTY_LIVE, [CATEGORIES], 0],
  ['that may not replace the products is passed over', { ...EMPTY_LIVE, inventory: STOCKED }, [CATEGORIES, page(0)], 2],
  ['that fails is passed over', new Error('Regulator down'), [CATEGORIES, page(0)], 2],
])('a live catalog %s', async (_, live, sent, productCount) => {
  const loadLiveCatalog = () => (live instanceof Error ? Promise.reject(live) : Promise.resolve(live));
  await createCatalogSyncService({ loadLiveCatalog }).syncCatalog(3, 8);
  expect(service.sent()).toEqual(sent);
  expect(await sync.getMeta(3, 8)).toMatchObject({ productCount });
});

test('a live catalog from before an edit takes nothing back from it, and a newer one stands', async () => {
  let live: RldLiveCatalog | null = null;
  const keeper = createCatalogSyncService({ loadLiveCatalog: async () => live });
  await keeper.takeEdit(3, 8, { productIds: [1], change: { basePrice: 12 } });
  service.script[page(0)] = [{ id: 1, basePrice: 12 }];
  const kept = { ...EMPTY_LIVE, categories: [{ id: 5 }], products: [{ id: 1, basePrice: 10 }] };
  // While the regulator is out of reach the service's menu is read, and then the last live catalog is back.
  for (const [catalog, price] of [
    [null, 12],
    [kept, 12],
    [{ ...kept, readAt: Number.POSITIVE_INFINITY }, 10],
  ] as const) {
    live = catalog;
    await keeper.syncCatalog(3, 8);
    expect(await keeper.getCachedProducts(3, 8)).toMatchObject([{ price }]);
  }
});

test('details are read again once each, and one that cannot be read leaves the old one', async () => {
  Object.assign(service.script, {
    'GET product/3/pos-detail': { id: 3, name: 'New' },
    'GET product/5/pos-detail': failure(403),
  });
  await sync.setCachedProductDetail(3, 8, 5, { id: 5, name: 'Old' });

  expect(await sync.syncProductDetails(3, 8, [3, 3, -1, Number.NaN, 5])).toEqual({ synced: 1, failed: 1 });
  expect(await sync.getCachedProductDetail(3, 8, 3)).toMatchObject({ name: 'New' });
  expect(await sync.getCachedProductDetail(3, 8, 5)).toMatchObject({ name: 'Old' });
});

test('starting the automatic sync again leaves one timer, for the second menu', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  sync.startAutoSync(3, 7);
  sync.startAutoSync(3, 8);
  await vi.advanceTimersByTimeAsync(301_000);
  sync.stopAutoSync();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(service.sent().filter((request) => request.includes('category'))).toEqual([
    'GET category/getAll/7',
    CATEGORIES,
    CATEGORIES,
  ]);
});

async function signOutAndIn() {
  authStore.setState(SIGNED_OUT_ACCOUNT);
  await signInForTest();
}

test.each([
  ['a sign-out ends', signOutAndIn, 1],
  ['a change of store ends', () => authStore.setStoreId(4), 1],
  ['a change of cashier does not end', changeCashier, 3],
])('%s the automatic sync', async (_, change, passes) => {
  vi.useFakeTimers();
  onTestFinished(() => {
    sync.stopAutoSync();
    vi.useRealTimers();
  });
  sync.startAutoSync(3, 8);
  await vi.advanceTimersByTimeAsync(1000);
  await change();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(service.sent().filter((request) => request === CATEGORIES)).toHaveLength(passes);
});
