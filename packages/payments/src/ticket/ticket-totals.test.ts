/*
 * Feeds small tickets to the ticket calculation and compares the figures that each case names,
 * leaving the rest of the draft unchecked. The helpers build pieces of a ticket, such as a
 * discount, a reward, a promo or a tip, which a case spreads together over a shared cart. The last
 * cases go full circle: undiscounted totals yield a discount for a typed total, and that discount
 * must lead the calculation back to the same total.
 */
import type { CartDiscount, RestaurantPosTicket, StoreContext } from '@brivel/records';
import { couponCartFingerprint, createTaxInclusiveDiscount } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { cartLine, storeSnapshot, ticketWith } from '../testing';
import { productDiscountKey } from './reviewed-discount';
import { calculateMobileTicketDraft, type MobileTicketDraft } from './ticket-totals';

/**
 * The blanks and the capital must not matter. If this were not taken for a cannabis store, the
 * patient in the table would be taxed and a discount could bring the total to nothing.
 */
const DISPENSARY = { businessType: ' Cannabis ', exciseTaxRate: 0.12 };
const flower = (lineId: string) => cartLine({ lineId, productCannabisModel: { barcode: lineId } });
const cart = [flower('a'), flower('b'), cartLine({ lineId: 'c' })];
/**
 * Line b is down from 10.00 to 8.00, which is enough to give the cart a review key.
 */
const markedDown = [cartLine({ lineId: 'b', discountedUnitPrice: 8 }), cartLine()];

/**
 * Carries no review key. On the shared cart, which has no item discount, that counts as a match;
 * on `markedDown` it doesn't.
 */
const off = (value: number): CartDiscount => ({ label: 'Custom Amount', mode: 'fixed', value });
/**
 * Three lines keep 0.03, so in a cannabis store at most 29.97 can come off. After a discount of 10
 * and a promo of 5, a reward of 20 gets the 14.97 that is left.
 */
const reward = (discountAmount: number) => ({
  loyaltyRedemption: { rewardId: 1, rewardName: 'Reward', pointsRequired: 10, discountAmount },
});
/**
 * The two order ids match, as they must for the promo to count. Without a fingerprint it holds for
 * any cart, with one for that cart alone.
 */
const promo = (amount: number, cartFingerprint?: string) => ({
  latestOrderId: 41,
  appliedPromoOrderId: 41,
  appliedPromo: { code: 'SAVE', amount, cartFingerprint },
});
/**
 * 5.00 on 30.00 is 16.67 %, but the amount decides: it is still 5.00 when a discount leaves 0.03
 * of goods, for a total of 5.03.
 */
const customersFive = { selectedTipPercent: (5 / 30) * 100, customerTip: { amount: 5, percentBefore: 18 } };

// The cart is 30.00, of which 20.00 is cannabis. Sales tax is 8 %.
test.each<[string, Partial<StoreContext>, Partial<RestaurantPosTicket>, Partial<MobileTicketDraft>]>([
  ['excise falls on the cannabis lines only', DISPENSARY, {}, { tax: 2.4, exciseTax: 2.4, total: 34.8 }],
  ['an exempt guest still pays excise', DISPENSARY, { taxExempt: true }, { tax: 0, total: 32.4, taxExempt: true }],
  [
    'a patient pays no tax, but the tip',
    DISPENSARY,
    { cannabisSaleMode: 'MEDICAL', selectedTipPercent: 10 },
    { tax: 0, exciseTax: 0, tip: 3, total: 33 },
  ],
  ['a dispensary’s included tax is not added', { ...DISPENSARY, taxIncluded: true }, {}, { total: 30 }],
  ['a restaurant knows neither', { taxIncluded: true }, { cannabisSaleMode: 'MEDICAL' }, { total: 32.4 }],
  ['a restaurant’s reward may cover all', {}, reward(40), { total: 0, loyaltyDiscount: 40 }],
  [
    'reductions come off after tax',
    {},
    { cartDiscount: off(10), ...promo(5, couponCartFingerprint(cart)), ...reward(2) },
    { tax: 2.4, total: 15.4, cartDiscount: 10, promoDiscount: 5, loyaltyDiscount: 2 },
  ],
  ['another order’s promo is ignored', {}, { ...promo(5), latestOrderId: 42 }, { promoDiscount: 0, total: 32.4 }],
  ['another cart’s promo is ignored', {}, promo(5, 'earlier'), { promoDiscount: 0, total: 32.4 }],
  ['a discount leaves each line a cent', DISPENSARY, { cartDiscount: off(30) }, { cartDiscount: 29.97, total: 0.03 }],
  [
    'reductions above the floor are taken once',
    DISPENSARY,
    { cartDiscount: off(10), ...promo(5), ...reward(2) },
    { total: 17.8, cartDiscount: 10, promoDiscount: 5, loyaltyDiscount: 2 },
  ],
  [
    'at the floor the reward gives way first',
    DISPENSARY,
    { cartDiscount: off(10), ...promo(5), ...reward(20) },
    { total: 0.03, tax: 0, cartDiscount: 10, promoDiscount: 5, loyaltyDiscount: 14.97 },
  ],
  [
    'and then the promo',
    DISPENSARY,
    { cartDiscount: off(28), ...promo(5), ...reward(20) },
    { total: 0.03, cartDiscount: 28, promoDiscount: 1.97, loyaltyDiscount: 0 },
  ],
  ['an unreviewed discount doesn’t stack', DISPENSARY, { cart: markedDown, cartDiscount: off(5) }, { cartDiscount: 0 }],
  [
    'a reviewed one does, in any order of lines',
    DISPENSARY,
    {
      cart: markedDown,
      cartDiscount: { ...off(5), productDiscountKey: productDiscountKey([...markedDown].reverse()) ?? '' },
    },
    { cartDiscount: 5 },
  ],
  [
    'a customer’s $5 stay where a discount leaves only cents',
    DISPENSARY,
    { cartDiscount: off(30), ...customersFive },
    { tip: 5, total: 5.03 },
  ],
  ['an emptied ticket owes no tip', {}, { cart: [], ...customersFive }, { tip: 0, total: 0 }],
  ['a restaurant needs no review', {}, { cart: markedDown, cartDiscount: off(5) }, { cartDiscount: 5 }],
])('%s', (_, store, ticket, totals) => {
  // The case is spread last, so a cart of its own replaces the shared one.
  expect(calculateMobileTicketDraft(storeSnapshot(store), ticketWith({ cart, ...ticket }))).toMatchObject(totals);
});

test.each<[string, Partial<RestaurantPosTicket>, number]>([
  ['the dollars that a customer chose stay', customersFive, 5],
  [
    'the percentage that they chose follows',
    { selectedTipPercent: 20, customerTip: { amount: null, percentBefore: 18 } },
    3.13,
  ],
])('under a total that the cashier types, %s', (_, tip, dollars) => {
  const totalsWith = (cartDiscount: CartDiscount | null) =>
    calculateMobileTicketDraft(storeSnapshot(), ticketWith({ cart, ...tip, cartDiscount }));
  // The discount is worked out from the undiscounted totals. With a 20 % tip and 8 % tax, 20.00 /
  // 1.28 leaves 15.625 for the goods, and the tip on that is 3.13. With a fixed tip of 5.00, the
  // goods and their tax share the other 15.00.
  const typed = createTaxInclusiveDiscount(totalsWith(null), 20);
  expect(totalsWith(typed)).toMatchObject({ tip: dollars, total: 20 });
});
