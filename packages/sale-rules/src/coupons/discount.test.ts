/*
 * Exercises the coupon arithmetic from eligible lines to the amount taken, and the messages that
 * tell why a coupon doesn't apply yet. Tables pin single amounts by hand, while generated carts
 * check rounding and the cent that a cannabis line must keep. Most cases derive the subtotal from
 * the same lines through calculateCheckoutDraft, so the two inputs of a discount agree. The last
 * tests cover what happens when a cart changes: which coupons must be checked again, and which
 * facts alter the cart's fingerprint.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { calculateCheckoutDraft } from '../checkout';
import { cartLine, centsOf } from '../testing/cart-lines';
import {
  couponCartFingerprint,
  couponEligibleLines,
  couponNeedsCartRevalidation,
  couponRequirement,
  couponVariantsEligible,
  extractCouponApply,
  type CouponFields,
} from '.';

const priced = (...prices: number[]) => prices.map((unitPrice) => cartLine({ unitPrice }));
/**
 * The quantity is the weight in grams because the sale unit is g, so flower(8) at 10 is a line of
 * 80 dollars.
 */
const flower = (grams: number, unitPrice = 10, productId = 1) =>
  cartLine({ productId, unitPrice, quantity: grams, productCannabisModel: { rldSaleUnit: 'g' } });
type Lines = ReturnType<typeof priced>;

const subtotalOf = (lines: Lines) => calculateCheckoutDraft(lines, 0, 0).subtotal;
/**
 * Null means that the coupon was refused, while 0 means that it applied and took nothing, as with
 * a negative maximum. The default id comes before the spread, so a case can overwrite it with
 * null.
 */
const taken = (coupon: CouponFields, lines: Lines, minimumLineAmount = 0) =>
  extractCouponApply({ id: 1, ...coupon }, subtotalOf(lines), lines, { minimumLineAmount })?.appliedValue ?? null;

const percent = { discountType: 'percentage', couponValue: 10 };
const fixed = { discountType: 'fixed', couponValue: 15 };
const buyOne = { discountType: 'buy_one_get_percent', couponValue: 50 };
const special = { discountType: 'fixed_price_item', couponValue: 5 };
const eighth = { discountType: 'fixed_price_weight', couponValue: 25, quantityGrams: 3.5 };

describe('the discount', () => {
  // Buy-one offers pool whole units and discount the cheapest half, rounded down: 10, 6 and 8 give
  // one unit, and 50 percent of 6 is 3. Special prices pick the largest savings: at 5, the units
  // of 12 and 9 save 7 and 4, together 11. Weights count in full multiples per product: 8g holds
  // two of 3.5g, so 7g worth 70 sells for 50 and saves 20. Two products of 2g each never add up to
  // one weight.
  test.each<[string, CouponFields, Lines, number | null]>([
    ['a percent of the subtotal', percent, priced(12.35), 1.24],
    ['a loose value under another name', { discountType: 'PERCENT', value: ' 10%' }, priced(20), 2],
    ['only targeted lines', { ...percent, categoryIds: ['2'] }, [cartLine(), cartLine({ categoryId: 2 })], 1],
    ['no more than there is', fixed, priced(10), 10],
    ['a maximum', { ...fixed, maximumDiscountAmount: '4' }, priced(10), 4],
    ['a negative maximum', { ...fixed, maximumDiscountAmount: -1 }, priced(10), 0],
    ['a null maximum is none', { ...fixed, maximumDiscountAmount: null }, priced(10), 10],
    ['the cheapest of three', buyOne, priced(10, 6, 8), 3],
    ['the cheapest two of four', buyOne, priced(10, 6, 8, 12), 7],
    ['half cents are rounded together', buyOne, priced(1.25, 1.25, 9, 9), 1.25],
    ['whole units only', buyOne, [cartLine({ quantity: 3.5 }), cartLine({ quantity: 0.5 })], 5],
    ['over 100 percent', { ...buyOne, couponValue: 101 }, priced(10, 6), null],
    ['the units that save most', { ...special, maxDiscountedItems: 2 }, priced(7, 12, 9), 11],
    ['a free item', { ...special, couponValue: 0 }, [cartLine({ quantity: 2.5 })], 20],
    ['a broken unit limit', { ...special, maxDiscountedItems: 1.5 }, priced(12), null],
    ['two weights', eighth, [flower(8), cartLine()], 20],
    ['a product without a unit', eighth, [cartLine({ unitPrice: 35, productCannabisModel: { weight: 3.5 } })], 10],
    ['weights never mix products', eighth, [flower(2), flower(2, 10, 2)], null],
    ['over the gram limit', { ...eighth, maximumEligibleGrams: 7 }, [flower(8)], null],
    ['a gram limit of 0', { ...eighth, maximumEligibleGrams: 0 }, [flower(8)], null],
    ['a value of 0', { ...fixed, couponValue: 0 }, priced(10), null],
    ['a null price is no free item', { ...special, couponValue: null }, priced(10), null],
    ['a null id', { ...fixed, id: null, couponId: null }, priced(10), null],
    ['an unknown type', { ...fixed, discountType: 'mystery' }, priced(10), null],
    ['a broken schedule', { ...fixed, activeWeekdays: [1] }, priced(10), null],
  ])('%s', (_, coupon, lines, expected) => expect(taken(coupon, lines)).toBe(expected));

  test('without lines only a coupon on the whole ticket applies, also from inside a reply', () => {
    // The coupon is found inside data, and its id arrives as text but leaves as a number.
    expect(extractCouponApply({ data: { promoCodeId: '7', ...fixed } }, 40)).toEqual({ couponId: 7, appliedValue: 15 });
    // A targeted coupon can't be judged without lines, so it is refused instead of being applied
    // to the whole 40.
    expect(extractCouponApply({ id: 7, ...fixed, productIds: [1] }, 40)).toBeNull();
    expect(extractCouponApply({ data: null }, 40)).toBeNull();
  });

  test('a cannabis line keeps its cent under a coupon that works on lines', () => {
    // The fixed 15 is first limited by the line's 10 and then leaves one cent, hence 9.99. The
    // same coupon without a target takes the full 10 two checks below, since it works on the
    // ticket and not on lines.
    expect(taken({ ...fixed, productIds: [1] }, priced(10), 0.01)).toBe(9.99);
    expect(taken({ ...buyOne, couponValue: 100 }, priced(10, 6), 0.01)).toBe(5.99);
    expect(taken(fixed, priced(10), 0.01)).toBe(10);
    // The cents are kept over the eligible lines together, so a second line lets the first go whole.
    expect(taken({ ...special, couponValue: 0, maxDiscountedItems: 1 }, priced(10, 6), 0.01)).toBe(10);
  });

  // Quantities are whole grams, so a line can be unrolled into units. With three product ids and
  // up to twelve lines, products often repeat across lines, which weight pricing has to add up.
  const carts = fc.array(
    fc
      .tuple(fc.integer({ min: 1, max: 9 }), fc.integer({ min: 1, max: 9999 }), fc.integer({ min: 1, max: 3 }))
      .map(([units, cents, productId]) => flower(units, cents / 100, productId)),
    { minLength: 1, maxLength: 12 },
  );

  test("the lines' shares of a buy-one offer add up to the percent of the cheapest half", () => {
    fc.assert(
      fc.property(carts, fc.integer({ min: 1, max: 100 }), (lines, couponValue) => {
        const units = lines.flatMap((line) => Array.from({ length: line.quantity }, () => line.unitPrice));
        // The comparator is needed because the default sort compares numbers as text and would put
        // 10 before 9. Rounding down leaves the odd unit at full price.
        const cheapestHalf = units.sort((a, b) => a - b).slice(0, Math.floor(units.length / 2));
        const exactCents = (centsOf(...cheapestHalf) * couponValue) / 100;
        const cents = centsOf(taken({ ...buyOne, couponValue }, lines) ?? NaN);
        // Half a cent is the most that one rounding of the total can add. Rounding each line by
        // itself could drift further: two halves of 1.25 would give 1.26 instead of 1.25.
        expect(Math.abs(cents - exactCents)).toBeLessThanOrEqual(0.5);
      }),
    );
  });

  test('every kind takes whole cents and leaves each cannabis line one', () => {
    const kinds = fc.constantFrom<CouponFields>(percent, fixed, buyOne, special, eighth);
    fc.assert(
      fc.property(carts, kinds, fc.integer({ min: 1, max: 100 }), (lines, kind, couponValue) => {
        // The category target makes the percent and fixed kinds work on lines too; without it they
        // could take the whole ticket. A refused coupon counts as 0, so carts that don't qualify
        // still satisfy the checks below.
        const discount = taken({ ...kind, couponValue, categoryIds: [1] }, lines, 0.01) ?? 0;
        // The round trip through cents changes any amount with a fraction of a cent, so exact
        // equality is intended here.
        expect(discount).toBe(centsOf(discount) / 100);
        expect(discount).toBeGreaterThanOrEqual(0);
        // One cent for each line has to remain: a cart of three lines worth 10.00 can lose at most
        // 9.97.
        expect(centsOf(discount)).toBeLessThanOrEqual(centsOf(subtotalOf(lines)) - lines.length);
      }),
    );
  });
});

describe('eligible lines', () => {
  const half = { label: 'Half', mode: 'percent', value: 50 } as const;
  // One unit costs 5 plus 1 for the variant plus 0.5 for the add-on, so two units come to 13.
  const saved = {
    quantity: 2,
    basePrice: 5,
    orderDetailsVariantModels: [{ variantPrice: 1 }],
    orderDetailsAddOnModelList: [{ addonPrice: '0.5' }],
  };

  // An already settled unit price replaces the sum of base, variants and add-ons: priceAfterCoupon
  // goes first, then the allocated price, ahead of tierPrice. So 4 for two units gives 8, and with
  // a null there 3 gives 6. Lines that are offers, rewards or bundle parents drop out, as do lines
  // with unreadable parts, instead of counting as 0.
  test.each<[string, unknown, number[]]>([
    ['an order line', { unitPrice: 10, qty: 3, lineDiscount: half }, [15]],
    ['a register line', cartLine({ addons: [{ addonId: 1, name: 'Egg', unitPrice: 2 }], lineDiscount: half }), [6]],
    ['a saved line', saved, [13]],
    ['a saved line with a discount', { ...saved, priceAfterCoupon: 4, allocatedUnitPrice: 1 }, [8]],
    ['a saved line in a deal', { ...saved, priceAfterCoupon: null, allocatedUnitPrice: 3, tierPrice: 1 }, [6]],
    ['a part of a bundle', cartLine({ lineType: 'bundle_child', allocatedUnitPrice: 4 }), [4]],
    ['a bundle', { ...saved, lineType: 'BUNDLE_PARENT' }, []],
    ['an e-mail offer', cartLine({ marketingOfferCode: 'X' }), []],
    ['a reward', { ...saved, loyaltyPointsSpent: 50 }, []],
    ['no line', null, []],
    ['no units', { ...saved, quantity: 0 }, []],
    ['no price', { ...saved, basePrice: 'free' }, []],
    ['broken variants', { ...saved, variantSelections: [null] }, []],
    ['broken add-ons', { ...cartLine(), addons: [null] }, []],
  ])('%s', (_, line, amounts) => {
    expect(couponEligibleLines({}, [line]).map(({ amount }) => amount)).toEqual(amounts);
  });

  test('a saved line is targeted through its product, and a line without one never', () => {
    // The first line matches by product and the second only by category. The third has no product,
    // and the unreadable x and the null among the targets must not match its absent ids.
    const lines = [{ ...saved, productModel: { id: 4 } }, { ...saved, productModel: { id: 5, categoryId: 9 } }, saved];
    const eligible = couponEligibleLines({ productIds: [4, 'x'], categoryIds: [9, null] }, lines);
    expect(eligible.map((line) => line.productId)).toEqual([4, 5]);
  });

  const asada = { groupId: 40, variantId: 501 };
  // A choice in a group that the coupon doesn't name is ignored, but each named group needs
  // exactly one allowed choice. That is why 501 and 502 together fail, and why naming group 41 as
  // well refuses a line with only 501. One unreadable key spoils the whole limit, and a list is no
  // valid limit, while an empty record names no group and lets the line pass.
  test.each<[unknown, unknown[], boolean]>([
    [{ 501: 40, 502: 40 }, [asada, { groupId: 41, variantId: 9 }], true],
    [{ 501: '40' }, [{ variantGroupId: 40, childVariantId: 501 }], true],
    [{ 501: 40, 502: 40 }, [asada, { groupId: 40, variantId: 502 }], false],
    [{ 502: 40 }, [asada], false],
    [{ 501: 40, 601: 41 }, [asada], false],
    [{ 501: 40, x: 40 }, [asada], false],
    [[], [asada], false],
    [{}, [], true],
  ])('allowed variants %j with %j', (allowedVariants, selections, expected) => {
    expect(couponVariantsEligible({ allowedVariants }, selections)).toBe(expected);
  });
});

// Undefined lines mean that the cart isn't known here, which gives a neutral hint or null, while
// an empty list asks for items. Missing weight is measured on the product that is closest: 3.2g of
// one and 3g of another lack 0.3g. At 7 per gram 3.5g costs 24.50, already below 25. Reaching the
// gram limit exactly is allowed.
test.each<[CouponFields, Lines | undefined, string | null]>([
  [{ ...fixed, active: false }, [], 'Inactive'],
  [fixed, [], 'Add items to use'],
  [{ ...fixed, minimumAmount: '14.5' }, priced(10), 'Add $4.50 more to use'],
  [{ ...fixed, productIds: [2] }, priced(10), 'Add an eligible product or category'],
  [{ ...fixed, productIds: [2] }, undefined, null],
  [
    { ...fixed, productIds: [1], allowedVariants: { 501: 40 } },
    priced(10),
    'Add an eligible item with an allowed meat or topping choice',
  ],
  [buyOne, priced(10), 'Add two eligible items'],
  [buyOne, priced(10, 6), null],
  [special, undefined, 'Select to check eligible items'],
  [special, priced(5), 'Add an eligible item above the special price'],
  [special, priced(6), null],
  [eighth, undefined, 'Select to check eligible weight'],
  [{ ...eighth, maximumEligibleGrams: 7 }, [flower(8)], 'Maximum 7g per order'],
  [eighth, [flower(3.2), flower(3, 10, 2)], 'Add 0.3g to one eligible product'],
  [eighth, [flower(3.5, 7)], 'Eligible products are already at or below the special price'],
  [{ ...eighth, maximumEligibleGrams: 3.5 }, [flower(3.5)], null],
])('requirement %#', (coupon, lines, expected) => {
  expect(couponRequirement({ id: 1, ...coupon }, lines ? subtotalOf(lines) : 10, lines)).toBe(expected);
});

test('an unrounded subtotal that makes up the minimum is not asked for $0.00 more', () => {
  // In floating point 0.7 + 0.1 is slightly less than 0.8, so a plain comparison would find the
  // minimum unmet.
  expect(couponRequirement({ ...fixed, minimumAmount: 0.8 }, 0.7 + 0.1)).toBeNull();
});

test('only a fixed amount off any order stays when the cart changes', () => {
  // The first coupon is the base case. The others each add one dependence on the cart or the
  // clock, such as a percentage, a minimum, a target or a weekday, and one of these is enough to
  // require a new check.
  const coupons = [
    fixed,
    percent,
    { ...fixed, minimumAmount: 15 },
    buyOne,
    { ...fixed, categoryIds: [1] },
    { ...fixed, activeWeekdays: [1] },
  ];
  expect(coupons.map(couponNeedsCartRevalidation)).toEqual([false, true, true, true, true, true]);
});

test("the fingerprint follows every line's facts, but not the order of lines or variants", () => {
  const variants = [1, 2].map((variantId) => ({ groupId: 4, variantId, name: '', price: 0 }));
  const taco = cartLine({ variants });
  const offer = cartLine({ productId: 2, marketingOfferCode: 'X' });
  const fingerprint = couponCartFingerprint([taco, offer]);

  // The variants are copied before reverse, which works in place; otherwise the taco's own array
  // would turn as well and the comparison would prove nothing. The added note must not count
  // either.
  const reordered = [offer, { ...taco, lineNote: 'hot', variants: [...variants].reverse() }];
  expect(couponCartFingerprint(reordered)).toBe(fingerprint);
  // Each change is made to the offer line alone. That line can't take a coupon while it has an
  // offer code, yet its facts still belong to the fingerprint, and clearing the code must show.
  const changes = [
    { quantity: 2 },
    { unitPrice: 9 },
    { marketingOfferCode: '' },
    { cannabisQuantityPerUnit: 1 },
    { variants },
  ];
  for (const change of changes) expect(couponCartFingerprint([taco, { ...offer, ...change }])).not.toBe(fingerprint);
});
