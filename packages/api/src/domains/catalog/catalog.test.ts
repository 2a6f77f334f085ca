import { describe, expect, test, vi } from 'vitest';
import { failure, scriptedService, type Script } from '../../testing';
import { createCatalogDomain, type CatalogDomain } from './catalog';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { service, catalog: createCatalogDomain(service.client) };
}

const page = { menuId: 2, pageSize: 10, pageIndex: 1 };

test.each<[string, (catalog: CatalogDomain) => Promise<unknown>]>([
  ['category/getAll/2', (catalog) => catalog.fetchCategories(2, { search: ' ' })],
  [
    'category/getAll/2?search=a%20b&includeInactive=false&skipAvailabilityFilter=true&fresh=true',
    (catalog) =>
      catalog.fetchCategories(2, {
        search: ' a b ',
        includeInactive: false,
        skipAvailabilityFilter: true,
        fresh: true,
      }),
  ],
  [
    'product/menu/2/paged?pageSize=48&pageIndex=0&status=true&skipAvailabilityFilter=true',
    (catalog) => catalog.fetchProductsPaged({ menuId: 2, categoryId: 0 }),
  ],
  [
    'product/menu/2/paged?pageSize=10&pageIndex=1&categoryId=5&search=+5%25&status=false&skipAvailabilityFilter=true&sort=name&refresh=true',
    (catalog) =>
      catalog.fetchProductsPaged({
        ...page,
        categoryId: 5,
        search: ' 5%',
        onlyActive: false,
        sort: 'name',
        refresh: true,
      }),
  ],
  ['product/10/1?search=&menuId=2', (catalog) => catalog.fetchProductsMobilePaged({ ...page, categoryId: 0 })],
  [
    'product/10/1?search=a+b&menuId=2&categoryId=5&client=cashier',
    (catalog) => catalog.fetchProductsMobilePaged({ ...page, categoryId: 5, search: 'a b' }),
  ],
  [
    'recommendations/pos/frequently-bought-together/9?storeId=3&limit=3',
    (catalog) => catalog.fetchPosFrequentlyBoughtTogether(9, { limit: 3, storeId: 3, rankedOnly: false }),
  ],
  [
    'addOns/2/10/1?search=a%20b&status=false',
    (catalog) => catalog.fetchAddOnsPaged({ ...page, search: 'a b', status: false }),
  ],
  ['variant/2/10/1?search=&status=false', (catalog) => catalog.fetchVariantsPaged({ ...page, status: false })],
  ['variant/count/2', (catalog) => catalog.fetchVariantCount(2, { search: ' ' })],
  [
    'variant-group/map-variants/6?applyToExistingProducts=false&productIds=4%2C9',
    (catalog) => catalog.mapVariantsToGroup(6, [], { applyToExistingProducts: false, productIds: [4, 9] }),
  ],
])('the query of %s', async (path, call) => {
  const { service, catalog } = setUp();
  await call(catalog);
  expect(service.requests.map((request) => request.path)).toEqual([path]);
});

test.each<[string, number, (catalog: CatalogDomain) => Promise<unknown>]>([
  ['plain categories', 1, (catalog) => catalog.fetchCategories(2)],
  ['fresh categories', 2, (catalog) => catalog.fetchCategories(2, { fresh: true })],
  ['a refreshed register catalog', 2, (catalog) => catalog.fetchPosCatalog(2, { refresh: true })],
  ['a refreshed page', 2, (catalog) => catalog.fetchProductsPaged({ ...page, refresh: true })],
  ['a refreshed register page', 2, (catalog) => catalog.fetchProductsMobilePaged({ ...page, refresh: true })],
  ['a copy of a product', 2, (catalog) => catalog.duplicateProductToMenu(9, 2)],
])('asking twice for %s makes %i request(s)', async (_, count, call) => {
  const { service, catalog } = setUp(new Proxy({}, { get: () => [] }));
  await call(catalog);
  await call(catalog);
  expect(service.requests).toHaveLength(count);
});

test('the register detail falls back to the plain product only where the service lacks it', async () => {
  const { service, catalog } = setUp({
    'GET product/9/pos-detail': failure(405),
    'GET product/9': { id: 9 },
    'GET product/8/pos-detail': failure(500),
  });
  expect(await catalog.fetchProductDetailForPos(9)).toEqual({ id: 9 });
  await expect(catalog.fetchProductDetailForPos(8)).rejects.toMatchObject({ status: 500 });
  expect(service.sent()).not.toContain('GET product/8');
});

test('what is refused before sending rejects and sends nothing', async () => {
  const { service, catalog } = setUp();
  const audit = { reason: 'Recount', requestKey: 'k' };
  await expect(catalog.updatePriceTierName(4, '..')).rejects.toThrow('cannot be used');
  await expect(catalog.updateCannabisQuantities(4, audit)).rejects.toThrow('Enter valid cannabis');
  await expect(catalog.bulkUpdateCannabisProducts({ ...audit, productIds: [4], storeId: 1 })).rejects.toThrow(
    'Invalid bulk',
  );
  expect(service.sent()).toEqual([]);
});

describe('a bulk cannabis update', () => {
  const bulk = { storeId: 1, reason: 'Recount', requestKey: 'k' };

  test('sends each step with its own key and keeps the package quantity out of the record', async () => {
    const product = { id: 3, priceTierId: 7, productCannabis: { strain: 'Haze', cannabisQuantity: 1 } };
    const { service, catalog } = setUp({ 'GET product/3': product });
    const compliance = { cannabisQuantity: '3.5', expirationDate: '2024-03-05' };
    await catalog.bulkUpdateCannabisProducts({
      ...bulk,
      productIds: [3],
      basePrice: '20',
      compliance,
      strainTagId: null,
    });

    const dated = { ...product.productCannabis, expirationDate: new Date(2024, 2, 5).getTime() };
    const records = { productCannabisModel: dated, productCannabis: dated };
    expect(service.requests.map(({ path, headers, body }) => [path, headers['x-idempotency-key'], body])).toEqual([
      ['product/3', undefined, undefined],
      ['product/update/3', 'k:product:3', { ...product, ...records, basePrice: 20, priceTierUpdate: false }],
      [
        'product/3/cannabis-quantities',
        'k:quantity:3',
        { cannabisQuantity: 3.5, reason: 'Recount', requestKey: 'k:quantity:3' },
      ],
      ['product-tags/products/3', 'k:strain-tag:3', { tagIds: [], storeId: 1, requestKey: 'k:strain-tag:3' }],
    ]);
  });

  test('reports where each product stopped and goes on with the others', async () => {
    const { service, catalog } = setUp({
      ...Object.fromEntries([2, 3, 4, 5].map((id) => [`GET product/${id}`, { id }])),
      'PUT product/update/2': failure(409, 'Locked.'),
      'PATCH product/3/cannabis-quantities': failure(400),
      'PUT product-tags/products/4': failure(400),
    });
    const result = await catalog.bulkUpdateCannabisProducts({
      ...bulk,
      productIds: [1, 2, 3, 4, 5, 5],
      medicalPrice: null,
      availableQuantity: 0,
      strainTagId: 6,
    });

    expect(result).toMatchObject({ requestedCount: 5, updatedProductIds: [5] });
    expect(Object.fromEntries(result.failed.map(({ productId, stage }) => [productId, stage]))).toEqual({
      1: 'LOAD',
      2: 'PRODUCT',
      3: 'QUANTITY',
      4: 'STRAIN_TAG',
    });
    expect(result.failed).toContainEqual({ productId: 2, stage: 'PRODUCT', message: 'Locked.' });
    expect(service.sent()).not.toContain('PUT product/update/1');
    expect(service.sent()).not.toContain('PATCH product/2/cannabis-quantities');
  });

  test('starts the next four only when the slowest of a group has finished', async () => {
    vi.useFakeTimers();
    const { service, catalog } = setUp({
      'PATCH product/1/cannabis-quantities': () => new Promise((resolve) => setTimeout(resolve, 1000)),
    });
    const run = catalog.bulkUpdateCannabisProducts({ ...bulk, productIds: [1, 2, 3, 4, 5], availableQuantity: 2 });
    await vi.advanceTimersByTimeAsync(999);
    expect(service.requests).toHaveLength(4);
    await vi.advanceTimersByTimeAsync(1);
    expect((await run).updatedProductIds).toEqual([2, 3, 4, 1, 5]);
  });
});
