/*
 * Checks the offer helpers that need no cart, from reading a scanned code to asking the service
 * again. Offers and answers come from the builders offerWith and resolved, and a test overrides
 * just the fields it is about; an unaltered offer has code A and price 5. Some tests also pin
 * identity or compare with a snapshot, so a helper that starts copying or changing its input fails
 * here.
 */
import type { MarketingOfferTerms, OfferPriceAdvisory, ProductDetail } from '@brivel/records';
import { expect, test, vi } from 'vitest';
import { offerWith, resolved } from '../testing/offers';
import { DEMO_MANUAL_OFFER_CODE, DEMO_OFFER_CODE, formatManualOfferCode, offerCodeFromScan } from './offer-codes';
import { complimentaryPersonalOffer, marketingOfferTermsForProduct } from './offer-terms';
import { marketingOfferTerms } from './offer-texts';
import { marketingOfferProductForSelection, marketingOfferToppingNames } from './offered-product';
import { marketingOfferPriceAdvisories } from './price-advisories';
import { revalidateMarketingOffer } from './revalidation';

/**
 * The 22 characters mix both cases, digits, an underscore and a dash. One more or one less makes
 * the code unreadable, as the table below shows.
 */
const BODY = 'abcdefghij_ABCDEFGH-12';
const CODE = `KQ-${BODY}`;

// Spaces around a code, a number after the prefix and an escaped dash in a link are accepted, and
// a short code gains capitals and its dash. Refused are a lower-case prefix, a number with a
// leading zero, the demo codes, and links that lack the offers path, end in a broken escape or
// carry a short code.
test.each([
  [` ${CODE}\n`, CODE],
  [`KQ-7-${BODY}`, `KQ-7-${BODY}`],
  [`HTTPS://shop.test/a/offers/${CODE.replace('-', '%2D')}?from=mail`, CODE],
  ['abcd2345', 'ABCD-2345'],
  ...[`kq-${BODY}`, `${CODE}x`, CODE.slice(0, -1), `KQ-07-${BODY}`, 'abcd234I', DEMO_OFFER_CODE, DEMO_MANUAL_OFFER_CODE]
    .concat([CODE, 'offers', 'offers/%E0%A4', 'offers/ABCD-2345'].map((path) => `https://shop.test/${path}`))
    .map((text): [string, null] => [text, null]),
])('the entry %j reads as %s', (text, code) => expect(offerCodeFromScan(text, { allowManualAlias: true })).toBe(code));

test('a barcode of eight digits is no cashier code, and typing gets its dash', () => {
  expect(offerCodeFromScan('12345670')).toBeNull();
  const typed = ['abcd', 'abcd-', 'abcd2', 'abcd23456'];
  expect(typed.map(formatManualOfferCode)).toEqual(['abcd', 'abcd-', 'abcd-2', 'abcd23456']);
});

// Days count from Monday as 1, so 6 and 7 are the weekend. A date or time zone that can't be read
// is shown as it stands, and without a usable zone the expiry falls back to ISO time. The rows
// with fixed dates show no expiry.
test.each<[MarketingOfferTerms, string]>([
  [
    { validityDays: 14, timezone: 'America/Denver', days: [7, 6, 5, 4, 3, 2, 1] },
    'Valid for 14 days after delivery · Every day · America/Denver · Expires Jan 5, 2026, 9:30 PM',
  ],
  [
    { startDate: '2026-03-05', endDate: 'soon', startsAt: '00:05', endsAt: '12:00', days: [6, 7], validityDays: 3 },
    'Mar 5, 2026 through soon · 12:05 AM–12:00 PM · Saturday, Sunday',
  ],
  [
    { timezone: 'Mars/Base', allowedOrderTypes: ['DINE_IN', 'SELF_SERVE'], qualifyingProductIds: [2] },
    'Mars/Base · Expires 2026-01-06T04:30:00.000Z · Dine-in or self serve only · Requires a separate qualifying purchase on the same ticket.',
  ],
  [
    { startDate: '2026-03-05', endDate: '2026-03-06', minimumQualifyingSpend: 12.5 },
    'Mar 5, 2026 through Mar 6, 2026 · Requires at least $12.50 in paid items in the same order, after discounts; reward, extras, tax and tips excluded',
  ],
])('terms in one line: %j', (terms, text) => {
  // The month is zero-based, and 04:30 UTC on January 6 is still 9:30 PM on January 5 in Denver.
  // Newer ICU data puts a narrow no-break space before AM and PM, hence the replacement.
  expect(marketingOfferTerms({ terms, expiresAt: Date.UTC(2026, 0, 6, 4, 30) }).replace(/\s/g, ' ')).toBe(text);
});

test('a gift choice replaces all option rules, and a companion keeps none', () => {
  const terms = { productId: 1, additionalProductIds: [2, 3], toppingGroupId: 4, productChoices: [{ productId: 2 }] };
  const narrowed = marketingOfferTermsForProduct(terms, 2);
  // Product 2 has its own choice without a topping group, so group 4 is dropped, not inherited.
  // The former main product 1 joins the additional ones.
  expect(narrowed).toMatchObject({ productId: 2, additionalProductIds: [1, 3], toppingGroupId: null });
  // Lines store narrowed terms and narrow them again when they are repriced, so a second pass must
  // change nothing.
  expect(marketingOfferTermsForProduct(narrowed, 2)).toEqual(narrowed);
  expect(marketingOfferTermsForProduct(terms, 3)).toBe(terms);

  const companion = complimentaryPersonalOffer({ ...terms, validityDays: 7 }, 'lunch', ['DINE_IN']);
  expect(companion).toMatchObject({ price: 0, qualifyingProductIds: [1, 2, 3], toppingGroupId: null, validityDays: 7 });
  expect(companion).not.toHaveProperty('productChoices');
});

test('the sheet shows only what the offer allows, and the catalog record stays as it was', () => {
  // The option's own id (91) differs from its variant's id (1), so a rule matched against the
  // wrong one would fail.
  const options = [1, 2, 3].map((id) => ({ id: 90 + id, variantModel: { id, name: `V${id}` }, variantPrice: 1 }));
  const product: ProductDetail = {
    id: 1,
    basePrice: 10,
    productVariantGroups: [4, 5, 6, 7].map((id) => ({ id, variantList: options, productVariants: options })),
    productAddOnList: [1, 2, 3].map((id) => ({ id, addOnPrice: 2 })),
  };
  const before = structuredClone(product);
  const offer = offerWith({
    toppingGroupId: 4,
    toppingIds: [3, 1],
    requiredModifierGroups: [5],
    modifierRules: [5, 6].flatMap((groupId) => [
      { groupId, variantId: 1, treatment: 'INCLUDED' },
      { groupId, variantId: 2, treatment: 'EXCLUDED' },
    ]),
    addonRules: [
      { addonId: 1, treatment: 'INCLUDED' },
      { addonId: 2, treatment: 'EXCLUDED' },
    ],
  });

  const shown = marketingOfferProductForSelection(product, offer);
  expect(shown).toMatchObject({ basePrice: 5, explicitCardPrice: 5 });
  expect(shown.productAddOnList?.map(({ id, addOnPrice }) => `${id}:${addOnPrice}`)).toEqual(['1:0', '3:2']);
  for (const list of ['variantList', 'productVariants'] as const) {
    const groups = shown.productVariantGroups?.map((group) =>
      group[list]?.map((variant) => `${variant.variantModel?.id}:${variant.variantPrice}`).join(' '),
    );
    // Group 4 keeps toppings 1 and 3, free. Required group 5 keeps just its included variant.
    // Group 6 loses excluded variant 2 but still sells unruled variant 3 at 1, and group 7 has no
    // rules.
    expect(groups).toEqual(['1:0 3:0', '1:0', '1:0 3:1', '1:1 2:1 3:1']);
  }
  expect(product).toEqual(before);
  expect(marketingOfferToppingNames(product, offer)).toEqual(['V1', 'V3']);
});

test('only specials that are really cheaper are told, each once', () => {
  const special = (specialProductId: number, specialPrice: number): OfferPriceAdvisory => ({
    type: 'CHEAPER_LINKED_SPECIAL',
    comparisonBasis: 'BASE_PRICE',
    productId: 1,
    specialProductId,
    specialProductName: 'Tuesday pizza',
    specialPrice,
    offerPrice: 5,
    storeId: 3,
  });
  // Against an offer of 5, a special at 5 is not cheaper, -1 is no price, and a blank name can't
  // be shown. The first advisory for special 4 wins over the later one at 3, while special 2 at 0
  // survives because its earlier entry at 5 was filtered out.
  const resolution = resolved(offerWith(), {
    priceAdvisories: [special(2, 5), special(3, -1), special(4, 4), { ...special(5, 1), specialProductName: ' ' }],
    relatedOffers: [resolved(offerWith(), { priceAdvisories: [special(4, 3), special(2, 0)] })],
  });
  expect(marketingOfferPriceAdvisories(resolution)).toEqual([special(4, 4), special(2, 0)]);
});

test('revalidation needs a store, names the chosen gift, and refuses another offer', async () => {
  const gift = offerWith({}, { productId: 2, eligibleProductIds: [1, 2] });
  const resolve = vi.fn(() => Promise.resolve(resolved(gift)));
  await expect(revalidateMarketingOffer(gift, 0, resolve, () => true)).rejects.toThrow('Select a store');
  await revalidateMarketingOffer(gift, 3, resolve, () => true);
  await expect(revalidateMarketingOffer(offerWith(), 3, resolve, () => true)).rejects.toThrow(
    'This email offer changed',
  );
  // Store 0 is refused before the service is asked, so two calls remain. The product is sent just
  // for the offer with two eligible products.
  expect(resolve.mock.calls).toEqual([
    ['A', 3, 2],
    ['A', 3],
  ]);
});
