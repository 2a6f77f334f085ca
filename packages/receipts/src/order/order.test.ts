import { describe, expect, test } from 'vitest';
import {
  getTestPrintSampleOrder,
  isDeliveryReceiptOrder,
  normalizeAdminOrderPayload,
  parseDeliveryReceiptView,
  receiptCheckoutDetailLines,
  receiptOrderReference,
} from '../index';
import { cannabisSale, dinner, frozenDelivery } from '../testing/sales';
import { normalizeOrderLine } from './normalize-line';

// Strict equality throughout: a field that can't be read must be absent, not undefined or null.
test.each<[string, unknown, object]>([
  ['what is no object is an empty order', [1], {}],
  [
    'numbers may come as text',
    { id: ' 0x1F ', tax: '.5', tips: '', discount: '12abc', orderDate: 'Infinity' },
    { id: 31, tax: 0.5 },
  ],
  [
    'null is passed over, an unreadable value is not',
    { tips: null, tip: 2, totalAmount: 'x', total_amount: 9 },
    { tips: 2 },
  ],
  ['only a real flag says paid', { paid: 'true', deleted: ' TRUE ', taxExempt: '1' }, { deleted: true }],
  [
    'an empty line list gives way to a filled one',
    { orderDetails: [], items: [null] },
    { orderDetailsModelList: [{ quantity: 1 }] },
  ],
  ['a broken payment list does not', { orderPayments: 'x', payments: [{ amount: 1 }] }, {}],
  [
    'one payment key feeds several fields',
    { payments: [7, { total_amount: '12.50', changeDue: 2, type: 'Cash', tip: 1 }] },
    {
      orderPaymentModelList: [
        { amount: 12.5, totalAmount: 12.5, paymentType: 'Cash', change: 2, changes: 2, changeDue: 2 },
      ],
    },
  ],
  [
    "the order's type text fills only the model's type",
    { orderTypeModel: { id: 3, typeName: 'Dine In' }, orderType: 'To Go' },
    { orderTypeModel: { id: 3, orderTypeName: 'Dine In', type: 'To Go' } },
  ],
  [
    'a type object hides the other spelling',
    { orderType: { kind: 'TO_GO' }, order_type: 'Delivery' },
    { orderTypeModel: { kind: 'TO_GO' } },
  ],
  ['a cashier is made from flat fields', { cashierId: '42' }, { cashierModel: { id: 42 } }],
  ['but not from an empty name', { cashierName: '' }, {}],
  [
    'table 0 is a table',
    { tableNumber: 0, table_model: { table_number: 7 } },
    { tableNumber: 0, tableModel: { tableNumber: '7' } },
  ],
])('%s', (_, input, order) => expect(normalizeAdminOrderPayload(input)).toStrictEqual(order));

test('an order already normalised stays as it is', () => {
  for (const order of [dinner, cannabisSale]) expect(normalizeAdminOrderPayload(order)).toStrictEqual(order);
});

test.each<[string, object, object]>([
  [
    'a blank name ends the search',
    { productName: ' ', product_model: { id: '5', name: 'Taco' } },
    { productId: 5, productModel: { name: 'Taco' } },
  ],
  [
    'a modifier listed twice counts once',
    {
      variants: [{ id: '7.0', name: 'Again' }, { name: 'Large' }, { name: 'large' }],
      orderDetailsVariants: [{ id: 7, name: 'Large' }],
    },
    { orderDetailsVariantModels: [{ childVariantName: 'Large' }, { childVariantName: 'Large' }] },
  ],
  [
    'a variant is named after its group, unless it is a package slot',
    {
      variants: [
        {
          variantGroupModel: { id: 4, groupName: 'Color' },
          childVariantModel: { name: 'Forest', variant_price: 2, default: 1 },
        },
        { groupName: 'Meat', name: 'taco 2: Pollo' },
        { groupName: 'Size' },
        { groupName: 'Color', name: '' },
      ],
    },
    {
      orderDetailsVariantModels: [
        { groupId: 4, variantPrice: 2, childVariantName: 'Color: Forest', defaultSelected: true },
        { childVariantName: 'taco 2: Pollo' },
        { childVariantName: 'Size' },
      ],
    },
  ],
  [
    "an add-on's own name is not read",
    { addons: [{ name: 'Lime' }, { add_on_model: { name: 'Salt', add_on_price: 1 } }] },
    { orderDetailsAddOnModelList: [{ addonPrice: 1, addonName: 'Salt' }] },
  ],
  [
    'seats are whole, distinct and sorted',
    {
      restaurantService: {
        seatNumbers: ['10', 2, 2, 0, 1.5],
        held: 'yes',
        stations: [{ station_id: '4' }, { state: 'DONE' }],
      },
    },
    { restaurantService: { seatNumbers: [2, 10], held: false, stations: [{ stationId: 4, state: 'NOT_STARTED' }] } },
  ],
  [
    'a cannabis record keeps its keys',
    { product: { product_cannabis: { barcode: 12, thc: 20, productId: 'x' } } },
    { productCannabisModel: { barcode: 12, barcodeId: '12', thc: 20 } },
  ],
  [
    'add-ons of one name are told apart by what they are',
    {
      orderDetailsAddOnModelList: [1, 2, 2].map((addonId) => ({ addonId, addonName: 'Cheese', addonPrice: addonId })),
    },
    {
      orderDetailsAddOnModelList: [
        { addonPrice: 1, addonName: 'Cheese' },
        { addonPrice: 2, addonName: 'Cheese' },
      ],
    },
  ],
])('%s', (_, input, line) => expect(normalizeOrderLine(input)).toStrictEqual({ quantity: 1, ...line }));

describe('a delivery breakdown', () => {
  const stateOf = (receipt: unknown) =>
    normalizeAdminOrderPayload({ id: 4711, deliveryReceiptBreakdown: { state: 'CONFIRMED', receipt } })
      .deliveryReceiptBreakdown;

  test('is confirmed with its own fields only', () => {
    expect(stateOf({ ...frozenDelivery, driverName: 'Luis' })).toStrictEqual({
      state: 'CONFIRMED',
      receipt: frozenDelivery,
    });
    expect(stateOf(null)).toEqual({ state: 'UNCONFIRMED' });
  });

  test.each([
    { orderId: '4711' },
    { orderId: 4712 },
    { totalCents: 899 },
    { driverPayCents: 801 },
    { deliveryFeeCents: 499 },
    { currency: 'usd' },
    { termsId: 0 },
    { staffTipCents: 12.5 },
    { state: 'DRAFT' },
  ])('is refused with %o', (fault) => {
    expect(() => parseDeliveryReceiptView({ ...frozenDelivery, ...fault }, 4711)).toThrow(
      'Payment breakdown unconfirmed.',
    );
    expect(stateOf({ ...frozenDelivery, ...fault })).toEqual({ state: 'UNCONFIRMED' });
  });

  test('is wanted for deliveries of other than cannabis stores', () => {
    const orders = [
      { orderTypeModel: { kind: 'DELIVERY' } },
      { orderType: 'Delivery', businessType: 'Cannabis' },
      { orderType: 'Deliver' },
    ];
    expect(orders.map(isDeliveryReceiptOrder)).toEqual([true, false, false]);
  });
});

test('checkout rows are cleaned, and hidden, empty and repeated ones dropped', () => {
  const fields = [
    [' Car ', 'Red \n van'],
    ['car', 'RED VAN'],
    ['Server', 'Ana'],
    ['Phone', '1'],
    ['Gate', ' '],
    ['circleSubstitutionPreferenceV1', 'allow'],
    ['circleSubstitutionPreferenceV1', 'DENY'],
  ];
  const order = { orderCheckoutDataList: fields.map(([fieldName, fieldValue]) => ({ fieldName, fieldValue })) };
  expect(receiptCheckoutDetailLines(order, { hiddenFieldNames: [' PHONE'] })).toEqual([
    { label: 'Car', value: 'Red van' },
    { label: 'Replacements', value: 'Not allowed' },
  ]);
});

test('the driver is told to collect cash until the order is paid', () => {
  const rowsOf = (fieldValue: string, paid?: boolean) =>
    receiptCheckoutDetailLines({ paid, orderCheckoutDataList: [{ fieldName: 'Payment Mode', fieldValue }] }).length;
  expect([undefined, false, true].map((paid) => rowsOf('CASH_ON_DELIVERY', paid))).toEqual([1, 1, 0]);
  expect(rowsOf('PREPAID', true)).toBe(1);
});

test('only a well-formed reference is printed', () => {
  const numbers = [' kq-00a1b2c3d4e5f607 ', 'KQ-00A1B2C3D4E5F6070', 'KQ-00A1B2C3D4E5F60G', 4711];
  expect(numbers.map(receiptOrderReference)).toEqual(['KQ-00A1B2C3D4E5F607', null, null, null]);
});

test('a test print gets a fresh sample of its business', () => {
  expect(['Cannabis Retail', 'RETAIL', undefined].map((type) => getTestPrintSampleOrder(type).id)).toEqual([
    9001, 55001, 10042,
  ]);
  getTestPrintSampleOrder().orderDetailsModelList?.pop();
  expect(getTestPrintSampleOrder().orderDetailsModelList).toHaveLength(2);
});
