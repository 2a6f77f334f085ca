/*
 * Exercises the discount sheets mostly through the rendered sale screen, with service calls mocked
 * and the handlers' recorded calls as the main evidence. showTicket renders a sale of three tacos
 * for 14.97, and openSheet goes on to open the cart discount sheet. Some tests skip the screen and
 * call readDiscount, addsCouponUnit or the discounts flow directly. Through change a test passes
 * new register fields to a screen that is already drawn.
 */
import { brivelApi, cashierApi } from '@brivel/api';
import { settle } from '@brivel/api/testing';
import { catalogRepository } from '@brivel/catalog';
import { setActiveCashierSession, unlockNativeRegister } from '@brivel/core';
import { BARCODE_SCAN_EVENT, device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { cartLine } from '@brivel/payments/testing';
import type { CartLineItem, DiscountQuote, PosPolicy } from '@brivel/records';
import type { RestaurantPosViewModel } from '@brivel/register';
import { openRegister } from '@brivel/register/testing';
import { calculateCheckoutDraft } from '@brivel/sale-rules';
import { act, fireEvent, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { createEmailOfferLookup } from '../email-offers/email-offer-lookup';
import { button, press, shows, showSale } from '../testing/show-sale';
import { lineView, registerView } from '../testing/views';
import { addsCouponUnit } from './coupon-product-picker';
import { readDiscount } from './discount-choice';
import { createDiscountsFlow } from './discounts-flow';

const TACOS: CartLineItem = {
  lineId: 'a',
  lineType: 'product',
  categoryId: 1,
  productId: 5,
  name: 'Tacos',
  quantity: 3,
  unitPrice: 4.99,
};
const FREE_FLAN = { id: 1, couponCode: 'FLAN', discountType: 'fixed_price_item', couponValue: 0, productIds: [9] };
/**
 * What the service answers for 12.5 % of 1497 cents: 187.125, held as 187. It also asks for a
 * manager's override.
 */
const QUOTE: DiscountQuote = {
  discountType: 'MILITARY',
  subtotalCents: 1497,
  discountCents: 187,
  requiresManagerOverride: true,
};
const STRICT: PosPolicy = {
  role: 'CASHIER',
  capabilities: { administerPos: false, manageCatalog: false, approveOverrides: false, operateRegister: true },
  features: {
    productTags: false,
    bundlesV2: false,
    inventoryRelease: false,
    customerProfileEnhancements: false,
    discountAuthorization: true,
    inventoryAlerts: false,
    loungeMembership: false,
  },
  userPrivileges: { discountsWithoutManagerPin: true, priceUpdatesWithoutManagerPin: true },
  security: { perSalePin: false, postSaleReauth: false, postSaleReauthDelaySeconds: 0 },
  militaryDiscount: { enabled: true, combinationRule: 'BEST_SINGLE', allowedRatesBps: [1250], maximumRateBps: 1250 },
};

const field = (label: string | RegExp) => screen.getByLabelText<HTMLInputElement>(label, { selector: 'input' });
const type = (label: string | RegExp, value: string) => fireEvent.change(field(label), { target: { value } });

/**
 * The checkout's 14.97 is 3 × 4.99, so the totals agree with the cart. Fields given by a test are
 * spread last and win over these defaults.
 */
function showTicket(fields: Partial<RestaurantPosViewModel> = {}) {
  setActiveCashierSession({ cashierId: 7, cashierRole: 'CASHIER' });
  const checkout = { ...registerView().checkout, subtotal: 14.97, total: 14.97 };
  return showSale({
    cart: [lineView('a', 'Tacos')],
    ticketCart: [TACOS],
    cartItemCount: 3,
    checkout,
    operatingStoreId: 3,
    ...fields,
  });
}

async function openSheet(fields: Partial<RestaurantPosViewModel> = {}, coupons: object[] = []) {
  vi.spyOn(cashierApi.coupons, 'getByStoreAndClientType').mockResolvedValue(coupons);
  const sale = await showTicket(fields);
  await press(button('Set Discount/Coupon'));
  return sale;
}

// Covers both sides of the limits: 10 on 10.00 passes and 10.01 does not, 100 percent passes and
// 100.5 does not. A comma makes '1,50' no number, which is refused like an amount of 0. A null in
// the last column stands for a discount that was read.
test.each([
  ['half', '', 0, 'Add items before applying a cart discount.'],
  ['custom_fixed', ' 10 ', 10, null],
  ['custom_fixed', '10.01', 10, 'Discount cannot be more than $10.00.'],
  ['custom_fixed', '1,50', 10, 'Enter an amount greater than $0.00.'],
  ['custom_percent', '100', 10, null],
  ['custom_percent', '100.5', 10, 'Percent discounts cannot be more than 100%.'],
  ['custom_percent', '', 10, 'Enter a percent greater than 0.'],
  ['inclusive', '9', 10, 'Tax configuration is unavailable.'],
] as const)('%s of "%s" on %d: %s', (choice, amountText, subtotal, refusal) => {
  const read = readDiscount(
    { choice, amountText },
    { subtotal, checkoutDraft: null, hasOtherDiscounts: false, cartLines: [] },
  );
  expect('refusal' in read ? read.refusal : null).toBe(refusal);
});

// The cart lines are given apart from the draft, and they alone differ between the two calls.
// Three tacos come to 14.97, so a total of 0.01 takes 14.96 off. With the same line listed twice
// the floor rises, and the same total is refused.
test('a dispensary takes no total that leaves an item less than a cent', () => {
  const checkoutDraft = calculateCheckoutDraft([TACOS], 0, 0);
  const ticket = { subtotal: 14.97, checkoutDraft, hasOtherDiscounts: false, minimumLineAmount: 0.01 };
  const entry = { choice: 'inclusive', amountText: '0.01' } as const;
  expect(readDiscount(entry, { ...ticket, cartLines: [TACOS] })).toMatchObject({ discount: { value: 14.96 } });
  expect(readDiscount(entry, { ...ticket, cartLines: [TACOS, TACOS] })).toMatchObject({
    refusal: 'Each item must cost at least $0.01. Enter a higher total.',
  });
});

test('an equal discount made anew leaves the typed amount alone', async () => {
  const half = { label: 'Half Order', mode: 'percent', value: 20 } as const;
  const { actions, change } = await openSheet({ cartDiscount: half });
  expect(field(/^Percent off/).value).toBe('20');
  type(/^Percent off/, '15');
  // A copy with equal values but a new identity, as a refreshed register might pass. It must not
  // reset the field from the typed 15 to the 20 it opened on.
  await change({ cartDiscount: { ...half } });
  await press(button('Apply'));
  expect(actions.onUpdateCartDiscount.mock.calls).toEqual([
    [{ label: 'Custom Percent', mode: 'percent', value: 15 }, null, null],
  ]);
  expect(shows('Total / discount')).toBe(false);
});

test('a discount over the limit takes both PINs, one override, and no way out while the service is asked', async () => {
  // Replaced by the resolver of the pending promise below, so the test decides when the quote
  // arrives.
  let answer = (_: DiscountQuote) => {};
  const quote = vi
    .spyOn(brivelApi.posPolicy, 'quoteDiscount')
    .mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const request = vi.spyOn(brivelApi.posPolicy, 'requestDiscountOverride').mockResolvedValue({ id: 40 });
  const approval = { id: 40, approvalToken: 't' };
  // Three answers in turn: a rejection, an approval without a token, and a full one. The first two
  // must leave the manager step open for another try.
  const approve = vi
    .spyOn(brivelApi.posPolicy, 'approveDiscountOverride')
    .mockRejectedValueOnce(new Error('Wrong PIN.'))
    .mockResolvedValueOnce({ id: 40 })
    .mockResolvedValue(approval);
  const { actions } = await openSheet({ posPolicy: STRICT });
  await press(button(/^Military/));
  await press(button('Apply'));
  type('Active cashier PIN', '123456');
  await press(button('Continue'));
  expect(quote.mock.calls).toMatchObject([
    [{ cashierId: 7, cashierPin: '123456', discountType: 'MILITARY', requestedRateBps: 1250, subtotalCents: 1497 }],
  ]);

  // Escape comes while the quote is still pending and must not cancel. The manager's fields, typed
  // into after the answer, prove that the sheet stayed.
  fireEvent.keyUp(document, { key: 'Escape' });
  answer(QUOTE);
  await act(settle);
  type('Manager user ID', '2');
  type('Manager PIN', '1');
  await press(button('Approve discount'));
  expect([shows('Wrong PIN.'), field('Manager PIN').value]).toEqual([true, '']);
  type('Manager PIN', '2222');
  await press(button('Approve discount'));
  expect(shows('Manager approval failed.')).toBe(true);
  expect(actions.onUpdateCartDiscount).not.toHaveBeenCalled();

  type('Manager PIN', '2222');
  await press(button('Approve discount'));
  // One override serves all three tries of the manager's PIN.
  expect(request.mock.calls).toMatchObject([
    [{ amount: 1.87, reason: 'Manager approval required for MILITARY discount' }],
  ]);
  expect(approve).toHaveBeenLastCalledWith(40, 2, '2222');
  expect(actions.onUpdateCartDiscount.mock.calls).toEqual([
    [{ label: 'Military discount 12.5%', mode: 'percent', value: 12.5 }, QUOTE, approval],
  ]);
});

test('a listed coupon applies only once its terms are met, and is never taken for an email offer', async () => {
  // Never settles, so a lookup once begun stays pending and just the call itself is checked.
  const resolve = vi.spyOn(brivelApi.marketing, 'resolvePersonalOffer').mockReturnValue(new Promise(() => {}));
  const fixed = { id: 2, discountType: 'fixed', couponValue: 2 };
  const { actions } = await openSheet({}, [
    { ...fixed, couponCode: 'ABCD2345' },
    { ...fixed, couponCode: 'BIG', minimumAmount: 50 },
    { ...fixed, couponCode: 'OLD', expirationDate: 1 },
  ]);
  await press(screen.getByRole('tab', { name: 'Coupon' }));
  expect([shows('−$2.00'), shows('OLD')]).toEqual([true, false]);
  // BIG needs 50 and the ticket has 14.97, so the tap fills in the code without applying it.
  await press(button(/^BIG, /));
  expect([field('Coupon code').value, actions.onApplyCouponCode.mock.calls]).toEqual(['BIG', []]);

  // Both texts have the same shape, eight letters and digits. The listed one goes out as a coupon,
  // whatever its case, while the unknown one goes to the offer lookup, written with a hyphen.
  for (const text of ['abcd2345', 'wxyz2345']) {
    type('Coupon code', text);
    await press(button('Apply coupon'));
  }
  expect(actions.onApplyCouponCode.mock.calls).toEqual([['ABCD2345']]);
  expect(resolve.mock.calls.map((call) => call.slice(0, 3))).toEqual([['WXYZ-2345', 3, 'MANUAL_CODE']]);
});

// The scan itself has to open the sheet, so the test starts from the bare ticket. The search is
// kept within the dialog, because the same words on the screen behind it would prove nothing.
test('the refusal of a scanned coupon is seen in the sheet that the scan opened', async () => {
  vi.spyOn(cashierApi.coupons, 'getByStoreAndClientType').mockResolvedValue([]);
  vi.spyOn(cashierApi.coupons, 'getByCode').mockResolvedValue({ id: 9 });
  unlockNativeRegister('test', null);
  const { change } = await showTicket();
  await act(async () => {
    device.events.emit(BARCODE_SCAN_EVENT, 'TEN');
    await settle();
  });
  await change({ error: 'Spend $50.00 first.' });
  within(screen.getByRole('dialog')).getByText('Spend $50.00 first.');
});

test('a coupon’s free product joins the cart first, and the coupon waits for an order type', async () => {
  vi.spyOn(catalogRepository, 'getProductById').mockResolvedValue({ id: 9, name: 'Flan', basePrice: 4, active: true });
  const { actions, change } = await openSheet({ selectedOrderTypeId: null }, [FREE_FLAN]);
  actions.onProductDetailConfirmCart.mockResolvedValue(true);
  await press(screen.getByRole('tab', { name: 'Coupon' }));
  await press(button(/^FLAN, /));
  await press(button(/^Add to cart/));
  expect(actions.onProductDetailConfirmCart.mock.calls).toMatchObject([[[TACOS, { productId: 9, quantity: 1 }]]]);
  expect(actions.onApplyCouponCode).not.toHaveBeenCalled();
  // The first order type releases the waiting coupon. The second change must not apply it again,
  // hence the single call expected.
  await change({ selectedOrderTypeId: 1 });
  await change({ selectedOrderTypeId: 2 });
  expect(actions.onApplyCouponCode.mock.calls).toEqual([['FLAN']]);
});

const flan = (quantity: number): CartLineItem => ({
  ...TACOS,
  lineId: 'f',
  productId: 9,
  name: 'Flan',
  quantity,
  unitPrice: 4,
});

// The same code is applied in three ways: by the listed button, by the Enter key and by the Apply
// button. Typed in lower case it still goes out as FLAN.
test('a coupon for an item that is on the ticket already takes that one, and adds no second', async () => {
  const { actions } = await openSheet({ ticketCart: [TACOS, flan(1)] }, [
    FREE_FLAN,
    { ...FREE_FLAN, couponCode: 'ONCE', perUserUsages: 1 },
  ]);
  await press(screen.getByRole('tab', { name: 'Coupon' }));
  await press(button(/^FLAN, .* apply coupon$/));
  type('Coupon code', 'flan');
  fireEvent.keyDown(field('Coupon code'), { key: 'Enter' });
  await press(button('Apply coupon'));
  expect(actions.onApplyCouponCode.mock.calls).toEqual([['FLAN'], ['FLAN'], ['FLAN']]);

  // Without a guest to count it against, it would be refused.
  await press(button(/^ONCE, .* Select a customer /));
  expect([actions.onApplyCouponCode.mock.calls.length, shows('Available coupons')]).toEqual([3, true]);
});

// The cart before is compared with the cart after: one flan becoming two is the single unit
// wanted. Two at once, a taco, or a flan along with a changed taco line are turned down.
test.each([
  ['one more on a line that was there', [flan(1)], [flan(2)], true],
  ['two units', [], [flan(2)], false],
  ['another product', [], [{ ...TACOS, quantity: 1 }], false],
  ['a second line changed', [TACOS], [{ ...TACOS, quantity: 4 }, flan(1)], false],
])('the coupon’s unit: %s', (_, before, cart, isAccepted) => {
  expect(addsCouponUnit(FREE_FLAN, before, cart)).toBe(isAccepted);
});

// The field opens on the difference between 4.99 and 4.49, which is 0.5. A copy of the line must
// not replace the typed 5, which is then refused as more than the unit price. With 1 off each, the
// three items come to 3 × 3.99 = 11.97.
test('a line’s discount opens on its lowered price, keeps what is typed, and stops at the unit price', async () => {
  const line = { ...TACOS, discountedUnitPrice: 4.49 };
  const { actions, change } = await showTicket({ ticketCart: [line] });
  await press(button(/discount.*Tacos/i));
  expect(field('Amount off').value).toBe('0.5');
  type('Amount off', '5');
  await change({ ticketCart: [{ ...line }] });
  await press(button('Apply'));
  expect(shows('Enter an amount per item greater than $0.00 and up to $4.99.')).toBe(true);
  type('Amount off', '1');
  expect(shows('$11.97')).toBe(true);
  await press(button('Apply'));
  expect(actions.onUpdateLineDiscount.mock.calls).toEqual([
    ['a', { label: 'Custom Amount', mode: 'fixed', value: 1, perUnit: true }],
  ]);
});

// The deal charges 4 for what costs 4.99 outside it, and the discount counts from the latter.
// Three at 4.99 make 14.97, and 10 % off leaves 13.47.
test('the discount of a line in a deal is told from the price outside it, which the line then has', async () => {
  const deal = { unitPrice: 4, basePrice: 4, originalUnitPrice: 4.99, bundleId: 2, bundleGroupId: 'auto-2' };
  await showTicket({ ticketCart: [{ ...TACOS, ...deal }] });
  await press(button(/discount.*Tacos/i));
  await press(button('% off'));
  type('Percent off', '10');
  expect([shows('Original line total: $14.97 before tax.'), shows('$13.47')]).toEqual([true, true]);
});

test('a discount that costs the guest a better deal says so, and its removal brings the deal back', async () => {
  const threeFor24 = {
    id: 1,
    active: true,
    dealType: 'AUTOMATIC_QUANTITY',
    pricingMode: 'VOLUME_TIER',
    priceTiers: [{ minQuantity: 3, unitPrice: 8 }],
    slots: [{ id: 1, options: [{ id: 1, productId: 1 }] }],
  };
  const { register } = await openRegister({
    script: { 'GET product-bundle/active/7': [threeFor24] },
    ticket: {
      cart: ['a', 'b', 'c'].map((lineId) => cartLine({ lineId })),
      selectedTipPercent: 0,
      taxExempt: true,
      // It lapses with the first discount, which is no deal's end.
      loyaltyRedemption: { rewardId: 1, rewardName: '$5 off', pointsRequired: 10, discountAmount: 5 },
    },
  });
  const flow = createDiscountsFlow(register, createEmailOfferLookup({ register, onError: vi.fn() }));
  // Gives the total followed by the message of each recorded dialog, so a list of one number also
  // proves that no dialog was shown.
  function discount(value: number) {
    flow.openLineDiscount('b');
    flow.setLineDiscount(value > 0 ? { label: 'Custom Percent', mode: 'percent', value } : null);
    return [register.getState().checkout.total, ...testDevice.dialogs.map(({ message }) => message)];
  }
  // Three items of 10 cost 24 in the deal. With 90 % off one the total is 10 + 1 + 10 = 21, which
  // beats the deal, so no dialog follows. With 10 % off it is 29. Coming from 21 that is silent,
  // as no deal was in force, but coming from the restored 24 it costs 5 more and is told.
  expect([90, 10, 0].map(discount)).toEqual([[21], [29], [24]]);
  expect(discount(10)).toEqual([29, expect.stringContaining('cost $5.00 more')]);
});

// The policy changes between the choice and the tap on Apply, so what counts is the policy in
// force when the discount is applied. The line stays as it was, and the cart sheet opens in its
// place.
test('once the policy asks for approval, a line’s discount leads to the ticket’s instead', async () => {
  vi.spyOn(cashierApi.coupons, 'getByStoreAndClientType').mockResolvedValue([]);
  const { actions, change } = await showTicket();
  await press(button(/discount.*Tacos/i));
  await press(button('Penny price, $0.01 each'));
  await change({ posPolicy: STRICT });
  await press(button('Apply'));
  expect(actions.onUpdateLineDiscount).not.toHaveBeenCalled();
  expect(shows('Total / discount')).toBe(true);
});
