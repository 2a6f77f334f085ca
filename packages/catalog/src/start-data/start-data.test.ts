import { expect, test } from 'vitest';
import {
  buildBootstrapSnapshot,
  DEFAULT_CASH_PRICE_DISCLAIMER,
  filterPaymentCapabilitiesForLegacyPos,
  mapCategories,
  mapCheckoutFields,
  mapGuests,
  mapPaymentCapabilities,
  mapPricingPolicy,
  mapProducts,
  pickSelectedStore,
} from '.';

const byWeight = { productCannabis: { type: 'Flower' }, priceTierModelList: [{ oneGram: 8 }] };

test.each([
  ['an empty price ends the search', { pricing: { cashPrice: '' }, basePrice: 12 }, { price: 0 }],
  ['a price of 0 is a price', { cashPrice: 0, basePrice: 12 }, { price: 0 }],
  ['a null price is passed over', { cashPrice: null, basePrice: '9.5' }, { price: 9.5, adultUsePrice: 9.5 }],
  ['no medical or card price is not a price of 0', { cardPrice: '' }, { medicalPrice: null, cardPrice: null }],
  ['a blank card price does not make cards free', { cardPrice: ' ' }, { cardPrice: null }],
  [
    'a card price means dual pricing',
    { cardPrice: 11, pricing: { displayMode: 'CASH_ONLY' } },
    { cardPrice: 11, pricing: { displayMode: 'DUAL_PRICING' } },
  ],
  [
    'a tier price is shown but never charged',
    { ...byWeight, basePrice: 0 },
    { price: 0, cashPrice: 0, pricing: { cashPrice: 8, source: 'RLD_TIER_DISPLAY:$8.00 / g' } },
  ],
  ['its own price outranks the tiers', { ...byWeight, basePrice: 30 }, { pricing: { cashPrice: 30, source: null } }],
  ['back stock is kept but inactive', { stockRoom: 'BACK_STOCK', active: true }, { active: false }],
  ['no stock room is the sales floor', {}, { stockRoom: 'SALES', active: true, quantity: null }],
  ['category 0 is passed over', { categoryModel: { id: 0 }, categoryId: 5 }, { categoryId: 5 }],
])('%s', (_, product, expected) => {
  expect(mapProducts([{ id: 1, name: 'Item', ...product }])).toMatchObject([expected]);
});

test.each([
  [undefined, { displayMode: 'CASH_ONLY', cardPriceStrategy: 'SURCHARGE', disclaimer: DEFAULT_CASH_PRICE_DISCLAIMER }],
  [{ showCardPrices: false, displayMode: 'DUAL_PRICING' }, { displayMode: 'CASH_ONLY' }],
  [{ pricingPolicy: { pricingDisplayMode: ' dual_pricing ' } }, { showCardPrices: true }],
  [
    { disclaimer: '', cashPriceDisclaimer: 'Cash.', defaultCardSurchargeBps: '350' },
    { disclaimer: 'Cash.', defaultCardSurchargeBps: 350 },
  ],
])('the pricing policy of %j', (raw, expected) => expect(mapPricingPolicy(raw)).toMatchObject(expected));

test('categories are sorted by sequence and name, those without a sequence last', () => {
  const categories = mapCategories([
    { id: 1, sequence: null },
    { id: 2, name: 'Teas', sequence: 2 },
    { id: 3, name: 'Old', sequence: 0, active: false },
    { id: 4, name: 'Zero', displayName: 'Coffee', sequence: 2 },
    { id: 5, name: 'Wraps', sequence: 0 },
  ]);
  expect(categories.map(({ name }) => name)).toEqual(['Wraps', 'Coffee', 'Teas', 'Category 1']);
});

const titles = ['Cash', 'Cash on Delivery', ' Card Reader ', 'Square Terminal', 'Manual Card', 'Tap to Pay', null];
const capabilities = mapPaymentCapabilities(titles.map((title, index) => ({ id: index + 1, title })));

test("a payment method's abilities follow from its title", () => {
  const able = (ability: keyof (typeof capabilities)[number]) =>
    capabilities.filter((capability) => capability[ability]).map(({ label }) => label);
  expect(able('supportsCash')).toEqual(['Cash', 'Cash on Delivery']);
  expect(able('supportsCardPresent')).toEqual(['Card Reader', 'Square Terminal']);
  expect(able('supportsManualCard')).toEqual(['Manual Card']);
  expect(able('supportsTapToPay')).toEqual(['Tap to Pay']);
  expect(capabilities.at(-1)?.label).toBe('Payment 7');
});

test.each([
  [' Cannabis ', false, [1, 2]],
  ['cannabis', 'true', [1, 2, -250]],
  ['retail', true, [2, 3, 6]],
  ['restaurant', true, [1, 2, 3, 4, 5, 6, 7]],
])('the methods of a %s store with the debit reader %s', (businessType, debitReader, ids) => {
  const offered = filterPaymentCapabilitiesForLegacyPos(capabilities, businessType, 'acme', debitReader);
  expect(offered.map(({ id }) => id)).toEqual(ids);
});

test('a business type in capitals is the one that receipts and labels know', () => {
  const source = { basicInfo: { businessType: 'CANNABIS' }, selectedStore: { id: 1 }, paymentCapabilities: [] };
  const cannabis = { businessType: 'cannabis' };
  expect(buildBootstrapSnapshot(source)).toMatchObject({ ...cannabis, storeContext: cannabis });
});

test('the start data of a store', () => {
  const snapshot = buildBootstrapSnapshot({
    basicInfo: { showCardPrices: false },
    pricingPolicy: { showCardPrices: true },
    selectedStore: pickSelectedStore([
      { id: 1, active: false },
      { id: '2', storeName: 'Plaza' },
    ]),
    taxSetting: { value: '8.25' },
    tables: [{ id: 1, tableNumber: 12, maxCovers: 0, minCovers: '2' }],
    orderTypes: [
      { id: 3 },
      { id: 9, orderTypeId: 4, type: 'DINE_IN', orderTypeName: 'Dine In' },
      { id: 5, active: false },
    ],
    paymentCapabilities: mapPaymentCapabilities([{ id: 1, title: 'Cash', active: false }]),
  });
  expect(snapshot).toMatchObject({ restaurantName: 'Brivel', businessType: 'restaurant', initialProducts: [] });
  expect(snapshot.storeContext).toMatchObject({
    id: 2,
    menuId: null,
    currencyCode: 'USD',
    taxRate: 0.0825,
    taxIncluded: false,
    tables: [{ label: '12', seats: 2, roomId: 0 }],
    orderTypes: [
      { id: 3, label: 'Order Type 3', rawType: '' },
      { id: 4, label: 'Dine In', rawType: 'DINE_IN' },
    ],
    paymentCapabilities: [],
    pricingPolicy: { displayMode: 'DUAL_PRICING' },
  });
  expect(buildBootstrapSnapshot({ paymentCapabilities: [] }).storeContext).toBeNull();
});

test('a table keeps an id that is a text, and an address that is no text is not printed as one', () => {
  const source = { selectedStore: { id: 1, address: { city: 'Taos' } }, tables: [{ id: 'patio-2' }, { id: '3' }] };
  expect(buildBootstrapSnapshot({ ...source, paymentCapabilities: [] }).storeContext).toMatchObject({
    address: null,
    tables: [{ id: 'patio-2' }, { id: 3 }],
  });
});

test('guests and checkout fields get their defaults', () => {
  expect(mapGuests([null, { id: 42 }, { id: 1, lastName: 'Ruiz' }])).toMatchObject([
    { displayName: 'Guest 42', loyaltyPoints: null },
    { displayName: 'Ruiz', rawGuest: { id: 1 } },
  ]);
  expect(
    mapCheckoutFields([{ id: 1, fieldName: 'Sauce', required: 1, fieldValueObject: '["Red","Green"]' }]),
  ).toMatchObject([{ required: true, numOnly: false, defaultValue: '', options: ['Red', 'Green'] }]);
});

test.each([
  ['Checkbox', 'Red, Green', undefined, ''],
  ['Dropdown', 'Red, Green', undefined, ''],
  ['Radio', 'Red, Green', 'Green', 'Green'],
  ['Checkbox', 'ID checked', undefined, ''],
  ['Dropdown', 'Red', undefined, 'Red'],
  ['Radio', 'Red', undefined, 'Red'],
  ['Input Field', 'No onions, please', undefined, 'No onions, please'],
])('a "%s" of "%s" with the default %s starts as "%s"', (fieldType, fieldValueObject, defaultValue, expected) => {
  const [field] = mapCheckoutFields([{ id: 1, fieldName: 'Sauce', fieldType, fieldValueObject, defaultValue }]);
  expect(field?.defaultValue).toBe(expected);
});
