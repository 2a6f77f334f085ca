import { expect, test } from 'vitest';
import {
  hasRldDisplayValue,
  isRldCannabisRecord,
  formatCannabisProductType,
  mobileProductMatchesSearch,
  mobileRldBrowseDetails,
  mobileRldBrowseMetaLines,
  mobileRldProductSetupRequirement,
  resolveCannabisProductType,
  resolveRldProductCardPrice,
  rldProductName,
  rldTierPriceLabel,
  rldTierPriceSource,
  withRldCannabisAliases,
} from '.';

test.each([
  [{ rldInventoryId: 0 }, true],
  [{ rldRoomType: ' RETAIL ' }, true],
  [{ rldBarCode: ' ', rldProductName: 'Haze' }, false],
  [null, false],
])('%j comes from the regulator: %s', (record, imported) => expect(isRldCannabisRecord(record)).toBe(imported));

test.each([
  ['RLD Product #17', { rldProductName: 'Blue Dream Cart' }, 'Blue Dream Cart'],
  ['House Special', { rldProductName: 'Blue Dream Cart' }, 'House Special'],
  ['rld product#42', { rldProductName: 'Blue Dream Cart' }, 'rld product#42'],
  ['', { rldProductName: 'BULK flower', rldStrainName: " o'neil   kush GG " }, "O'Neil Kush GG Bulk Flower"],
  ['Bulk', { rldProductName: 'BULK flower' }, 'BULK flower'],
  ['rld product 55', { rldStrainName: 'sour diesel' }, 'sour diesel'],
  ['rld product #55', { rldStrainName: 'sour diesel' }, 'rld product #55'],
  ['', { rldProductType: 'Edible' }, 'Edible'],
])('"%s" with %j is shown as "%s"', (name, facts, shown) => {
  expect(rldProductName({ rldInventoryId: 55, ...facts }, name)).toBe(shown);
});

test("the regulator's values win, but for the package that the store may have corrected", () => {
  const regulator = {
    rldInventoryId: 7,
    rldBarCode: ' B7 ',
    rldMedicalOnly: false,
    rldAvailableQuantity: 0,
    rldPackageContentQuantity: 1,
    rldSaleUnit: 'ea',
  };
  const own = { barcodeId: 'old', medicalOnly: true, remainingQuantity: 9, cannabisQuantity: 3.5, uom: 'g', cbd: 1 };
  expect(withRldCannabisAliases({ ...regulator, ...own })).toStrictEqual({
    ...regulator,
    barcodeId: 'B7',
    medicalOnly: false,
    remainingQuantity: 0,
    cannabisQuantity: 3.5,
    uom: 'g',
    providerInventoryId: 7,
  });
  expect(withRldCannabisAliases(own)).toBe(own);
});

test.each([
  [{ pricingCashPrice: 0, cashPrice: '12.5', priceTierModelList: [{ oneGram: 9 }] }, 12.5, null, 'existing'],
  [{ priceTierModelList: [null, { threeAndHalfGrams: 30 }, { oneGram: 9.5 }] }, 9.5, '$9.50 / g', 'tier'],
  [{ productType: ' Deli Style Cannabis ', basePrice: '' }, null, 'Price by weight', 'deli-style'],
  [{ productType: 'Edible' }, null, 'Price unavailable', 'unavailable'],
])('the card price of %j', (input, cashPrice, label, source) => {
  expect(resolveRldProductCardPrice(input)).toEqual({ cashPrice, label, source });
});

test('a tier label survives the trip through a pricing source', () => {
  expect(rldTierPriceLabel(rldTierPriceSource('$9.50 / g'))).toBe('$9.50 / g');
  expect(rldTierPriceLabel('MENU')).toBeNull();
});

const imported = {
  name: 'Product 7',
  productCannabis: {
    rldInventoryId: 88,
    rldStrainName: 'gelato',
    rldProductType: 'Flower',
    rldPackageContentQuantity: 3.5,
    rldPackageContentUnit: 'g',
    rldAvailableQuantity: 0,
    rldSaleUnit: 'ea',
    rldTotalThcPercent: 21.5,
    rldMedicalOnly: false,
  },
};

test('the card of a product that nobody has named yet', () => {
  const details = mobileRldBrowseDetails(imported);
  expect(details).toMatchObject({ name: 'gelato', productType: 'Flower' });
  expect(details && mobileRldBrowseMetaLines(details)).toEqual([
    'Strain: gelato',
    'Package Weight: 3.5 g',
    'Inventory: 88  |  Qty: 0 ea  |  THC: 21.5%',
  ]);
});

test.each([
  [imported, ' RECREATIONAL', true],
  [imported, '3.5 g', true],
  [imported, 'medical', false],
  [{ name: 'Lighter', description: 'Refillable' }, 'refill', true],
  [{ name: 'Haze', productCannabisModel: { strain: 'gelato' } }, 'gelato', false],
])('a search (%#)', (product, query, found) => expect(mobileProductMatchesSearch(product, query)).toBe(found));

test.each([
  [{}, 'Set a product name and price in Menu > Manage before adding this new RLD item.'],
  [{ price: 20 }, 'Set a product name in Menu > Manage before adding this new RLD item.'],
  [{ name: 'Gelato', price: 0 }, 'Set a product price before adding this RLD item.'],
  [{ name: 'Gelato', pricing: { cashPrice: 9 } }, null],
  [{ productCannabis: null }, null],
])('what %j lacks before a sale', (changes, requirement) => {
  expect(mobileRldProductSetupRequirement({ ...imported, ...changes })).toBe(requirement);
});

test.each([
  [6, 'Flower'],
  [' 32 ', 'Marijuana Mix Infused'],
  ['06', 'Unknown Inventory Type'],
  ['x X', null],
  ['pre--roll_CO2  oil', 'Pre Roll CO2 Oil'],
])('the type %j is called %s', (type, name) => expect(formatCannabisProductType(type)).toBe(name));

test('a placeholder gives way to the next field', () => {
  expect(resolveCannabisProductType({ rldProductType: 'xx', type: 'flower' })).toBe('Flower');
  expect([' ', 'xXx', 0].map(hasRldDisplayValue)).toEqual([false, false, true]);
});
