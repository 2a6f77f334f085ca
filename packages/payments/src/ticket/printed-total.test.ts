// What the register charges and what the receipt prints are worked out in different rooms. They must agree.
import { resetCoreState } from '@brivel/core/testing';
import { buildReceiptFormattingContext, formatReceiptString, normalizeAdminOrderPayload } from '@brivel/receipts';
import type { CartLineItem, RestaurantPosTicket, StoreContext } from '@brivel/records';
import { applyAutomaticVolumePricing, pennyPriceDiscount } from '@brivel/sale-rules';
import { beforeEach, describe, expect, test } from 'vitest';
import { cartLine, storeSnapshot, ticketWith } from '../testing';
import { buildCashierCheckoutPayload } from './checkout-payload';

type Store = Partial<StoreContext>;
type Ticket = Partial<RestaurantPosTicket>;

/**
 * The totals below imply a sales tax of 8 %. With the excise, cannabis is taxed at 20 %, so 30.00
 * plus an option of 5.00 becomes 42.00.
 */
const dispensary: Store = { businessType: 'cannabis', exciseTaxRate: 0.12 };
const taxIncluded: Store = { ...dispensary, taxIncluded: true };
const infused = [{ variantId: 1, name: 'Infused', price: 5 }];
/**
 * In a dispensary each line must keep a cent, so 100 % off a single line ends at 0.01 and not at
 * 0.00.
 */
const everythingOff = { label: 'Custom Percent', mode: 'percent', value: 100 } as const;
const reward = (discountAmount: number) => ({ rewardId: 4, rewardName: 'Reward', pointsRequired: 10, discountAmount });
const flower = (fields: Partial<CartLineItem>) => cartLine({ productCannabisModel: { barcodeId: 'A1' }, ...fields });
/**
 * The tier's price is for the three together and not for each: three tacos at 4.00 come to 10.00
 * instead of 12.00, and the tax makes that 10.80.
 */
const threeForTen = {
  id: 12,
  dealType: 'AUTOMATIC_QUANTITY',
  pricingMode: 'THRESHOLD_RATE',
  priceTiers: [{ minQuantity: 3, unitPrice: 10 }],
  slots: [{ id: 1, options: [{ id: 2, productId: 1 }] }],
};
/**
 * Three lines with ids of their own, so the deal's 10.00 has to be spread over lines that can't
 * share it evenly.
 */
const threeTacos = ['a', 'b', 'c'].map((lineId) => cartLine({ lineId, unitPrice: 4 }));

/**
 * Takes one sale down both paths. The charge is read from the checkout payload, and the printed
 * total from receipt text that is built out of that same payload.
 */
function sell(store: Store, ticket: Ticket, paid: boolean) {
  const snapshot = storeSnapshot(store);
  const payload = buildCashierCheckoutPayload(snapshot, ticketWith(ticket), true);
  // The sales tax comes from the snapshot, because a case may leave it out and rely on the
  // snapshot's own rate. The other two are passed on just as the case gives them.
  const context = buildReceiptFormattingContext(snapshot, {
    taxRatePercent: snapshot.storeContext?.taxRate,
    exciseTaxRatePercent: store.exciseTaxRate,
    taxIncluded: store.taxIncluded,
  });
  const order = normalizeAdminOrderPayload({ ...payload, paid });
  const paper = formatReceiptString(order, context, { now: 0, logError() {} });
  // The anchor and the m flag tie the match to the start of a line, so "Subtotal: $" can't be
  // taken for it. Without a total line `printed` is undefined, and the comparison fails.
  return { paper, charged: payload.totalAmount.toFixed(2), printed: /^Total: \$(.*)/m.exec(paper)?.[1] };
}

beforeEach(resetCoreState);

describe.each([true, false])('the receipt prints what is charged (paid: %s)', (paid) => {
  test.each<[string, Store, Ticket, string]>([
    ['for a priced option', dispensary, { cart: [flower({ unitPrice: 30, variants: infused })] }, '42.00'],
    ['for one with tax included', taxIncluded, { cart: [flower({ unitPrice: 30, variants: infused })] }, '35.00'],
    ['at the penny floor', dispensary, { cart: [flower({ unitPrice: 40 })], cartDiscount: everythingOff }, '0.01'],
    ['for weighed goods', dispensary, { cart: [flower({ unitPrice: 9.95, quantity: 3.5 })] }, '41.80'],
    [
      'for weighed goods at the penny floor',
      dispensary,
      { cart: [flower({ unitPrice: 9.95, quantity: 3.5 })], cartDiscount: everythingOff },
      '0.01',
    ],
    [
      'under a reward above the total',
      {},
      { cart: [cartLine({ unitPrice: 7 })], loyaltyRedemption: reward(10) },
      '0.00',
    ],
    ['under a deal with an odd cent', {}, { cart: applyAutomaticVolumePricing(threeTacos, [threeForTen]) }, '10.80'],
    ['with a tax that ends on a half cent', { taxRate: 0.075 }, { cart: [cartLine({ unitPrice: 63 })] }, '67.73'],
  ])('%s', (_, store, ticket, total) => {
    // Both sides are compared as text with two decimals, so a single cent shows. 63.00 at 7.5 %
    // owes 4.725 of tax, which has to become 4.73 in both.
    expect(sell(store, ticket, paid)).toMatchObject({ charged: total, printed: total });
  });

  test('for any cart', () => {
    let seed = 7;
    // The fixed seed gives the same sales on each run, and the product stays below 2^53, so the
    // arithmetic is exact. Every draw moves the seed on: one that is added or moved changes the
    // sales after it.
    const below = (limit: number) => (seed = (seed * 48_271) % 2_147_483_647) % limit;
    // A value that is listed twice is drawn about twice as often.
    const oneOf = <Value>(...values: Value[]) => values[below(values.length)];

    for (let sale = 0; sale < 500; sale++) {
      const store = { ...oneOf({}, dispensary, dispensary, taxIncluded), taxRate: oneOf(0.08, 0.075, 0.078125) ?? 0 };
      const isCannabis = store.businessType === 'cannabis';
      const cart = Array.from({ length: 1 + below(3) }, (_, index) => {
        // From 2.00 to 61.99, in whole cents. Even the lowest is more than the 1.50 of the
        // negative add-on.
        const unitPrice = (200 + below(6000)) / 100;
        return (isCannabis && below(4) > 0 ? flower : cartLine)({
          lineId: `line-${index}`,
          unitPrice,
          quantity: oneOf(1, 2, 3, ...(isCannabis ? [0.5, 1.14, 3.5] : [])),
          variants: oneOf(undefined, undefined, infused),
          addons: oneOf(undefined, undefined, [{ addonId: 2, name: 'Less', unitPrice: -0.75, quantity: 2 }]),
          lineDiscount: oneOf(
            undefined,
            undefined,
            { label: 'Staff', mode: 'percent', value: 15 },
            { label: 'Damaged', mode: 'fixed', value: 1 },
            pennyPriceDiscount(unitPrice) ?? undefined,
          ),
        });
      });
      const ticket: Ticket = {
        cart: below(4) === 0 ? applyAutomaticVolumePricing(cart, [threeForTen]) : cart,
        selectedTipPercent: oneOf(0, 0, 18),
        taxExempt: below(8) === 0,
        cannabisSaleMode: isCannabis && below(5) === 0 ? 'MEDICAL' : 'ADULT_USE',
        cartDiscount: oneOf<Ticket['cartDiscount']>(undefined, undefined, everythingOff, {
          label: 'Custom Amount',
          mode: 'fixed',
          value: 5,
        }),
        loyaltyRedemption: !isCannabis && below(4) === 0 ? reward(10) : null,
      };
      const { paper, charged, printed } = sell(store, ticket, paid);
      // The message carries the store, the ticket and the whole receipt, so a sale that fails can
      // be rebuilt as a case of its own.
      expect(printed, `${JSON.stringify({ store, ticket })}\n${paper}`).toBe(charged);
    }
  });
});

test('a weighed line prints its own price, and options that hold the tax count in theirs', () => {
  // 9.95 × 3.5 is 34.825, which prints as 34.83.
  expect(sell(dispensary, { cart: [flower({ unitPrice: 9.95, quantity: 3.5 })] }, true).paper).toContain('- $34.83\n');
  const halfGram = flower({
    unitPrice: 24.99,
    quantity: 0.5,
    variants: [{ variantId: 1, name: 'Infused', price: 0.83 }],
  });
  // Half of 24.99 is 12.495 and half of 0.83 is 0.415. Each rounded up, they would print 12.50 and
  // 0.42, a cent more than the subtotal of 12.91, which is half of 25.82. So the item has to print
  // 12.49.
  expect(sell(dispensary, { cart: [halfGram] }, true).paper).toMatch(
    /- \$12\.49\n {2}• Infused \+\$0\.42\n[^]*Subtotal: \$12\.91/,
  );
  // These prices hold 20 % of tax, and 5.50 / 1.2 is 4.58. The option shows no price, since the
  // line above already counts it.
  const { paper } = sell(taxIncluded, { cart: [flower({ unitPrice: 0.5, variants: infused })] }, true);
  expect(paper).toMatch(/- \$4\.58\n {2}• Infused\n[^]*Subtotal: \$4\.58/);
});
