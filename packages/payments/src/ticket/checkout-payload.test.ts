/*
 * Pins down what a ticket becomes when it is saved or paid, mostly through
 * buildCashierCheckoutPayload and the builders on top of it. The cases cover a full restaurant
 * order, fields that must be absent, deliveries, the refusals of a dispensary, penny prices,
 * bundles and the kitchen states. Tickets and stores come from the shared builders, so a test
 * shows just its differences. The last cases call buildCheckoutDataList directly, as they concern
 * the rows alone.
 */
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { pennyPriceDiscount, roundPlainCurrency } from '@brivel/sale-rules';
import { beforeEach, expect, test } from 'vitest';
import { adultGuest, cartLine, storeSnapshot, ticketWith } from '../testing';
import {
  buildAutosendRunningTicketPayload,
  buildCashierCheckoutPayload,
  buildCouponTicketPayload,
  buildSavedRunningTicketPayload,
} from './checkout-payload';
import { buildCheckoutDataList } from './checkout-rows';

const restaurant = storeSnapshot();
const dispensary = storeSnapshot({ businessType: 'cannabis' });
const reward = { rewardId: 4, rewardName: 'Reward', pointsRequired: 10, discountAmount: 3 };
/**
 * Lacks what a total including tax needs to be applied to the current cart, so on its own it is
 * refused with a request to reapply it.
 */
const typedTotal = { label: 'Total including tax', mode: 'fixed', value: 1, totalIncludingTax: 9 } as const;

// The cashier session is shared state that some tests set, so it must not carry over into the next
// one.
beforeEach(resetCoreState);

test('a table’s ticket becomes an order with its amounts, lines, cashier and guest', () => {
  setActiveCashierSession({ profileId: 12, profileName: 'Jo', drawerId: 2 });
  const addons = [{ addonId: 7, name: 'Cheese', unitPrice: 0.5, quantity: 2 }];
  // The lines make 2 × (10 + 2 × 0.50) = 22 and 3, a subtotal of 25. Tax is 8 % of that, 2.00, and
  // the tip 10 %, 2.50. The discounts are 1.25 + 3 = 4.25, which leaves 25 - 4.25 + 2 + 2.50 =
  // 25.25.
  const ticket = ticketWith({
    cart: [
      cartLine({ quantity: 2, addons }),
      cartLine({ lineId: 'b', lineType: 'custom', productId: 0, unitPrice: 3 }),
    ],
    selectedTableId: 5,
    selectedTipPercent: 10,
    cartDiscount: { label: 'Custom Amount', mode: 'fixed', value: 1.25 },
    loyaltyRedemption: reward,
    selectedGuest: { ...adultGuest(), id: 77 },
    checkoutFieldValues: { Note: ' window ', Name: '  ' },
  });
  const payload = buildCashierCheckoutPayload(restaurant, ticket);

  // The customer id is 77, from the selected guest, although the record inside says 9. The blank
  // Name field leaves no row, whereas the note keeps its spaces.
  expect(payload).toMatchObject({
    clientOrderKey: 'pos:test',
    tax: 2,
    tips: 2.5,
    discount: 4.25,
    customDiscountAmount: 1.25,
    rewardId: 4,
    rewardAmount: 3,
    totalAmount: 25.25,
    orderDetailsModelList: [
      { basePrice: 10, quantity: 2, orderDetailsAddOnModelList: [{ addonName: 'Cheese x2', addonPrice: 1 }] },
      { basePrice: 3 },
    ],
    orderTypeModel: { id: 1, type: 'Dine In' },
    cashierId: 12,
    cashierName: 'Jo',
    drawerId: 2,
    tableNumber: '12',
    orderCheckoutDataList: [
      { fieldName: 'Table', fieldValue: '12' },
      { fieldName: 'Note', fieldValue: ' window ' },
    ],
    customerId: 77,
    customer: { id: 77, guestSelection: 'SELECTED' },
    customerType: 'Adult Use',
    mmjStateIDNumber: null,
    saleAuthorizationToken: null,
  });
  // A custom line with product 0 names no product at all, rather than a product with id 0.
  expect(payload.orderDetailsModelList[1]).not.toHaveProperty('productId');
});

test('what doesn’t apply is absent, and comes with its case', () => {
  // Order 41 is known, yet this builder sends no id; the builders for saved, autosent and coupon
  // tickets add it.
  const ticket = ticketWith({ serviceMode: 'pickup', latestOrderId: 41 });
  // Without order types there is no first one to fall back on, so the id is null.
  const plain = buildCashierCheckoutPayload(storeSnapshot({ orderTypes: [] }), ticket);
  expect(plain.orderTypeModel).toEqual({ id: null });
  for (const name of ['id', 'rewardId', 'orderCheckoutDataList', 'orderSource', 'orderMessage', 'customerType']) {
    expect(plain).not.toHaveProperty(name);
  }

  setActiveCashierSession({ personalDevice: true, deviceId: 'phone', stationId: 8 });
  const special = buildCashierCheckoutPayload(restaurant, { ...ticket, testMode: true, selectedTableId: 5 });
  expect(special).toMatchObject({
    orderSource: 'PERSONAL_MOBILE',
    deviceId: 'phone',
    stationId: 8,
    orderMessage: '[TEST MODE]',
  });
  // Table 5 is selected, but the ticket is a pickup, and the table number goes with dine-in alone.
  expect(special).not.toHaveProperty('tableNumber');
});

test('a delivery goes to its recipient, not to the guest', () => {
  // Typed the way a cashier might: a lower-case field name and state, and a phone number with
  // punctuation. The payload below has them normalised.
  const checkoutFieldValues = {
    'payment mode': 'cash_on_delivery',
    'Customer Name': 'Sam Lee',
    Phone: '(575) 555-0199',
    'Delivery Street': '2 Oak St',
    'Delivery City': 'Taos',
    'Delivery State': 'nm',
    'Delivery Postal Code': '87571',
    'Delivery Latitude': '36.4',
    'Delivery Longitude': '-105.6',
  };
  const ticket = ticketWith({ selectedOrderTypeId: 3, selectedGuest: adultGuest(), checkoutFieldValues });
  const payload = buildCashierCheckoutPayload(restaurant, ticket);
  // The order stays with guest 9, while name, phone and address are those of Sam Lee.
  expect(payload).toMatchObject({
    customerId: 9,
    customerName: 'Sam Lee',
    mobileNumber: '15755550199',
    deliveryAddress: '2 Oak St, Taos, NM 87571',
    deliveryContact: { line2: '', latitude: 36.4 },
    paymentMode: 'CASH_ON_DELIVERY',
  });
  // Nine fields went in and nine rows come out: the payment mode row is rewritten and moved to the
  // end, not added a second time.
  expect(payload.orderCheckoutDataList).toHaveLength(9);
  expect(payload.orderCheckoutDataList?.at(-1)).toEqual({ fieldName: 'Payment Mode', fieldValue: 'CASH_ON_DELIVERY' });
});

// Each row spoils one thing about a ticket that would otherwise pass, roughly in the order in
// which the checks run. 6e11 milliseconds are about 19 years, so that guest is too young. The
// promo counts because it was applied to the very order that the ticket names.
test.each<[Partial<RestaurantPosTicket>, string]>([
  [{ selectedGuest: null }, 'Select a guest before cannabis checkout.'],
  [{ anonymousGuest: true, cannabisSaleMode: 'MEDICAL' }, 'Select a validated medical patient before checkout.'],
  [{ cannabisSaleMode: 'MEDICAL' }, 'Medical State ID is required'],
  [{ selectedGuest: adultGuest({}, { dateOfBirth: Date.now() - 6e11 }) }, 'Customer must be at least 21 years old.'],
  [{ selectedGuest: { ...adultGuest(), rawGuest: undefined } }, 'A driver license number is required.'],
  [{ selectedGuest: adultGuest({ customerType: null }) }, 'Complete the cannabis customer type'],
  [{ selectedGuest: adultGuest({ city: ' ' }) }, 'Complete the customer address'],
  [{ cartDiscount: typedTotal, loyaltyRedemption: reward }, 'Remove the loyalty reward'],
  [{ cartDiscount: typedTotal, latestOrderId: 41, appliedPromoOrderId: 41 }, 'Remove the promo'],
  [{ cartDiscount: typedTotal }, 'Reapply the total including tax'],
  [{ loyaltyRedemption: { ...reward, discountAmount: 10 } }, 'This reward would reduce'],
  [{ selectedOrderTypeId: 3 }, 'Enter the delivery customer’s name.'],
])('a dispensary refuses with the sentence that helps (%#)', (fields, message) => {
  const ticket = ticketWith({ selectedGuest: adultGuest(), ...fields });
  // toThrow with a string looks for a part of the message, so the rows can give just the start of
  // a long sentence.
  expect(() => buildCashierCheckoutPayload(dispensary, ticket)).toThrow(message);
});

test('a dispensary sells to a patient, to an anonymous adult, and down to the last cent', () => {
  const sell = (fields: Partial<RestaurantPosTicket>) =>
    buildCashierCheckoutPayload(
      dispensary,
      ticketWith({ selectedGuest: adultGuest({ mmjStateIDNumber: ' M-1 ' }), ...fields }),
    );
  // The state ID is trimmed, and the 8 % that this store would charge is not taken from the
  // patient.
  expect(sell({ cannabisSaleMode: 'MEDICAL' })).toMatchObject({ medicalGuest: true, mmjStateIDNumber: 'M-1', tax: 0 });
  // The ticket still has a selected guest here; toEqual proves that nothing of that guest gets
  // into an anonymous order.
  expect(sell({ anonymousGuest: true }).customer).toEqual({ guestSelection: 'ANONYMOUS' });
  // One cent less than the reward of 10 that is refused above.
  expect(sell({ loyaltyRedemption: { ...reward, discountAmount: 9.99 } }).totalAmount).toBe(0.01);
});

test('a penny-priced line costs the same in its order detail as on the ticket, and never nothing', () => {
  // Without tax, the order's total is the price of the line alone and can be compared with it
  // directly.
  const store = storeSnapshot({ businessType: 'cannabis', taxRate: 0 });
  for (const unitPrice of [9.99, 10, 12.35, 7.77]) {
    for (const quantity of [0.05, 0.25, 0.4, 0.45, 0.49, 0.5, 0.9, 1, 1.5, 3.5]) {
      const line = cartLine({ unitPrice, quantity, lineDiscount: pennyPriceDiscount(unitPrice) ?? undefined });
      const payload = buildCashierCheckoutPayload(store, ticketWith({ cart: [line], anonymousGuest: true }));
      const priceAfterCoupon = payload.orderDetailsModelList[0]?.priceAfterCoupon ?? 0;
      // A cent per unit, rounded to whole units, and at least one: 0.05 gives 0.01, 1.5 gives 0.02
      // and 3.5 gives 0.04.
      expect(payload.totalAmount).toBe(Math.max(1, Math.round(quantity)) / 100);
      // The order detail holds a price per unit, so it has to survive the way back: 0.04 / 3.5 is
      // about 0.01143, and times 3.5 it must round to 0.04 again. Too few decimals would show up
      // here.
      expect(roundPlainCurrency(priceAfterCoupon * quantity), `${quantity} at ${unitPrice}`).toBe(payload.totalAmount);
    }
  }
});

test('a bundle travels as its children, at their shares', () => {
  // The child keeps its own unit price of 10 but counts with its share of 8, so the total is 8 +
  // 0.64 tax = 8.64.
  const selection = { bundleId: 6, bundleGroupId: 'g', bundleSlotId: 1, bundleOptionId: 2, bundleQuotedTotal: 8 };
  const cart = [
    cartLine({ lineType: 'bundle_parent', unitPrice: 0 }),
    cartLine({ lineId: 'b', lineType: 'bundle_child', allocatedUnitPrice: 8, ...selection }),
  ];
  // An array in toMatchObject must match in length too, so this also proves that the parent line
  // is gone.
  expect(buildCashierCheckoutPayload(restaurant, ticketWith({ cart }))).toMatchObject({
    totalAmount: 8.64,
    orderDetailsModelList: [{ ...selection, allocatedUnitPrice: 8 }],
  });
});

test('saves name their order and tell the kitchen how final they are', () => {
  const ticket = ticketWith({ latestOrderId: 41 });
  expect(buildSavedRunningTicketPayload(restaurant, ticket)).toMatchObject({
    id: 41,
    orderStatusModel: { status: 'Accepted' },
    kdsTicketState: 'COMMITTED',
  });
  // The draft key replaces the ticket's own 'pos:test'.
  expect(buildAutosendRunningTicketPayload(restaurant, ticket, 'pos:draft')).toMatchObject({
    clientOrderKey: 'pos:draft',
    orderStatusModel: { status: 'Pending' },
    kdsTicketState: 'PROVISIONAL',
  });
  // The ticket has no guest, which a dispensary refuses at checkout but accepts for a coupon.
  expect(buildCouponTicketPayload(dispensary, ticket)).toMatchObject({ id: 41, sendToKds: false, savePending: true });
});

test.each([
  ['the reward’s own gift wins', { ...reward, assignmentId: 8 }, ['7', '8']],
  ['a free reward keeps the stored gift', { ...reward, pointsRequired: 0 }, ['7', '6']],
  ['a bought reward drops it', reward, ['7']],
])('%s, and a typed table is not doubled', (_, loyaltyRedemption, values) => {
  // The gift is typed first but expected last, since its row is set anew after the others. TABLE
  // matches the table row whatever its case, so label 12 is not added beside the typed 7.
  const checkoutFieldValues = { loyaltyOfferAssignmentId: '6', TABLE: '7' };
  const rows = buildCheckoutDataList({ checkoutFieldValues, loyaltyRedemption }, '12');
  expect(rows.map((row) => row.fieldValue)).toEqual(values);
});
