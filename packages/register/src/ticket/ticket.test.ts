import { adultGuest, cartLine, storeSnapshot, ticketWith } from '@brivel/payments/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { applyAutomaticVolumePricing, couponCartFingerprint } from '@brivel/sale-rules';
import { describe, expect, test } from 'vitest';
import {
  createPostCheckoutTicket,
  createPostClearCartTicket,
  createPostSaveTicket,
  createTicketFromSnapshot,
} from './fresh-tickets';
import { applyGuestProfileUpdateToTicket } from './guest-refresh';
import { buildCartKitchenSignature } from './kitchen-signature';
import { formatModifierSummary } from './modifier-summary';
import { createNextTicket, type TicketPatch } from './next-ticket';
import { resolveOrderIdForClearCart } from './order-to-clear';
import { resolveOrderTypeId } from './store-defaults';

const snapshot = storeSnapshot();
const twoTacos = [cartLine({ quantity: 2 })];
const saved = ticketWith({
  latestOrderId: 41,
  appliedPromoOrderId: 41,
  appliedPromo: { code: 'SAVE', amount: 2, cartFingerprint: couponCartFingerprint([cartLine()]) },
  saleAuthorizationToken: 'sale',
  managerOverrideToken: 'manager',
  cartDiscount: { label: 'Half Order', mode: 'percent', value: 50 },
});

describe('a change', () => {
  test('to equal lines keeps the approvals and the coupon, and ends an error', () => {
    const failed: RestaurantPosTicket = { ...saved, checkoutStatus: 'error', checkoutError: 'Declined.' };
    expect(createNextTicket(failed, snapshot, { cart: [cartLine()] })).toEqual(saved);
  });

  test('of the cart drops the approvals and the coupon, but not the order or the discount', () => {
    expect(createNextTicket(saved, snapshot, { cart: twoTacos })).toMatchObject({
      clientOrderKey: 'pos:test',
      latestOrderId: 41,
      cartDiscount: saved.cartDiscount,
      saleAuthorizationToken: null,
      managerOverrideToken: null,
      appliedPromoOrderId: null,
      checkoutStatus: 'idle',
      checkoutError: 'Cart changed. Reapply the coupon to update the discount.',
    });
    const appliedPromo = { code: 'ANY', amount: 2 };
    expect(createNextTicket({ ...saved, appliedPromo }, snapshot, { cart: twoTacos }).appliedPromo).toBe(appliedPromo);
  });

  describe('of the cart', () => {
    const loyaltyRedemption = { rewardId: 1, rewardName: 'A fifth off', pointsRequired: 10, discountAmount: 2 };
    const reward = (ticket: RestaurantPosTicket) => createNextTicket(ticket, snapshot, { loyaltyRedemption });
    const change = (ticket: RestaurantPosTicket, cart: RestaurantPosTicket['cart']) =>
      createNextTicket(ticket, snapshot, { cart });
    const rewarded = reward(ticketWith({ cart: twoTacos, selectedGuest: adultGuest() }));
    const drink = cartLine({ lineId: 'b', productId: 2 });

    test.each<[string, RestaurantPosTicket['cart'], boolean]>([
      ['another item', [drink, ...twoTacos], true],
      ['more of one', [cartLine({ quantity: 3 })], true],
      ['one more, which makes a deal of three', [cartLine({ quantity: 3, unitPrice: 7 })], true],
      ['a note', [cartLine({ quantity: 2, lineNote: 'No onions' })], true],
      ['less of one', [cartLine(), drink], false],
      ['another in its place', [drink], false],
      ['a lower price', [cartLine({ quantity: 2, unitPrice: 9 })], false],
      ['a discount', [cartLine({ quantity: 2, lineDiscount: { label: '', mode: 'fixed', value: 1 } })], false],
    ])('%s keeps the reward: %j', (_, cart, isKept) => {
      expect(change(rewarded, cart)).toMatchObject(
        isKept
          ? { loyaltyRedemption, checkoutError: null }
          : { loyaltyRedemption: null, checkoutError: 'Cart changed. Apply the reward again.' },
      );
    });

    test('that makes a deal of several products, whose prices and lines then change, keeps the reward', () => {
      const options = [1, 2].map((productId) => ({ id: productId, productId }));
      const terms = { dealType: 'AUTOMATIC_QUANTITY', pricingMode: 'VOLUME_TIER', slots: [{ id: 1, options }] };
      const pairs = [{ id: 9, ...terms, priceTiers: [{ minQuantity: 2, unitPrice: 8 }] }];
      const ring = (ticket: RestaurantPosTicket, cart: RestaurantPosTicket['cart']) =>
        change(ticket, applyAutomaticVolumePricing(cart, pairs));
      const single = reward(ring(ticketWith({ selectedGuest: adultGuest() }), [cartLine()]));
      const pair = ring(single, [cartLine(), drink]);
      expect(pair).toMatchObject({ loyaltyRedemption, cart: [{ unitPrice: 8 }, { unitPrice: 8 }] });

      const three = reward(ring(pair, [cartLine({ quantity: 3 })]));
      const four = ring(three, [...three.cart, drink]);
      expect([three.cart.length, four]).toMatchObject([
        2,
        { loyaltyRedemption, cart: [{ quantity: 3 }, { lineId: 'b' }] },
      ]);
    });

    test('that takes back what came after the reward keeps it', () => {
      const twoMore = change(change(rewarded, [...twoTacos, drink]), [cartLine({ quantity: 3 }), drink]);
      expect(change(twoMore, twoTacos)).toMatchObject({ loyaltyRedemption });
    });

    test('names all that has to be applied again, until that is done', () => {
      expect(change(reward(saved), [drink]).checkoutError).toBe(
        'Cart changed. Reapply the coupon to update the discount. Apply the reward again.',
      );
      // The next item comes before anybody has read that.
      const browsed = createNextTicket(change(rewarded, [drink]), snapshot, { activeCategoryId: 2, pageIndex: 0 });
      const twice = change(browsed, [drink, ...twoTacos]);
      expect(twice.checkoutError).toMatch('Apply the reward');
      expect(reward(twice).checkoutError).toBeNull();
    });
  });

  test('names the ticket’s discount among what ended in a dispensary, while an item discount ends it', () => {
    const dispensary = storeSnapshot({ businessType: 'cannabis' });
    const change = (ticket: RestaurantPosTicket, cart: RestaurantPosTicket['cart']) =>
      createNextTicket(ticket, dispensary, { cart });
    const pennyPrice = cartLine({ lineDiscount: { label: 'Penny price', mode: 'fixed', value: 9.99 } });
    const lapsed = change(saved, [pennyPrice]);
    expect(lapsed.checkoutError).toBe(
      'Cart changed. Reapply the coupon to update the discount. Apply the ticket discount again.',
    );
    expect(change(lapsed, [cartLine()]).checkoutError).toBe('Cart changed. Reapply the coupon to update the discount.');

    const withoutCoupon = change({ ...saved, appliedPromo: null }, [pennyPrice]);
    expect(withoutCoupon.checkoutError).toBe('Item discounts changed. Apply the ticket discount again.');
    expect(change(withoutCoupon, [cartLine()]).checkoutError).toBeNull();
  });

  describe('beside a ticket discount that an item discount has ended', () => {
    const loyaltyRedemption = { rewardId: 1, rewardName: 'Two off', pointsRequired: 10, discountAmount: 2 };
    const cartDiscount = { label: 'Fifth off', mode: 'percent', value: 20 } as const;
    const discounted = cartLine({ lineDiscount: { label: 'Dollar off', mode: 'fixed', value: 1 } });
    const drink = cartLine({ lineId: 'b', productId: 2 });
    const REPEAT = 'Item discounts changed. Apply the ticket discount again.';

    const lapse = (businessType: string, ...patches: TicketPatch[]) =>
      [{ loyaltyRedemption }, { cart: [discounted] }, ...patches].reduce<RestaurantPosTicket>(
        (ticket, patch) => createNextTicket(ticket, storeSnapshot({ businessType }), patch),
        ticketWith({ cartDiscount, selectedGuest: adultGuest() }),
      ).checkoutError;

    test.each<[string, TicketPatch, string | null]>([
      ['a tip', { selectedTipPercent: 10 }, REPEAT],
      ['the reward', { loyaltyRedemption }, REPEAT],
      ['another guest', { selectedGuest: adultGuest({}, { id: 10 }), cart: [{ ...discounted, unitPrice: 8 }] }, REPEAT],
      ['its removal', { cartDiscount: null }, null],
      ['an emptied ticket', { cart: [] }, null],
    ])('%s', (_, patch, said) => {
      expect(lapse('cannabis', patch)).toBe(said);
      expect(lapse('retail', patch)).toBeNull();
    });

    test('the reward that went with it is named until it is given again, whatever is rung up meanwhile', () => {
      const both = 'Cart changed. Apply the reward again. Apply the ticket discount again.';
      const items: TicketPatch[] = [{ activeCategoryId: 2, pageIndex: 0 }, { cart: [discounted, drink] }];
      expect(lapse('cannabis', ...items)).toBe(both);
      expect(lapse('cannabis', ...items, { loyaltyRedemption })).toBe(REPEAT);
    });
  });

  test.each<TicketPatch>([
    { cart: twoTacos },
    { selectedGuest: adultGuest() },
    { selectedTipPercent: 25 },
    { taxExempt: true },
    { cartDiscount: null },
    { cannabisSaleMode: 'MEDICAL' },
  ])('%o is refused while the regulator checks', (patch) => {
    const dispensary = storeSnapshot({ businessType: 'cannabis' });
    const locked = { ...saved, rldCheckoutLockedOrderId: 41 };
    expect(createNextTicket(locked, dispensary, { ...patch, searchQuery: 'tea' })).toEqual({
      ...locked,
      checkoutStatus: 'error',
      checkoutError: 'Order #41 is still being checked with RLD. Reconcile it before changing this cart.',
    });
    expect(createNextTicket({ ...locked, latestOrderId: 42 }, dispensary, patch)).toMatchObject(patch);
  });

  test.each<TicketPatch>([
    { searchQuery: 'tea' },
    { selectedPaymentCapabilityId: 2 },
    // The order has it, and a restart took it off the ticket.
    { loyaltyRedemption: { rewardId: 1, rewardName: 'Two off', pointsRequired: 10, discountAmount: 2 } },
  ])('%o is taken even then', (patch) => {
    const locked = { ...saved, rldCheckoutLockedOrderId: 41 };
    expect(createNextTicket(locked, snapshot, patch)).toMatchObject({ ...patch, checkoutStatus: 'idle' });
  });

  test.each<[string, Partial<RestaurantPosTicket>, Partial<RestaurantPosTicket>]>([
    ['of any kind after a sale', { checkoutStatus: 'completed', latestPaymentIntentId: 'pi' }, { activeCategoryId: 2 }],
    ['that fills an emptied order', { cart: [], appliedPromo: { code: 'ANY', amount: 2 } }, { cart: twoTacos }],
  ])('%s starts a new sale', (_, before, patch) => {
    const next = createNextTicket({ ...saved, ...before }, snapshot, patch);
    expect(next).toMatchObject({ latestOrderId: null, appliedPromo: null, latestPaymentIntentId: null });
    const lost = before.appliedPromo ? 'The coupon stayed with order #41. Apply it again.' : null;
    expect(next.checkoutError).toBe(lost);
    expect(next.clientOrderKey).toMatch(/^pos:[\da-f-]{36}$/);
  });

  test('has the last word, over defaults and what a cart change clears', () => {
    const open = { ...saved, selectedOrderTypeId: null, selectedPaymentCapabilityId: null };
    const patch = { cart: twoTacos, selectedOrderTypeId: null, saleAuthorizationToken: 'new', checkoutError: null };
    expect(createNextTicket(open, snapshot, patch)).toMatchObject({ ...patch, selectedPaymentCapabilityId: 2 });
  });
});

test('the ticket after a sale, a clear or a save keeps how the cashier serves, and nothing of the guest', () => {
  const field = {
    id: 1,
    fieldName: 'Name',
    fieldType: 'Text',
    required: true,
    numOnly: false,
    defaultValue: 'Guest',
    options: [],
  };
  const serving = { serviceMode: 'pickup', activeCategoryId: 4, testMode: true } as const;
  const previous: RestaurantPosTicket = {
    ...saved,
    ...serving,
    selectedOrderTypeId: null,
    selectedTableId: 5,
    selectedGuest: adultGuest(),
    cannabisSaleMode: 'MEDICAL',
    taxExempt: true,
    checkoutFields: [field],
    checkoutFieldValues: { Name: 'Ana' },
  };
  const fresh = {
    ...createTicketFromSnapshot(snapshot),
    ...serving,
    selectedOrderTypeId: 2,
    selectedPaymentCapabilityId: 1,
    clientOrderKey: expect.not.stringMatching('pos:test'),
    // What the business requires is asked of every guest.
    checkoutFields: [field],
    checkoutFieldValues: { Name: 'Guest' },
  };

  expect(createPostClearCartTicket(previous, snapshot)).toEqual(fresh);
  expect(createPostSaveTicket(previous, snapshot)).toEqual({ ...fresh, checkoutStatus: 'review' });
  expect(createPostCheckoutTicket(previous, snapshot, null, 41, 'pi')).toEqual({
    ...fresh,
    selectedPaymentCapabilityId: 2,
    selectedTipPercent: 0,
    checkoutStatus: 'completed',
    latestOrderId: 41,
    latestPaymentIntentId: 'pi',
  });
});

test('an order type’s kind outranks its label, and the first stands in for a missing one', () => {
  const orderTypes = [
    { id: 1, label: 'Catering', kind: 'CATERING' },
    { id: 2, label: 'Dine out', kind: ' takeout ' },
    { id: 3, label: 'Dine here' },
  ].map((type) => ({ ...type, rawType: type.label, active: true }));
  const modes = ['dine_in', 'pickup', 'delivery'] as const;
  expect(modes.map((mode) => resolveOrderTypeId(storeSnapshot({ orderTypes }), mode))).toEqual([3, 2, 1]);
});

test('a guest who became a patient gets medical prices', () => {
  const flower = cartLine({ productCannabisModel: { barcode: 'b' }, adultUseUnitPrice: 10, medicalUnitPrice: 8 });
  const ticket = ticketWith({ cart: [flower], selectedGuest: adultGuest() });
  const patient = adultGuest({ customerType: ' medical ' });

  expect(applyGuestProfileUpdateToTicket(ticket, snapshot, patient)).toMatchObject({
    selectedGuest: patient,
    cannabisSaleMode: 'MEDICAL',
    cart: [{ unitPrice: 8 }],
  });
  expect(applyGuestProfileUpdateToTicket(ticket, snapshot, { ...patient, id: 10 })).toBeNull();
  expect(applyGuestProfileUpdateToTicket({ ...ticket, anonymousGuest: true }, snapshot, patient)).toBeNull();
});

test('the kitchen hears of a note, not of a discount', () => {
  const signature = buildCartKitchenSignature([cartLine()]);
  expect(buildCartKitchenSignature([cartLine({ discountedUnitPrice: 5, addons: [], lineNote: '' })])).toBe(signature);
  expect(buildCartKitchenSignature([cartLine({ lineNote: 'No onions' })])).not.toBe(signature);
});

test('a line’s options read as one line', () => {
  const addons = [1, 2].map((quantity) => ({ addonId: quantity, name: 'Egg', unitPrice: 1, quantity }));
  expect(formatModifierSummary({ variants: [{ variantId: 1, name: 'Large', price: 0 }], addons })).toBe(
    'Large · Egg · Egg x2',
  );
  expect(formatModifierSummary({})).toBeUndefined();
});

test.each([
  [43, 42, 43],
  [null, 42, 42],
  [null, null, 41],
])('a clear deletes the order as it stands after the running send (%j, %j)', async (adopted, sent, expected) => {
  const ticketRef = { current: ticketWith() };
  const send = async () => {
    await Promise.resolve();
    ticketRef.current = ticketWith({ latestOrderId: adopted });
    return sent;
  };
  expect(await resolveOrderIdForClearCart(41, ticketRef, send)).toBe(expected);
});
