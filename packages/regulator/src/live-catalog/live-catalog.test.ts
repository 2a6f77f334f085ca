import { WAIT_MS } from '@brivel/api';
import { failure, heldReply, settle, type Script } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { RldCatalogProduct } from '../inventory';
import { createDailyInventory } from './daily-inventory';
import { createLiveCatalog, mobileRldCatalogCanReplaceVisibleProducts } from './live-catalog';
import type { RldCatalogLoadOptions, RldCatalogUpdate } from './live-catalog.types';
import {
  CAPABILITIES,
  CATALOG,
  GELATO,
  HOUR,
  INVENTORY,
  JAR,
  LIGHTER,
  LIVE,
  MENU,
  openDispensary,
  REFRESHED_CATALOG,
} from './testing/dispensary';

const ids = (products: RldCatalogProduct[] | undefined) => products?.map(({ id }) => id);

async function openRegister(script: Script = {}) {
  const shop = await openDispensary(script);
  const daily = createDailyInventory();
  const live = createLiveCatalog(daily);
  const updates: RldCatalogUpdate[] = [];
  live.onMobileRldCatalogUpdated((update) => updates.push(update));
  return {
    ...shop,
    ...live,
    updates,
    load: (options?: RldCatalogLoadOptions) => live.loadMobileRldCatalog(3, 1, options),
    browse: async () => ids(await live.applyMobileRldBrowseStock(3, 1, MENU.products)),
    sellOut: () => daily.recordMobileRldSale(3, [GELATO], [{ productId: 1, quantity: 5 }]),
  };
}

test('for a minute loads reuse the catalog, less what was sold; then it is built anew', async () => {
  const register = await openRegister();
  expect(await register.load()).toEqual({
    locationId: 12,
    inventory: [JAR],
    categories: MENU.categories,
    products: [GELATO, LIGHTER],
    readAt: expect.any(Number),
  });
  expect(await register.browse()).toEqual([1, 3]);

  await register.sellOut();
  register.pass(59_999);
  expect(ids((await register.load())?.products)).toEqual([3]);
  expect(await register.browse()).toEqual([3]);
  expect(register.updates).toHaveLength(1);

  register.pass(1);
  await register.load();
  expect(register.updates).toHaveLength(2);
  expect(register.count(INVENTORY)).toBe(1);
});

test.each([{ activeProvider: 'BIOTRACK' }, { ...LIVE, rldMode: 'DISABLED' }, { ...LIVE, effectiveProvider: '' }])(
  'a store that turns to %o has no live catalog, and its menu is no longer narrowed',
  async (capabilities) => {
    const register = await openRegister();
    await register.load();
    register.script[CAPABILITIES] = capabilities;
    expect(await register.load()).toBeNull();
    expect(await register.browse()).toEqual([1, 2, 3]);
  },
);

test('callers share one load; one in the background doesn’t wait and hears of it later', async () => {
  const held = heldReply();
  const register = await openRegister({ [CATALOG]: held.reply });
  register.onMobileRldCatalogUpdated(() => {
    throw new Error('Broken view');
  });
  const heard: unknown[] = [];
  register.onMobileRldCatalogUpdated(({ catalog }) => heard.push(catalog));

  expect(await register.load({ background: true })).toBeNull();
  const joined = [register.load(), register.load({ refresh: true })];
  await settle();
  expect(register.getActiveMobileRldCatalogSyncs()).toEqual([{ storeId: 3, menuId: 1, tenantName: 'acme' }]);
  await held.release(MENU);

  const [first, second] = await Promise.all(joined);
  expect(second).toBe(first);
  expect(heard).toEqual([first]);
  expect([register.count(CATALOG), register.count(REFRESHED_CATALOG)]).toEqual([1, 0]);
  expect(register.getActiveMobileRldCatalogSyncs()).toEqual([]);
});

test('a page of the menu waits only as long as staff do to hear whether the store is live; its load goes on', async () => {
  const held = heldReply();
  const register = await openRegister({ [CAPABILITIES]: held.reply });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const givenUp = vi.fn();
  register.load({ background: true }).catch(givenUp);
  const refreshed = register.load({ refresh: true });
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expect(givenUp).toHaveBeenCalledOnce();
  await held.release(LIVE);
  expect(ids((await refreshed)?.products)).toEqual([1, 3]);
  expect(register.count(CATALOG)).toBe(1);
});

test('a caller that wants new inventory waits for a plain load and then runs its own', async () => {
  const held = heldReply();
  const register = await openRegister({ [CATALOG]: held.reply });
  const plain = register.load();
  await settle();
  register.script[INVENTORY] = { inventory: [{ inventoryId: 71, availableQuantity: 1 }] };
  const forced = register.load({ refresh: true, refreshInventory: true });
  await settle();
  expect(register.count(INVENTORY)).toBe(1);
  await held.release(MENU);
  expect([ids((await plain)?.products), ids((await forced)?.products)]).toEqual([
    [1, 3],
    [2, 3],
  ]);
});

test('a failed load is reported, and falls back to the cached catalog only while that is fresh', async () => {
  const register = await openRegister({ [REFRESHED_CATALOG]: failure(422, 'No menu') });
  await register.load();
  register.pass(30_000);
  expect(ids((await register.load({ refresh: true }))?.products)).toEqual([1, 3]);
  await settle();
  expect(register.reports()).toMatchObject([
    {
      reason: 'RLD_INVENTORY_SYNC_FAILED',
      message: 'No menu',
      storeId: 3,
      context: { rldSyncStage: 'catalog-refresh' },
    },
  ]);
  await expect(register.load({ refresh: true, refreshInventory: true })).rejects.toThrow('No menu');

  register.pass(31_000);
  await expect(register.load({ refresh: true })).rejects.toThrow('No menu');
  expect(ids((await register.load({ refresh: true, background: true }))?.products)).toEqual([1, 3]);
  await settle();
  expect(testDevice.logged).toContainEqual(expect.objectContaining({ message: 'Mobile DAV2I catalog sync failed.' }));
});

test('a catalog built from an outdated inventory is due at once', async () => {
  const register = await openRegister();
  await register.load();
  register.pass(4 * HOUR);
  register.script[INVENTORY] = failure(422);
  await register.load();
  await expect(register.load({ refreshInventory: true })).rejects.toThrow('422');
  await settle();
  expect(register.reports()).toMatchObject([
    { context: { rldSyncStage: 'inventory-retrieval', requestMethod: 'GET' } },
  ]);
  await register.load();
  expect(register.updates).toHaveLength(3);
});

test('a change of tenant fails the load, tells nobody and files no report', async () => {
  const held = heldReply();
  const register = await openRegister({ [CATALOG]: held.reply });
  const failed = register.load().catch((error: unknown) => error);
  await settle();
  await signInForTest({ tenant: 'other' });
  await held.release(MENU);
  expect(await failed).toEqual(new Error('Workspace changed while loading products.'));
  expect([register.updates, register.reports()]).toEqual([[], []]);
});

test('a change of tenant before the capabilities arrive is no failure', async () => {
  const held = heldReply();
  const register = await openRegister({ [CAPABILITIES]: held.reply });
  const loading = register.load();
  await settle();
  await signInForTest({ tenant: 'other' });
  await held.release(LIVE);
  expect(await loading).toBeNull();
});

test('a load that was cleared stores nothing', async () => {
  const held = heldReply();
  const register = await openRegister({ [CATALOG]: held.reply });
  const cleared = register.load();
  await settle();
  register.clearMobileRldCatalog(3);
  await held.release(MENU);
  expect(await cleared).toBeNull();
  expect(register.updates).toEqual([]);
});

test('an import’s inventory overtakes a running load, whose callers get the newer catalog', async () => {
  const held = heldReply();
  const register = await openRegister({ [CATALOG]: held.reply });
  const older = register.load();
  await settle();
  const inventorySnapshot = { inventory: [{ inventoryId: 71, availableQuantity: 1 }], startedAt: 0 };
  const newer = await register.load({ refresh: true, inventorySnapshot });
  await held.release(MENU);
  expect(ids(newer?.products)).toEqual([2, 3]);
  expect(await older).toBe(newer);
  expect(register.count(INVENTORY)).toBe(1);
});

test('clearing one menu leaves the menu whose id begins alike', async () => {
  const register = await openRegister({ [CATALOG.replace('menu/1', 'menu/11')]: MENU });
  await Promise.all([register.load(), register.loadMobileRldCatalog(3, 11)]);
  register.clearMobileRldCatalog(3, 1);
  expect(await register.browse()).toEqual([1, 2, 3]);
  expect(ids(await register.applyMobileRldBrowseStock(3, 11, MENU.products))).toEqual([1, 3]);
});

test('an empty catalog replaces the shown products only when nothing is in stock', () => {
  const empty = { locationId: null, products: [], readAt: 0 };
  expect(mobileRldCatalogCanReplaceVisibleProducts({ ...empty, inventory: [JAR] })).toBe(false);
  expect(mobileRldCatalogCanReplaceVisibleProducts({ ...empty, inventory: [{ availableQuantity: 0 }] })).toBe(true);
});
