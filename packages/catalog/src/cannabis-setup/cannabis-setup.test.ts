import { scriptAppService } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { ProductDetail } from '@brivel/records';
import { beforeEach, expect, test } from 'vitest';
import {
  applyCannabisDraftToModel,
  cannabisDraftFromModel,
  cannabisDraftIsComplete,
  cannabisDraftIsDirty,
  finalizeRldProductForCart,
  mergeCannabisUomOptions,
  rldCartSetupError,
  rldProductSetupMetadata,
  rldTypeCategoryAutoPromptKey,
} from '.';

const PREPARE = 'POST cannabis-compliance/admin/stores/3/inventory/5/prepare-sale';
const DETAIL = 'GET product/4/pos-detail';
const FRESH = 'GET product/4';

const JAR = { rldInventoryId: 5, rldProductType: 'Flower', rldPackageContentQuantity: 3.5, rldPackageContentUnit: 'g' };
const PRODUCT = { id: 4, name: 'Jar', basePrice: 20, categoryModel: { id: 1, menuId: 8 }, productCannabisModel: JAR };

function prepared(adultUnitPrice: number): ProductDetail {
  const profile = { metadataVersion: 'RLD:1', providerInventoryId: '5', inventoryMarket: 'ADULT_USE', adultUnitPrice };
  return { ...PRODUCT, productCannabisModel: { ...JAR, complianceProfile: profile } };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each<[string, ProductDetail, ProductDetail, string[]]>([
  ['is prepared when its profile has another price', prepared(15), prepared(20), [PREPARE, DETAIL]],
  ['is only checked when its profile matches', prepared(20), prepared(20), [DETAIL]],
  ['is read a second time when the detail lacks the profile', PRODUCT, PRODUCT, [PREPARE, DETAIL, FRESH]],
])('an item %s', async (_, product, detail, sent) => {
  const service = scriptAppService({ [DETAIL]: detail, [FRESH]: prepared(20) });
  expect(await finalizeRldProductForCart(product, 3)).toEqual({ ...prepared(20), menuId: 8 });
  expect(service.sent()).toEqual(sent);
});

test.each<[Partial<ProductDetail>, ProductDetail, RegExp]>([
  [{ productCannabisModel: { rldInventoryId: 0 } }, prepared(20), /^RLD setup needs a loaded store/],
  [{ name: ' ' }, prepared(20), /^Enter a product name/],
  [{ basePrice: null }, prepared(20), /^Enter a fixed product price/],
  [{}, prepared(15), /purchase-limit details are not available yet/],
  [{}, { id: 4 }, /purchase-limit details are not available yet/],
  [{ priceTierId: 7 }, prepared(20), /price tier changed during RLD setup/],
  [{ priceTierId: 7 }, { ...prepared(20), priceTierId: 7 }, /^The assigned price tier could not be loaded/],
])('an item with %j is kept off the ticket (%#)', async (change, reloaded, message) => {
  scriptAppService({ [DETAIL]: reloaded, [FRESH]: reloaded });
  await expect(finalizeRldProductForCart({ ...PRODUCT, ...change }, 3)).rejects.toThrow(message);
});

test('without a connection an item is refused at once, in words for the cashier', async () => {
  const service = scriptAppService({ [DETAIL]: prepared(20) });
  connectivityStore.setNetworkConnected(false);
  await expect(finalizeRldProductForCart(prepared(20), 3)).rejects.toThrow(/can’t be added without a connection/);
  expect(service.sent()).toEqual([]);
});

test("a tiered item comes back with the menu's tier", async () => {
  scriptAppService({
    [DETAIL]: { ...prepared(20), priceTierId: 7 },
    'GET price-tier/getAll/8': [{ id: 6 }, { id: 7 }],
  });
  const product = await finalizeRldProductForCart({ ...PRODUCT, priceTierId: 7, basePrice: 0 }, 3, { basePrice: 20 });
  expect(product.priceTierModelList).toEqual([{ id: 7 }]);
});

test.each<[object, object | null]>([
  [{}, { packageContents: '3.5 g', thcMg: null, thcLabel: 'THC per package (DAV2I)' }],
  [{ rldTotalThcMgPerPackage: 0 }, { packageContents: '3.5 g', thcMg: 0, thcLabel: 'THC per package (DAV2I)' }],
  [{ rldSaleUnit: 'Grams' }, { packageContents: 'Sold by Grams', thcMg: null, thcLabel: 'THC per Grams (DAV2I)' }],
  [{ rldInventoryId: 0 }, null],
  [{ rldProductType: 'Concentrate' }, null],
  [{ rldPackageContentQuantity: null, cannabisQuantity: 3.5, uom: 'g' }, null],
])("the regulator's word on a jar with %j", (change, metadata) => {
  expect(rldProductSetupMetadata({ ...JAR, ...change })).toEqual(metadata);
});

test("a draft edits a manual product's package, and of a regulator item only the manufacturer", () => {
  const draft = { manufacturer: 'acme llc', cannabisQuantity: '7.5g', uom: ' g ' };
  expect(applyCannabisDraftToModel(null, draft)).toEqual({ manufacturer: 'Acme LLC', cannabisQuantity: 7.5, uom: 'g' });
  expect(applyCannabisDraftToModel(JAR, draft)).toEqual({ ...JAR, manufacturer: 'Acme LLC' });

  const complete = (cannabisQuantity: string, model = {}) =>
    cannabisDraftIsComplete({ ...draft, cannabisQuantity }, model);
  expect(['7.5g', '0', 'g', '3,5', '1,000'].map((text) => complete(text))).toEqual([true, ...Array(4).fill(false)]);
  expect(complete('', JAR)).toBe(true);

  const named = { manufacturer: 'Acme LLC' };
  expect([cannabisDraftIsDirty(draft, named), cannabisDraftIsDirty(draft, { ...JAR, ...named })]).toEqual([
    true,
    false,
  ]);
  const saved = applyCannabisDraftToModel(null, draft);
  expect(cannabisDraftIsDirty(cannabisDraftFromModel(saved), saved)).toBe(false);
});

test("a product's own unit is offered once, whatever its case", () => {
  const units = (current: string) => mergeCannabisUomOptions([], current).map(({ value }) => value);
  expect([units('G').length, units('tbsp').slice(0, 2)]).toEqual([6, ['tbsp', 'g']]);
});

test.each<[unknown, RegExp]>([
  [new Error('400: rld COULD not map this product'), /Use Connect RLD product type/],
  [new Error('Out of stock.'), /^Out of stock.$/],
  [undefined, /^RLD setup could not be completed/],
])('the cashier is told of %s', (error, message) => expect(rldCartSetupError(error)).toMatch(message));

test('type categories are offered only in a ready dispensary', () => {
  const key = rldTypeCategoryAutoPromptKey;
  expect(key(' Cannabis', 'ready', 3, 8)).toBe('3:8');
  expect([key('retail', 'ready', 3, 8), key('cannabis', 'loading', 3, 8), key('cannabis', 'ready', '3', 8)]).toEqual([
    null,
    null,
    null,
  ]);
});
