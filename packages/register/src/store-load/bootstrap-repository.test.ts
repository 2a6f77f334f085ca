import { failure, type Script } from '@brivel/api/testing';
import { catalogSyncService } from '@brivel/catalog';
import { calculateMobileTicketDraft } from '@brivel/payments';
import { cartLine, ticketWith } from '@brivel/payments/testing';
import { loadMobileRldCatalog } from '@brivel/regulator';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CATEGORIES, menuProduct, prepareStore } from '../testing';
import { bootstrapRepository, subscribeToStoreLoss } from './bootstrap-repository';

const TAX = 'GET configuration/getByParameter/Tax';
const EXCISE = 'GET configuration/getByParameter/Excise%20Tax';

async function load(script: Script, businessType?: string) {
  const service = await prepareStore({ script, businessType });
  return { service, ...(await bootstrapRepository.loadRestaurantBootstrap()) };
}

test('a business with two stores opens the one that this device is registered for, also when their ids are texts', async () => {
  const { snapshot, storesLoaded } = await load({
    'GET store': [
      { id: '1', storeName: 'First', menuId: 2 },
      { id: '3', storeName: 'Ours', menuId: '7' },
    ],
  });
  expect(storesLoaded).toBe(2);
  expect(snapshot.storeContext).toMatchObject({ id: 3, menuId: 7, taxRate: 0.08 });
  expect(snapshot.storeContext?.paymentCapabilities).toMatchObject([
    { id: 1, supportsCash: true },
    { id: 2, supportsCardPresent: true },
  ]);
  expect(snapshot.initialProducts.map(({ name }) => name)).toEqual(['Taco', 'Burrito']);
});

test.each<[string, unknown[], string | number]>([
  ['is gone, although one is left', [{ id: 1 }], 'The store of this register is closed. Choose another store.'],
  ['is closed', [{ id: 3, active: false }, { id: 1 }], 'The store of this register is closed. Choose another store.'],
  [
    'is closed like every other',
    [
      { id: 1, active: false },
      { id: 3, active: false },
    ],
    3,
  ],
])('a register whose store %s never sells for another', async (_, stores, outcome) => {
  const onLoss = vi.fn();
  onTestFinished(subscribeToStoreLoss(onLoss));
  const opened = load({ 'GET store': stores }).then(({ selectedStoreId }) => selectedStoreId);
  if (typeof outcome === 'number') expect(await opened).toBe(outcome);
  else await expect(opened).rejects.toThrow(outcome);
  expect(onLoss).toHaveBeenCalledTimes(typeof outcome === 'number' ? 0 : 1);
});

test.each<[Script, string]>([
  [{ 'GET store': [] }, 'store failed: No stores were returned for this workspace.'],
  [{ 'GET table': failure(403, 'Not yours') }, 'table failed (HTTP 403): Not yours'],
  [{ [TAX]: failure(403, 'No') }, 'tax-setting failed (HTTP 403): No'],
  [{ [EXCISE]: failure(403, 'No') }, 'tax-setting failed (HTTP 403): No'],
  [{ [TAX]: '<html>' }, 'tax-setting failed: The saved settings could not be read. Try again.'],
  [{ [TAX]: { value: 'high' } }, 'tax-setting failed: The tax rate "high" is no number.'],
  [{ [EXCISE]: { value: '12 of 100' } }, 'tax-setting failed: The tax rate "12 of 100" is no number.'],
  [{ 'GET table': { content: [] } }, 'table failed: The reply could not be read.'],
  [{ 'GET store/3/orderTypes/cashier': '<html>' }, 'cashier order-type failed: The reply could not be read.'],
  [{ 'GET account-settings': null }, 'account-settings failed: The reply could not be read.'],
  [{ 'GET cannabis-settings/getAll/3': '<html>' }, 'cannabis tax settings failed: The reply could not be read.'],
  [{ 'GET product/25/0': failure(400, 'Bad') }, 'menu category products failed (HTTP 400): Bad'],
  [
    { 'GET category/getAll/7': [{ ...CATEGORIES[0], active: false }], 'GET product/25/0': failure(400, 'Bad') },
    'menu products failed (HTTP 400): Bad',
  ],
])('a failure names its stage: %#', async (script, message) => {
  await expect(load(script, 'cannabis')).rejects.toThrow(message);
});

test('a store without a menu or a tax opens empty and untaxed', async () => {
  const { snapshot, service } = await load({ 'GET store': [{ id: 3 }], [TAX]: failure(404) });
  expect(snapshot).toMatchObject({ categories: [], initialProducts: [], storeContext: { taxRate: 0 } });
  expect(service.sent().filter((sent) => /category|product|cannabis|Excise/.test(sent))).toEqual([]);
});

test('a dispensary whose taxes are "none" and whose first category is empty opens all the same', async () => {
  const script = { [TAX]: { value: 'none' }, [EXCISE]: {}, 'GET product/25/0': null };
  const { snapshot } = await load(script, 'cannabis');
  expect(snapshot).toMatchObject({ initialProducts: [], storeContext: { taxRate: 0 } });
});

test("a dispensary's price that was changed after the regulator's inventory was read opens as it was changed", async () => {
  const jar = { ...menuProduct(4, 'Haze', 10, 1), productCannabisModel: { rldInventoryId: 2 } };
  const inventory = [{ inventoryId: 2, availableQuantity: 4 }];
  await load(
    {
      'GET cannabis-compliance/stores/3/capabilities': { effectiveProvider: 'RLD' },
      'GET cannabis-compliance/inventory?storeId=3&roomType=retail': { inventory },
      'GET product/menu/7/pos-catalog': { products: [jar] },
    },
    'cannabis',
  );
  await loadMobileRldCatalog(3, 7);
  await catalogSyncService.takeEdit(3, 7, { productIds: [4], change: { basePrice: 12 } });
  const { snapshot } = await bootstrapRepository.loadRestaurantBootstrap();
  expect(snapshot.initialProducts).toMatchObject([{ id: 4, price: 12 }]);
});

// 100.00 of flower and a lighter of 10.00. Excise: 12 % of 100.00. Tax: 8 % of 110.00.
test.each([
  ['prices without tax bear the excise', 'no', { exciseTax: 12, tax: 8.8, total: 130.8 }],
  ['prices with tax stay as they are', ' TRUE ', { exciseTax: 0, tax: 0, total: 110 }],
])('in a dispensary %s', async (_, value, totals) => {
  const { snapshot } = await load(
    { [EXCISE]: { value: '12' }, 'GET cannabis-settings/getAll/3': [{ name: 'taxIncluded', value }] },
    'cannabis',
  );
  const flower = cartLine({ unitPrice: 100, productCannabisModel: { cannabisQuantity: 3.5 } });
  const ticket = ticketWith({ cart: [flower, cartLine({ lineId: 'b', productId: 2 })] });
  expect(calculateMobileTicketDraft(snapshot, ticket)).toMatchObject(totals);
});
