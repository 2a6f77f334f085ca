/*
 * Checks redemption from the eligibility of a single line to the update of a whole ticket. The
 * early tests compare the offer's own price calculation with what the cart computes from the
 * priced line, and the two must agree. Later ones cover splitting units, editing an offered line,
 * changing the guest and a ticket that moves on while the service answers. Lines start as one unit
 * of product 1 at 10 with lineId a, and the offer belongs to guest 9.
 */
import type { CartLineItem, MarketingOfferTerms } from '@brivel/records';
import { computeCartLineUnitPrice } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { marketingOfferLineEligible, marketingOfferLinePrice } from '../offers/line-price';
import { lineWith, offerWith, resolved, ticketOf } from '../testing/offers';
import { applyEmailOfferToNativeLine, nativeOfferLine, repriceEmailOfferNativeEdit } from './offered-line';
import {
  prepareNativeEmailOfferRedemption,
  validateEmailOfferNativeAddition,
  validateNativeEmailOfferRedemption,
} from './redemption';

const variant = (groupId: number, variantId: number, price = 1) => ({ groupId, variantId, price, name: 'Option' });
const addon = (addonId: number, quantity = 1) => ({ addonId, unitPrice: 3, quantity, name: 'Extra' });
const TOPPING: MarketingOfferTerms = { toppingGroupId: 4, toppingIds: [1, 2] };
/**
 * Group 5 needs a choice and has a rule just for variant 1, which is allowed but charged. Group 6
 * is optional and excludes variant 1.
 */
const REQUIRED: MarketingOfferTerms = {
  requiredModifierGroups: [5],
  modifierRules: [
    { groupId: 5, variantId: 1, treatment: 'CHARGED_SEPARATELY' },
    { groupId: 6, variantId: 1, treatment: 'EXCLUDED' },
  ],
};

// The same lack of a rule has two outcomes: variant 2 passes in optional group 6 but is refused in
// required group 5. The gift needs no topping, because its own choice replaces the topping rules
// of the main product.
test.each<[string, Partial<CartLineItem>, MarketingOfferTerms, boolean]>([
  ['a further eligible product', { productId: 2 }, {}, true],
  ['another product', { productId: 3 }, {}, false],
  ['a fraction', { quantity: 1.5 }, {}, false],
  ['a line that is already free', { discountedUnitPrice: 0 }, {}, false],
  ['a line of a bundle', { bundleId: 8 }, {}, false],
  ['a line with another offer', { marketingOfferCode: 'B' }, {}, false],
  ['one allowed topping', { variants: [variant(4, 2)] }, TOPPING, true],
  ['no topping', {}, TOPPING, false],
  ['two toppings', { variants: [variant(4, 1), variant(4, 2)] }, TOPPING, false],
  ["a gift's own rules", { productId: 2 }, { ...TOPPING, productChoices: [{ productId: 2 }] }, true],
  ['a required choice and an unruled extra', { variants: [variant(5, 1), variant(6, 2)] }, REQUIRED, true],
  ['a required group left out', {}, REQUIRED, false],
  ['an unruled choice in a required group', { variants: [variant(5, 1), variant(5, 2)] }, REQUIRED, false],
  ['an excluded variant', { variants: [variant(5, 1), variant(6, 1)] }, REQUIRED, false],
  ['an excluded add-on', { addons: [addon(1)] }, { addonRules: [{ addonId: 1, treatment: 'EXCLUDED' }] }, false],
])('eligibility of %s', (_, fields, terms, eligible) => {
  // Product 2 is eligible in addition to the offer's own product 1, so product 3 is the one
  // refused.
  const offer = offerWith(terms, { eligibleProductIds: [2] });
  expect(marketingOfferLineEligible(nativeOfferLine(lineWith(fields)), offer)).toBe(eligible);
});

test('a topping that is also included is free once, and other extras are charged', () => {
  const offer = offerWith({
    ...TOPPING,
    modifierRules: [4, 5].map((groupId) => ({ groupId, variantId: 1, treatment: 'INCLUDED' })),
    addonRules: [{ addonId: 1, treatment: 'INCLUDED' }],
  });
  const variants = [variant(4, 1), variant(5, 1, 0.5), variant(6, 1, 2)];
  const line = lineWith({ variants, addons: [addon(1), addon(2, 2)], priceTierId: 3 });
  // The offer's 5, plus 2 for the variant in group 6 and twice 3 for add-on 2, makes 13. The
  // topping, the included variant and add-on 1 cost nothing, and the topping's price is not taken
  // off twice for matching two rules.
  expect(marketingOfferLinePrice(nativeOfferLine(line), offer)).toEqual({ basePrice: 5, unitPrice: 13, quantity: 1 });
  const cart = applyEmailOfferToNativeLine([line], 'a', offer);
  // Free options are stored at 0, so the cart's ordinary arithmetic reaches the same 13.
  expect(cart.map(computeCartLineUnitPrice)).toEqual([13]);
  expect(cart[0]?.priceTierId).toBeNull();
  // Linked offers are priced at staging and again at the end, so applying the same offer twice
  // must change nothing.
  expect(applyEmailOfferToNativeLine(cart, 'a', offer)).toEqual(cart);
});

// The reduction stops at the offer's price: with an offer of 0.50 just 0.50 comes off, so the line
// ends at 0 and doesn't reduce the guest's other items.
test.each([
  [5, 4],
  [0.5, 0],
  [0, 0],
])('an option that takes 1.00 off leaves an offer of %d at %d', (price, unitPrice) => {
  const cart = [lineWith({ variants: [variant(6, 1, -1)] })];
  expect(applyEmailOfferToNativeLine(cart, 'a', offerWith({}, { price })).map(computeCartLineUnitPrice)).toEqual([
    unitPrice,
  ]);
});

test('an offer prices exactly the units that it covers', () => {
  const other = lineWith({ lineId: 'b' });
  const cart = [lineWith({ quantity: 3 }), other];
  const split = applyEmailOfferToNativeLine(cart, 'a', offerWith());
  // Of three units, two move to a new line at the regular 10, and the offered one keeps the
  // lineId, so later steps can still find it.
  expect(split.map(({ lineId, quantity, unitPrice }) => [lineId, quantity, unitPrice])).toEqual([
    [expect.stringMatching(/^a_regular_\d+$/), 2, 10],
    ['a', 1, 5],
    ['b', 1, 10],
  ]);
  // Untouched lines must stay the same objects, because staging a linked offer recognises its
  // earlier lines by identity.
  expect(split[2]).toBe(other);
  // Code A is already on line a, and without quantityEach a second line can't carry it.
  expect(() => applyEmailOfferToNativeLine(split, 'b', offerWith())).toThrow('one offered unit');

  const whole = applyEmailOfferToNativeLine(cart, 'a', offerWith({ quantityEach: true }));
  expect(whole).toMatchObject([{ quantity: 3, unitPrice: 5, marketingOfferQuantityEach: true }, other]);
  // The terms were narrowed to one unit meanwhile: two more must not slip through at the offer's price.
  expect(() => applyEmailOfferToNativeLine(whole, 'a', offerWith())).toThrow('one offered unit');
});

test('an edit keeps the offer, its one unit and its toppings', () => {
  const [previous] = applyEmailOfferToNativeLine([lineWith({ variants: [variant(4, 1)] })], 'a', offerWith(TOPPING));
  // The edit asks for four units and swaps topping 1 for topping 2. The quantity goes back to 1,
  // and the price stays 5 because the new topping is also allowed.
  const edited = lineWith({ quantity: 4, variants: [variant(4, 2)] });
  const repriced = repriceEmailOfferNativeEdit(edited, previous);
  expect([repriced.quantity, computeCartLineUnitPrice(repriced), repriced.marketingOfferCode]).toEqual([1, 5, 'A']);
  expect(() => repriceEmailOfferNativeEdit(lineWith({ variants: [variant(4, 3)] }), previous)).toThrow(
    'eligible options',
  );
  // The previous line had no offer, so the edited line comes back as it is, with its four units.
  expect(repriceEmailOfferNativeEdit(edited, lineWith())).toBe(edited);
});

test("the offer's guest replaces another only while no offered line is on the ticket", () => {
  const resolution = resolved(offerWith());
  const ticket = ticketOf([lineWith()], 7);
  // No line is named here, so the cart stays the same array and the offer is left pending. The
  // ticket's guest 7 gives way to guest 9.
  const update = prepareNativeEmailOfferRedemption(ticket, resolution, null, 7);
  expect(update).toMatchObject({
    selectedGuest: { id: 9, displayName: 'Ana Ruiz', email: 'ana@example.test' },
    loyaltyRedemption: null,
    pendingMarketingOffer: resolution.offer,
  });
  expect(update.cart).toBe(ticket.cart);

  const known = { ...ticketOf([lineWith()]), selectedGuest: { id: 9, displayName: 'Ana', loyaltyPoints: 40 } };
  const sameGuest = prepareNativeEmailOfferRedemption(known, resolution, 'a', 9).selectedGuest;
  // When the offer's guest is already selected, the existing record is kept, and with it the
  // loyalty points that the offer's customer data need not contain.
  expect(sameGuest).toBe(known.selectedGuest);

  // Here a line already carries offer B, so replacing guest 7 would leave that offer on another
  // guest's ticket.
  const offered = ticketOf([lineWith({ marketingOfferCode: 'B' })], 7);
  expect(() => prepareNativeEmailOfferRedemption(offered, resolution, null, 7)).toThrow('another guest');
  // The ticket has guest 7 but none was expected, which means that it changed since the caller
  // last looked.
  expect(() => prepareNativeEmailOfferRedemption(ticket, resolution, null, null)).toThrow('customer changed');
  // The answer's customer 8 contradicts the offer's own customer 9.
  const foreign = { ...resolution, customer: { id: 8 } };
  expect(() => prepareNativeEmailOfferRedemption(ticket, foreign, null, 7)).toThrow('does not match');
});

test('the fresh price counts, unless the ticket changed while the service answered', async () => {
  // The ticket is read through a function, so the test can replace it while a redemption is
  // waiting.
  let ticket = ticketOf([lineWith()]);
  const resolve = () => Promise.resolve(resolved(offerWith({}, { price: 6 })));
  const redeem = () =>
    validateNativeEmailOfferRedemption(
      () => ticket,
      resolved(offerWith()),
      'a',
      null,
      3,
      resolve,
      () => true,
    );
  // The scanned offer said 5 and the service now says 6, and the line gets the 6. As a line was
  // named, nothing stays pending.
  expect((await redeem()).update).toMatchObject({ cart: [{ unitPrice: 6 }], pendingMarketingOffer: null });
  const added = await validateEmailOfferNativeAddition(ticket.cart, 'a', offerWith(), 3, resolve, () => true);
  expect(added).toMatchObject([{ unitPrice: 6 }]);

  const overtaken = redeem();
  // The call above is waiting for its answer when the cart is swapped for an equal copy. The new
  // array alone is enough to refuse the redemption.
  ticket = { ...ticket, cart: [...ticket.cart] };
  await expect(overtaken).rejects.toThrow('The ticket customer, store, or offer changed');
});
