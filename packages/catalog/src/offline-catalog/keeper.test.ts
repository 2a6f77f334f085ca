import { failure, heldReply, scriptAppService, settle } from '@brivel/api/testing';
import {
  captureOfflineOwner,
  connectivityStore,
  offlineStorage,
  setActiveCashierSession,
  sha256Namespace,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import type { BootstrapSnapshot } from '@brivel/records';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { catalogEditRepository as edits } from '../editing';
import { catalogRepository as catalog } from '../reading';
import { buildBootstrapSnapshot, mapProducts } from '../start-data';
import { catalogSyncService as keeper, onCatalogUpdated, savedStartData } from '.';

const PAGE = 'GET product/50/0?search=&menuId=8';
const BULK = 'PUT product/bulk-modify';
const RAISE = { storeId: 3, priceType: 'INCREASE', percentagePrice: 10, reason: 'Costs', requestKey: 'key' } as const;
const detail = (id: number) => `GET product/${id}/pos-detail`;

const dish = (id: number, fields: object = {}) => ({ id, name: `Dish ${id}`, basePrice: 10, active: true, ...fields });
const snapshotOf = (products: object[]): BootstrapSnapshot => ({
  ...buildBootstrapSnapshot({
    selectedStore: { id: 3, menuId: 8 },
    paymentCapabilities: [],
    categories: [{ id: 6 }],
    products,
  }),
  initialProductsComplete: true,
});

let service: ReturnType<typeof scriptAppService>;

async function restart(): Promise<void> {
  resetCoreState();
  await signInForTest();
}

const goOffline = () => connectivityStore.setNetworkConnected(false);
const isReady = async () => (await savedStartData.loadWithReadiness())?.isPrepared;
const shelf = async () =>
  (await catalog.getProducts({ menuId: 8, pageIndex: 0, pageSize: 25 })).map(({ id, price }) => `${id}: ${price}`);
const detailsRead = () => service.sent().filter((sent) => sent.endsWith('/pos-detail'));

beforeEach(async () => {
  await restart();
  service = scriptAppService({ [detail(1)]: dish(1), [detail(2)]: dish(2), [detail(3)]: dish(3) });
});

describe('preparing', () => {
  test('tags that the service fails to tell hold nothing back, are asked for again, and wipe no known ones', async () => {
    const menu = [1, 2, 3, 4, 5, 6].map((id) => dish(id));
    const tags = (id: number) => `GET product-tags/products/${id}`;
    const tagsRead = () => service.sent().filter((sent) => sent.includes('product-tags'));
    const tagsOf = async (id: number) => (await keeper.getCachedProductDetail(3, 8, id))?.controlledTags;
    for (const { id } of menu) {
      service.script[detail(id)] = dish(id, { controlledTags: [], productCannabisModel: { type: 'Flower' } });
      service.script[tags(id)] = [{ id }];
    }
    // For one product an answer, which is no reason to ask for no other.
    service.script[tags(2)] = failure(403);
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    expect([await isReady(), await tagsOf(1), await tagsOf(2)]).toEqual([true, [{ id: 1 }], undefined]);

    for (const { id } of menu) service.script[tags(id)] = failure(501);
    service.requests.length = 0;
    const renamed = [dish(1, { name: 'New' }), ...menu.slice(1)];
    await keeper.prepare(snapshotOf(renamed));
    expect([await isReady(), await tagsOf(1), await tagsOf(6)]).toEqual([true, [{ id: 1 }], undefined]);
    expect(tagsRead().length).toBeLessThan(5);

    for (const { id } of menu) service.script[tags(id)] = [{ id }];
    await restart();
    await keeper.prepare(snapshotOf(renamed));
    expect([await tagsOf(3), await tagsOf(6)]).toEqual([[{ id: 3 }], [{ id: 6 }]]);
    service.requests.length = 0;
    await keeper.prepare(snapshotOf(renamed));
    expect(detailsRead()).toEqual([]);
  });

  test.each([
    ['options', 'GET variant-group/getAll/8', { variantMappings: [{ measurements: [{ variantId: 5 }] }] }],
    ['add-ons', 'GET addOns/getAll/8', { addOnIds: [2] }],
    ['weight tiers', 'GET price-tier/getAll/8', { priceTierId: 4 }],
  ])(
    'a refused list of %s holds back only the products that refer to it, also the first time',
    async (_, list, link) => {
      service.script[list] = failure(403);
      service.script[detail(2)] = dish(2, link);
      const told = '1 product option records could not be prepared.';
      await expect(keeper.prepare(snapshotOf([dish(2)]))).rejects.toThrow(told);
      expect(await isReady()).toBe(false);
      await expect(keeper.prepare(snapshotOf([dish(1), dish(2)]))).rejects.toThrow(told);
      goOffline();
      expect([await isReady(), await shelf()]).toEqual([true, ['1: 10']]);

      connectivityStore.setNetworkConnected(true);
      service.script[list] = [];
      await keeper.prepare(snapshotOf([dish(1), dish(2)]));
      goOffline();
      expect([await isReady(), await shelf()]).toEqual([true, ['1: 10', '2: 10']]);
    },
  );

  test('a menu that an earlier version prepared sells offline after the update, and no other passes for it', async () => {
    const { scope } = captureOfflineOwner();
    const snapshot = snapshotOf([dish(1)]);
    const content = [snapshot.initialProducts, snapshot.storeContext, snapshot.pricingPolicy];
    await offlineStorage.set('native_catalog_prepared:3:8', sha256Namespace(JSON.stringify(content)), scope);
    for (const [saved, ready] of [
      [{ ...snapshot, initialProducts: [] }, false],
      [snapshot, true],
    ] as const) {
      const record = { ownerKey: scope.ownerKey ?? scope.key, snapshot: saved, savedAt: 0, tenantSlug: 'acme' };
      await offlineStorage.set('offline_bootstrap', record, scope);
      await restart();
      expect(await isReady()).toBe(ready);
    }
    // A new price or setting makes no prepared menu unready.
    await savedStartData.save(snapshotOf([dish(1, { basePrice: 12 })]), 'acme');
    expect(await isReady()).toBe(true);
  });

  test('a sale anywhere reads nothing again, and a changed price reads that product alone', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2), dish(3)]));
    service.requests.length = 0;
    await keeper.prepare(snapshotOf([dish(1, { quantity: 4 }), dish(2), dish(3)]));
    expect([await isReady(), detailsRead()]).toEqual([true, []]);

    // Also after a restart, and with the old menu in place until the new price is there.
    await restart();
    const held = heldReply();
    service.script[detail(2)] = held.reply;
    const preparation = keeper.prepare(snapshotOf([dish(1, { quantity: 4 }), dish(2, { basePrice: 12 }), dish(3)]));
    await settle();
    expect([await isReady(), detailsRead()]).toEqual([true, [detail(2)]]);
    goOffline();
    expect(await shelf()).toEqual(['1: 10', '2: 10', '3: 10']);
    connectivityStore.setNetworkConnected(true);
    await held.release(dish(2, { basePrice: 12 }));
    await preparation;
    goOffline();
    expect([await isReady(), await shelf()]).toEqual([true, ['1: 10', '2: 12', '3: 10']]);
  });

  test('an option that changed in no list arrives within a day, while the register stays ready', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const menu = [dish(1), dish(2)];
    await keeper.prepare(snapshotOf(menu));
    service.script[detail(1)] = dish(1, {
      productVariantGroups: [{ id: 1, productVariants: [{ id: 5, price: 5.5 }] }],
    });
    service.script[detail(2)] = failure(403);
    vi.advanceTimersByTime(86_400_000);
    await keeper.prepare(snapshotOf(menu));
    expect(await isReady()).toBe(true);
    expect(await keeper.getCachedProductDetail(3, 8, 1)).toMatchObject({ productVariantGroups: [{ id: 1 }] });
    expect(await keeper.getCachedProductDetail(3, 8, 2)).toMatchObject({ name: 'Dish 2' });
  });
});

describe('an edit', () => {
  test('outlives a pass that began earlier, whose other news counts', async () => {
    const announced = vi.fn();
    onTestFinished(onCatalogUpdated(({ products }) => announced(mapProducts(products))));
    const held = heldReply();
    service.script[PAGE] = held.reply;
    const pass = keeper.syncCatalog(3, 8);
    await settle();
    service.script[detail(1)] = failure(403);
    await edits.updateProductActive(3, 8, 1, false);
    // Added meanwhile, a product has moved another one to a second place.
    await held.release([dish(1), dish(2, { basePrice: 12 }), dish(2, { basePrice: 12 })]);
    await pass;
    expect(announced.mock.calls).toMatchObject([
      [
        [
          { id: 1, active: false },
          { id: 2, price: 12 },
        ],
      ],
    ]);
    expect(await keeper.getCachedProducts(3, 8)).toMatchObject([{ active: false }, { active: true }]);
  });

  test('is what sells offline from that moment on, also after a restart', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    const { reply } = heldReply();
    Object.assign(service.script, { 'GET product/1': dish(1), [detail(1)]: reply, [detail(2)]: reply });
    await edits.updateProductBasePrice(3, 8, 1, 12);
    await edits.updateProductActive(3, 8, 2, false);
    for (const isRestarted of [false, true]) {
      if (isRestarted) await restart();
      goOffline();
      expect([await isReady(), await shelf()]).toEqual([true, ['1: 12']]);
      expect(await catalog.getProductById(1)).toMatchObject({ basePrice: 12 });
    }
  });

  test('whose result only the service knows is read first, and nothing is sold offline until it could be', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    const raise = () => edits.bulkModifyProductPrice(3, 8, { ...RAISE, productIds: [1, 2] });
    service.script[BULK] = () => {
      Object.assign(service.script, {
        [detail(1)]: dish(1, { basePrice: 11 }),
        [detail(2)]: dish(2, { basePrice: 11 }),
      });
      return null;
    };
    await raise();
    goOffline();
    expect([await isReady(), await shelf()]).toEqual([true, ['1: 11', '2: 11']]);

    connectivityStore.setNetworkConnected(true);
    service.script[BULK] = () => ((service.script[detail(2)] = failure(403)), null);
    await raise();
    expect([await isReady(), await keeper.getCachedProductDetail(3, 8, 2)]).toEqual([false, null]);
    service.script[detail(2)] = dish(2, { basePrice: 12.1 });
    await keeper.prepare(snapshotOf([dish(1), dish(2, { basePrice: 12.1 })]));
    expect(await isReady()).toBe(true);
  });

  test('takes the prices with it that its old base price gave, wherever the service states them', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    service.script[detail(1)] = dish(1, { basePrice: 11 });
    await edits.updateProduct(3, 8, 1, dish(1, { basePrice: 11, pricing: { cashPrice: 11 } }));
    Object.assign(service.script, { [BULK]: null, [detail(1)]: dish(1, { basePrice: 12 }) });
    await edits.bulkModifyProductPrice(3, 8, { ...RAISE, productIds: [1] });
    await restart();
    goOffline();
    expect(await shelf()).toEqual(['1: 12', '2: 10']);
  });

  test('of an option that products share has all of them read again before they sell offline', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    await edits.updateVariant(3, 8, 5, { price: 2 });
    expect(await isReady()).toBe(false);
    service.requests.length = 0;
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    expect([await isReady(), detailsRead()]).toEqual([true, [detail(1), detail(2)]]);
  });

  test('during a preparation, which another station takes back, doesn’t stay in the product’s details', async () => {
    const held = heldReply();
    service.script[detail(2)] = held.reply;
    const preparation = keeper.prepare(snapshotOf([dish(1), dish(2)]));
    await settle();
    const raised = dish(1, { basePrice: 12 });
    Object.assign(service.script, { 'GET product/1': dish(1), [detail(1)]: raised, [detail(2)]: dish(2) });
    await edits.updateProductBasePrice(3, 8, 1, 12);
    await held.release(dish(2));
    await preparation;
    service.script[detail(1)] = dish(1);
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    expect(await keeper.getCachedProductDetail(3, 8, 1)).toMatchObject({ basePrice: 10 });
  });
});

test('a cashier who takes over during a pass doesn’t cost the register its menu until the next one', async () => {
  const held = heldReply();
  service.script[PAGE] = held.reply;
  const announced = vi.fn();
  onTestFinished(onCatalogUpdated(announced));
  onTestFinished(keeper.stopAutoSync);
  keeper.startAutoSync(3, 8);
  await settle();
  setActiveCashierSession({ cashierId: 5 });
  keeper.startAutoSync(3, 8);
  service.script[PAGE] = [dish(1)];
  await held.release([dish(1)]);
  await settle();
  expect(announced).toHaveBeenCalledOnce();
});

describe('a slow read', () => {
  test('that an edited option has overtaken is done again, and puts no old option back', async () => {
    const [preparing, tapping] = [heldReply(), heldReply()];
    service.script[detail(1)] = preparing.reply;
    const preparation = keeper.prepare(snapshotOf([dish(1), dish(2)]));
    await settle();
    service.script[detail(1)] = tapping.reply;
    const tap = catalog.getProductById(1, 8);
    await settle();
    await edits.updateVariant(3, 8, 5, { price: 2 });
    service.script[detail(1)] = dish(1, { name: 'New' });
    await preparing.release(dish(1));
    await preparation;
    await tapping.release(dish(1));
    expect(await tap).toMatchObject({ name: 'New' });
    expect(await keeper.getCachedProductDetail(3, 8, 1)).toMatchObject({ name: 'New' });
  });

  test('of an earlier edit doesn’t hide what a later one made of the price', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    const [early, late] = [heldReply(), heldReply()];
    service.script[detail(1)] = early.reply;
    await edits.updateProductActive(3, 8, 1, true);
    Object.assign(service.script, { [BULK]: null, [detail(1)]: late.reply });
    const raised = edits.bulkModifyProductPrice(3, 8, { ...RAISE, productIds: [1] });
    await settle();
    await early.release(dish(1));
    await late.release(dish(1, { basePrice: 11 }));
    await raised;
    goOffline();
    expect(await shelf()).toEqual(['1: 11', '2: 10']);
  });

  test('that is still being written undoes no price that was saved meanwhile', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    const [read, written] = [heldReply(), heldReply()];
    service.script[detail(1)] = read.reply;
    await edits.updateProductActive(3, 8, 1, true);
    const setItem = device.storage.setItem.bind(device.storage);
    const writing = vi.spyOn(device.storage, 'setItem').mockImplementationOnce(async (...entry) => {
      await written.reply();
      return setItem(...entry);
    });
    onTestFinished(() => writing.mockRestore());
    await read.release(dish(1));
    Object.assign(service.script, { 'GET product/1': dish(1), [detail(1)]: heldReply().reply });
    const edit = edits.updateProductBasePrice(3, 8, 1, 12);
    await settle();
    await written.release(null);
    await edit;
    goOffline();
    expect(await shelf()).toEqual(['1: 12', '2: 10']);
  });

  test('that fails after an edited option doesn’t pass the old options off as ready', async () => {
    await keeper.prepare(snapshotOf([dish(1), dish(2)]));
    const held = heldReply();
    service.script[detail(1)] = held.reply;
    const preparation = keeper.prepare(snapshotOf([dish(1, { basePrice: 12 }), dish(2)]));
    await settle();
    await edits.updateVariant(3, 8, 5, { price: 2 });
    service.script[detail(1)] = failure(403);
    const told = expect(preparation).rejects.toThrow('1 product option records could not be prepared.');
    await held.release(failure(403));
    await told;
    expect(await isReady()).toBe(false);
  });
});
