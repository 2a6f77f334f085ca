import { describe, expect, test } from 'vitest';
import {
  buildLegacyOrderPayload,
  parseOrderIdFromSaveResponse,
  readLoyaltyGiftAssignment,
  withLoyaltyGiftAssignment,
  type LegacyOrderInput,
  type LegacyOrderLine,
} from '.';

const NOW = 1_000_000;
const draft = { subtotal: 30, tax: 2.4, exciseTax: 0, tip: 3, total: 35.4 };
const line: LegacyOrderLine = { productId: 1, name: 'Taco', unitPrice: 10, basePrice: 10, qty: 3 };
const cheese = { variantId: 5, name: 'Cheese', price: 2.5, groupId: 4 };
const selection = {
  bundleId: 9,
  bundleGroupId: 'bundle-9-1',
  bundleSlotId: 1,
  bundleOptionId: 2,
  bundleQuotedTotal: 30,
};

const build = (input: Partial<LegacyOrderInput> = {}) =>
  buildLegacyOrderPayload({ draft, cart: [line], orderTypeId: 2, store: { id: 1, storeName: 'Casa' }, ...input }, NOW);
const detailOf = (fields: Partial<LegacyOrderLine>, businessType?: string) =>
  build({ businessType, cart: [{ ...line, ...fields }] }).orderDetails[0];

const plainDetail = {
  productId: 1,
  productName: 'Taco',
  basePrice: 10,
  quantity: 3,
  orderDetailsAddOnModelList: [],
  orderDetailsVariantModels: [],
};
const plainOrder = {
  businessType: 'restaurant',
  type: 'pay by order',
  paid: false,
  storeId: 1,
  storeName: 'Casa',
  storeAddress: '',
  orderTypeId: 2,
  orderTypeModel: { id: 2 },
  orderDetails: [plainDetail],
  orderDetailsModelList: [plainDetail],
  totalAmount: 35.4,
  tax: 2.4,
  exciseTax: 0,
  tips: 3,
  discount: 0,
  loyaltyDiscount: 0,
  customDiscount: 0,
  loyaltyPennySaleAmount: 0,
  customerId: null,
  customer: { guestSelection: 'NONE' },
  medicalGuest: false,
};

describe('the order', () => {
  const reward = { rewardId: '4', discountAmount: 2.1 };
  const preorder = { preorder: true, preorderKitchenLeadMinutes: 20, savePending: true, kdsSource: 'CASHIER_SAVE' };

  test.each<[string, Partial<LegacyOrderInput>, object]>([
    [
      'what is not set is absent',
      {
        existingOrderId: null,
        tableNumber: ' ',
        clientOrderKey: ' ',
        orderCheckoutDataList: [{ fieldName: 'Name' }],
        cannabisScheduledAt: '2026-07-04',
      },
      {},
    ],
    [
      'an edit at a table',
      { existingOrderId: 8, tableNumber: 4, clientOrderKey: ' k ', orderTypeName: ' Dine In' },
      { id: 8, tableNumber: 4, clientOrderKey: 'k', orderTypeModel: { id: 2, type: 'Dine In' } },
    ],
    [
      'both discounts',
      { loyaltyRedemption: reward, customDiscountAmount: 0.2 },
      {
        discount: 2.3,
        loyaltyDiscount: 2.1,
        customDiscount: 0.2,
        loyaltyRedemption: reward,
        rewardId: 4,
        rewardAmount: 2.1,
      },
    ],
    [
      'shown to the kitchen',
      { kdsPending: true },
      { kdsTicketState: 'PROVISIONAL', orderStatusModel: { status: 'Pending' }, sendToKds: true },
    ],
    [
      'a preorder waits',
      { ...preorder, scheduledPickupAt: NOW + 1 },
      { scheduledPickupAt: NOW + 1, preorderKitchenLeadMinutes: 20, sendToKds: false },
    ],
    [
      'a preorder whose time has come does not',
      { ...preorder, scheduledPickupAt: NOW },
      {
        kdsTicketState: 'COMMITTED',
        kdsSource: 'CASHIER_SAVE',
        orderStatusModel: { status: 'Accepted' },
        sendToKds: true,
      },
    ],
    [
      "a dispensary's scheduled time",
      { basicInfo: { businessType: ' Cannabis' }, cannabisScheduledAt: '2026-07-04T12:00-06:00' },
      { businessType: 'Cannabis', dateTime: '2026-07-04T18:00:00.000Z' },
    ],
    [
      'no time for a day that does not exist',
      { businessType: 'cannabis', cannabisScheduledAt: '2027-02-30T10:00Z' },
      { businessType: 'cannabis' },
    ],
  ])('%s', (_, input, fields) => expect(build(input)).toStrictEqual({ ...plainOrder, ...fields }));

  test('the form fills in only what the guest leaves open', () => {
    const orderCheckoutDataList = [
      { fieldName: 'Name', fieldValue: 'Other' },
      { fieldName: 'Guest Name', fieldValue: ' Bo ' },
      { fieldName: 'phone_number', fieldValue: '505' },
    ];
    const customer = { id: 7, firstName: 'Ana', tableNumber: 3 };
    const order = build({ orderCheckoutDataList, customer });
    expect(order).toMatchObject({ customerId: 7, customerName: 'Ana', mobileNumber: '505' });
    expect(order.customer).toEqual({ id: 7, firstName: 'Ana', guestSelection: 'SELECTED' });
    expect(build({ orderCheckoutDataList, customer: { ...customer, guestSelection: 'ANONYMOUS' } })).toMatchObject({
      customerId: null,
      customerName: 'Bo',
    });
  });

  test('a lapsed total including tax stops the order', () => {
    expect(() => build({ draft: { ...draft, taxInclusiveError: 'Cart changed.' } })).toThrow('Cart changed.');
  });
});

describe('a line', () => {
  const discounted = { discountName: 'Promo', priceAfterCoupon: 9, discountedPrice: 9, discountAmount: 3 };

  test.each<[string, Partial<LegacyOrderLine>, object]>([
    [
      'an amount per unit is sent for the whole line',
      { lineDiscount: { label: 'Promo', mode: 'fixed', value: 1, perUnit: true } },
      { ...discounted, discountType: 'amount', discountValue: 3 },
    ],
    [
      'a percentage',
      { lineDiscount: { label: 'Promo', mode: 'percent', value: 10 } },
      { ...discounted, discountType: 'percentage', discountValue: 10 },
    ],
    ['a stray bundle id and a blank note', { bundleId: 9, lineNote: ' ', cannabisClassification: null }, {}],
    ['a bundle child', { ...selection, allocatedUnitPrice: 10 }, { ...selection, allocatedUnitPrice: 10 }],
    [
      'chairs',
      { restaurantSeatNumbers: [10, 3, 1, 3], originalOrderDetailId: 5 },
      { restaurantSeats: [1, 3, 10], id: 5 },
    ],
    ['no saved id without chairs', { originalOrderDetailId: 5 }, {}],
    [
      'an empty list of chairs',
      { restaurantSeatNumbers: [], originalOrderDetailId: 5 },
      { restaurantSeats: [], id: 5 },
    ],
    [
      'a missing base price is worked out',
      {
        basePrice: undefined,
        variantSelections: [cheese],
        addonSelections: [{ addonId: 6, name: 'Salsa', price: 0.1 }],
      },
      {
        basePrice: 7.4,
        orderDetailsVariantModels: [
          { childVariantId: 5, childVariantName: 'Cheese', variantPrice: 2.5, groupId: 4, defaultSelected: false },
        ],
        orderDetailsAddOnModelList: [{ addonId: 6, addonName: 'Salsa', addonPrice: 0.1, defaultSelected: false }],
      },
    ],
  ])('%s', (_, fields, expected) => expect(detailOf(fields)).toStrictEqual({ ...plainDetail, ...expected }));

  test.each([
    [{ barcode_id: ' 12 ', cannabisQuantity: '3.5' }, '12', 3.5],
    [{ uom: 'PKG' }, undefined, 1],
    [{ rldBarCode: '34', uom: 'pkg' }, '34', undefined],
  ])('of cannabis %j', (productCannabisModel, barcode, perUnit) => {
    const detail = detailOf({ productCannabisModel }, 'cannabis');
    expect([detail?.barcodeId, detail?.cannabisQuantityPerUnit]).toEqual([barcode, perUnit]);
  });

  test.each<[Partial<LegacyOrderLine>, string, string]>([
    [
      { qty: 2, unitPrice: 13, variantSelections: [cheese] },
      'cannabis',
      'Cart pricing changed for Taco: displayed $26.00, saved components $25.00. Remove and re-add the item before checkout.',
    ],
    [{ qty: 1, unitPrice: 10.01 }, 'cannabis', 'Cart pricing changed'],
    [
      { ...selection, bundleGroupId: 'auto-9', qty: 1, unitPrice: 10.02, allocatedUnitPrice: 10.02 },
      'cannabis',
      'Cart pricing changed',
    ],
    [{ restaurantSeatNumbers: [101] }, 'Restaurant', 'Choose valid chair numbers before saving.'],
    [{ bundleId: 9, lineType: 'bundle_child' }, 'retail', 'Bundle selection for Taco is incomplete.'],
    [{ ...selection, bundleOptionId: undefined }, 'retail', 'Bundle selection for Taco is incomplete.'],
  ])('is refused (%#)', (fields, business, words) => expect(() => detailOf(fields, business)).toThrow(words));

  test('a shop has no chairs and no price check', () => {
    expect(detailOf({ restaurantSeatNumbers: [0], originalOrderDetailId: 5, unitPrice: 13 }, 'retail')).toStrictEqual(
      plainDetail,
    );
  });
});

test('an order holds one gift assignment', () => {
  const note = { fieldName: 'Note', fieldValue: 'x' };
  const seven = withLoyaltyGiftAssignment([note], 7);
  const eight = withLoyaltyGiftAssignment(seven, 8);
  expect([eight, [...seven, ...seven], [...seven, ...eight], null].map(readLoyaltyGiftAssignment)).toEqual([
    8,
    7,
    null,
    null,
  ]);
  expect(withLoyaltyGiftAssignment(eight)).toEqual([note]);
  expect(() => withLoyaltyGiftAssignment([], 0)).toThrow('Select a valid customer gift');
});

test('the id in the reply to a save', () => {
  const replies = [42, { orderId: '42' }, '42', { id: null, orderId: null }];
  expect(replies.map(parseOrderIdFromSaveResponse)).toEqual([42, 42, null, null]);
});
