import { sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, scriptAppService, type Script } from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import {
  activateMobileRldInventoryScope,
  clearMobileDailyRldMemory,
  clearMobileRldCatalog,
  recordMobileRldSale,
} from '@brivel/regulator';
import { POS_CATEGORY_NEEDS_PRICE } from '@brivel/sale-rules';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { catalogSyncService, savedStartData } from '../offline-catalog';
import { buildBootstrapSnapshot } from '../start-data';
import { type CatalogPageQuery, catalogRepository as catalog } from '.';

const CAPABILITIES = 'GET cannabis-compliance/stores/3/capabilities';
const DETAIL = 'GET product/4/pos-detail';
const GROUPS = 'GET variant-group/getAll/8';
const ADD_ONS = 'GET addOns/getAll/8';

const SIZES = [{ id: 1, productVariants: [{ id: 5, variantName: 'Large', price: 1, active: true }] }];
const LINKED = { id: 4, productVariantGroups: [], variantMappings: [{ measurements: [{ variantId: 5 }] }] };

const snapshotOf = (products: object[]) =>
  buildBootstrapSnapshot({
    selectedStore: { id: 3, menuId: 8 },
    paymentCapabilities: [],
    categories: [{ id: 6 }],
    products,
  });

const TEA = { id: 1, name: 'Tea' };
let service: ReturnType<typeof scriptAppService>;

const goOffline = () => connectivityStore.setNetworkConnected(false);
const ids = (products: readonly { id: number }[]) => products.map(({ id }) => id);
const page = async (query: Partial<CatalogPageQuery> = {}) =>
  ids(await catalog.getProducts({ menuId: 8, storeId: 3, search: '', pageIndex: 0, pageSize: 25, ...query }));

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  clearMobileRldCatalog();
  clearMobileDailyRldMemory();
  service = scriptAppService();
  await savedStartData.save(snapshotOf([TEA, { id: 2, active: false }]), 'acme');
});

test("offline, the saved catalog answers for its own menu and for no other's", async () => {
  goOffline();
  expect([await page(), ids(await catalog.getCategories(8))]).toEqual([[1], [6]]);
  expect([await page({ menuId: 9 }), await catalog.getCategories(9), service.sent()]).toEqual([[], [], []]);
});

test('offline, a dispensary no longer lists or finds what this device has sold out', async () => {
  const dispensary = buildBootstrapSnapshot({
    basicInfo: { businessType: 'cannabis' },
    selectedStore: { id: 3, menuId: 8 },
    paymentCapabilities: [],
    products: [1, 2].map((id) => ({ id, name: 'Haze', productCannabisModel: { rldAvailableQuantity: 2 } })),
  });
  await savedStartData.save(dispensary, 'acme');
  goOffline();
  await activateMobileRldInventoryScope(3, { menuId: 8, capabilities: {} });
  expect(await page({ search: 'haze' })).toEqual([1, 2]);
  await recordMobileRldSale(3, dispensary.initialProducts, [{ productId: 1, quantity: 2 }]);
  expect([await page({ search: 'haze' }), await page()]).toEqual([[2], [2]]);
});

test('the saved catalog is read once, and again after a failed read; another owner has none', async () => {
  resetCoreState();
  await signInForTest();
  goOffline();
  const read = vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('Busy.'));
  onTestFinished(() => read.mockRestore());
  expect(await page()).toEqual([]);
  await Promise.all([page({ search: 't' }), page({ search: 'te' })]);
  expect(await page({ search: 'tea' })).toEqual([1]);
  expect(read.mock.calls.filter(([key]) => key.endsWith('offline_bootstrap'))).toHaveLength(2);

  await savedStartData.save(snapshotOf([{ id: 7 }]), 'acme');
  expect(await page()).toEqual([7]);
  await signInForTest({ id: 13 });
  expect(await page()).toEqual([]);
});

test("online, the service's page answers even while the regulator can't be asked", async () => {
  Object.assign(service.script, {
    [CAPABILITIES]: failure(403),
    'GET product/25/0?search=tea&menuId=8': [{ id: 1 }, { id: 2, stockRoom: 'BACK_STOCK' }],
    'GET product/25/1?search=&menuId=8&categoryId=6&client=cashier': [{ id: 3 }],
  });
  expect([await page({ search: 'tea', categoryId: -2 }), await page({ categoryId: 6, pageIndex: 1 })]).toEqual([
    [1],
    [3],
  ]);
});

test('the products that need a price are picked from the whole menu', async () => {
  const products = [
    { id: 1, createdDate: 1 },
    { id: 2, basePrice: 3 },
    { id: 3, createdDate: 2 },
  ];
  service.script['GET product/menu/8/pos-catalog?slimCategories=true&storeId=3'] = { products };
  expect(await page({ categoryId: POS_CATEGORY_NEEDS_PRICE })).toEqual([3, 1]);
});

test("a live store's pages hold only what the regulator has in stock", async () => {
  const jar = (id: number) => ({ id, basePrice: 5, productCannabisModel: { rldInventoryId: id } });
  Object.assign(service.script, {
    [CAPABILITIES]: { effectiveProvider: 'RLD' },
    'GET cannabis-compliance/inventory?storeId=3&roomType=retail': {
      inventory: [{ inventoryId: 2, availableQuantity: 4 }],
    },
    'GET product/menu/8/pos-catalog?slimCategories=true&refresh=true&storeId=3': { products: [jar(1), jar(2)] },
  });
  expect(await page({ refresh: true })).toEqual([2]);
});

test('a detail is filled from the menu and kept for the time without a connection', async () => {
  Object.assign(service.script, { [DETAIL]: { ...LINKED, addOnIds: [2] }, [GROUPS]: SIZES, [ADD_ONS]: [{ id: 2 }] });
  const detail = await catalog.getProductById(4);
  expect(detail).toMatchObject({ menuId: 8, productVariantGroups: SIZES, productAddOnList: [{ id: 2 }] });

  goOffline();
  expect(await catalog.getProductById(4)).toEqual(detail);
  await expect(catalog.getProductById(5)).rejects.toThrow('Product details are not cached for offline use.');
});

test('a full storage does not strip a product of its options', async () => {
  Object.assign(service.script, { [DETAIL]: LINKED, [GROUPS]: SIZES });
  const write = vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('No room.'));
  onTestFinished(() => write.mockRestore());
  expect(await catalog.getProductById(4)).toMatchObject({ productVariantGroups: SIZES });
  expect(write).toHaveBeenCalled();
});

test('a service that is silent about tags holds a product up for a moment only, and those known before stay', async () => {
  const flower = { id: 4, menuId: 8, productCannabisModel: { type: 'Flower' } };
  await catalogSyncService.setCachedProductDetail(3, 8, 4, { ...flower, controlledTags: [{ id: 1 }] });
  Object.assign(service.script, { [DETAIL]: flower, 'GET product-tags/products/4': heldReply().reply });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const detail = catalog.getProductById(4);
  await vi.advanceTimersByTimeAsync(3000);
  expect(await detail).toMatchObject({ controlledTags: [{ id: 1 }] });
});

test("when the menu can't be read, the kept options stay under the fresh record, and so does its being regulated", async () => {
  const fresh = { ...LINKED, basePrice: 9, productAddOnList: [], cannabisClassification: 'MERCHANDISE' };
  Object.assign(service.script, { [DETAIL]: fresh, [GROUPS]: failure(403) });
  expect(await catalog.getProductById(4)).toEqual({ ...fresh, menuId: 8 });
  expect(await catalogSyncService.getCachedProductDetail(3, 8, 4)).toBeNull();

  const kept = { id: 4, basePrice: 7, productVariantGroups: SIZES, productAddOnList: [{ id: 2 }] };
  await catalogSyncService.setCachedProductDetail(3, 8, 4, { ...kept, cannabisClassification: 'REGULATED' });
  const merged = { ...fresh, menuId: 8, productVariantGroups: SIZES, cannabisClassification: 'REGULATED' };
  expect(await catalog.getProductById(4)).toEqual(merged);
  expect(await catalogSyncService.getCachedProductDetail(3, 8, 4)).toEqual(merged);
});

test('a reply that is no list passes neither for empty shelves nor for a menu without options or deals', async () => {
  const login = { message: 'Log in' };
  Object.assign(service.script, {
    'GET product/25/0?search=&menuId=8': login,
    'GET category/getAll/8': login,
    'GET product-bundle/active/8': login,
    [DETAIL]: LINKED,
    [GROUPS]: login,
  });
  await expect(page()).rejects.toThrow('The products could not be loaded.');
  service.script['GET product/25/0?search=nothing&menuId=8'] = null;
  expect(await page({ search: 'nothing' })).toEqual([]);
  await expect(catalog.getCategories(8)).rejects.toThrow('The categories could not be loaded.');
  await expect(catalog.getActiveProductBundles(8)).rejects.toThrow('The deals could not be loaded.');

  await catalogSyncService.setCachedProductDetail(3, 8, 4, { id: 4, productVariantGroups: SIZES });
  expect(await catalog.getProductById(4)).toMatchObject({ productVariantGroups: SIZES });
});

test('an empty reply is no product, and a detail read for one cashier is not kept for the next', async () => {
  await expect(catalog.getProductById(4)).rejects.toThrow('The service sent no product.');

  Object.assign(service.script, {
    [DETAIL]: LINKED,
    [GROUPS]: () => (setActiveCashierSession({ cashierId: 7 }), SIZES),
  });
  await expect(catalog.getProductById(4)).rejects.toMatchObject({ name: 'AbortError' });
  expect(await catalogSyncService.getCachedProductDetail(3, 8, 4)).toBeNull();
});

test("a deal's rows are read under their older names too, and one that is no valid deal has no pricing", async () => {
  Object.assign(service.script, {
    'GET product-bundle/active/8?storeId=3': [
      { bundleId: 2, price: 9, pricingMode: 'volume_tier' },
      { id: 3, requiredQuantity: 0 },
    ],
    'GET product-bundle/2': {
      id: 2,
      onlineEnabled: 'true',
      productBundleProductRuleList: [{ productId: '4', maxQty: 2 }],
    },
  });
  expect(await catalog.getActiveProductBundles(8, 3)).toEqual([
    expect.objectContaining({ id: 2, fixedPrice: 9, pricingMode: 'VOLUME_TIER', dealType: 'BUNDLE' }),
    { id: 3, name: 'Pack', fixedPrice: 0, requiredQuantity: 0, active: true },
  ]);
  const deal = await catalog.getProductBundleById(2);
  expect(deal).toMatchObject({ pricingMode: 'FIXED', storeId: null, onlineEnabled: false });
  expect(deal?.productRules).toStrictEqual([{ productId: 4, maxQty: 2 }]);
  expect(await catalog.getProductBundleById(3)).toBeNull();
});

test('deals hold while they can’t be read, each store’s own, until the service says that they ended', async () => {
  const DEALS = 'GET product-bundle/active/8?storeId=3';
  async function dealsWhen(reply: Script[string]): Promise<number[]> {
    sharedRequestCoordinator.invalidateAll();
    service.script[DEALS] = reply;
    return ids(await catalog.getActiveProductBundles(8, 3));
  }
  expect(await dealsWhen([{ id: 2 }])).toEqual([2]);
  expect(await dealsWhen({ message: 'Log in' })).toEqual([2]);
  expect(await dealsWhen(failure(403))).toEqual([2]);
  goOffline();
  expect(await dealsWhen(null)).toEqual([2]);
  await expect(catalog.getActiveProductBundles(8, 4)).rejects.toThrow('The deals could not be loaded.');

  connectivityStore.setNetworkConnected(true);
  await dealsWhen([]);
  goOffline();
  expect(await dealsWhen(null)).toEqual([]);
  await signInForTest({ id: 13 });
  await expect(dealsWhen(null)).rejects.toThrow('The deals could not be loaded.');
});

test("a deal's products come from every page and by id, each with its details where it has any", async () => {
  const fullPage = Array.from({ length: 1000 }, (_, index) => ({
    id: index + 1,
    categoryModel: { id: index === 3 ? 6 : 7 },
  }));
  Object.assign(service.script, {
    'GET product/1000/0?search=&menuId=8': fullPage,
    'GET product/1000/1?search=&menuId=8': fullPage,
    'GET product/2000': { id: 2000, name: 'Unlisted' },
    'GET product/3000': failure(404),
    [DETAIL]: { id: 4, name: 'Detailed' },
  });
  const deal = { id: 2, categoryRules: [{ categoryId: 6 }], productRules: [{ productId: 2000 }, { productId: 3000 }] };
  expect(await catalog.getBundleProducts(deal, 8)).toMatchObject([{ name: 'Detailed' }, { name: 'Unlisted' }]);
  expect(service.sent().filter((request) => request.includes('/1000/'))).toHaveLength(2);
});
