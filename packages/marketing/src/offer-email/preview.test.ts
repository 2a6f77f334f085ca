/*
 * Pins down what an offer e-mail preview shows: which placeholders get filled, how the offer's
 * terms are worded, that typed text is escaped, and how several offers are numbered. The last test
 * covers the one-line summary of name counts. The expected strings are exact, so a change of
 * wording in the offer texts has to be made here too.
 */
import { expect, test } from 'vitest';
import { defaultPersonalOffer, type PersonalOfferConfig } from '../campaigns';
import { nameQualitySummary } from './name-quality';
import { previewPersonalOffer, previewPersonalOffers } from './preview';
import { personalOffersEmail } from './templates';

/**
 * The changes are spread last, so a row names just the fields that it cares about and the default
 * offer supplies the rest.
 */
const offer = (changes: PersonalOfferConfig = {}) => ({ ...defaultPersonalOffer(1, 3), ...changes });
const TACO = { name: 'Taco', basePrice: 3.5 };

// A row holds the template, the changes to the default offer and the expected text. Null stands
// for a preview without an offer, which isn't the same as {}, the unchanged default offer.
test.each<[string, PersonalOfferConfig | null, string]>([
  ['{{Offer_Code}} {{offer_cod}} {{constructor}}', {}, 'DEMO-CODE {{offer_cod}} {{constructor}}'],
  ['{{offer_description}}{{offer_button}}{{offer_code}}{{offer_terms}}', null, 'Preview only'],
  [
    '{{offer_description}}',
    { qualifyingProductIds: [9], minimumQualifyingSpend: 10 },
    'Free Taco with at least $10.00 in eligible purchases after discounts.',
  ],
  [
    '{{offer_description}}, not {{offer_regular_price}}',
    { price: 1, quantityEach: true },
    '$1.00 Taco each, not $3.50',
  ],
  ['{{offer_quantity_terms}}', { maxUsesPerGuest: 3 }, 'One product unit per redemption. 3 redemptions per customer.'],
  ['{{offer_terms}}, {{offer_channels}}', {}, '14 days after successful delivery, in store or website pickup'],
  ['{{offer_customer_wording}}', { customerWording: "Jo's $& {{name}}" }, 'Jo&#39;s $&amp; {{name}}'],
])('%s with %j', (template, changes, text) => {
  // The && hands null on as it is, so that row reaches the branch for a missing config.
  expect(previewPersonalOffer(template, changes && offer(changes), TACO)).toBe(text);
});

// The second check also fails on a placeholder left unfilled, so the template may use only names
// that the preview knows.
test('nothing that staff typed becomes markup', () => {
  const tag = '<script>';
  const config = offer({ customerWording: tag, startDate: tag, endDate: tag, timezone: tag, allowedOrderTypes: [tag] });
  const template = `${personalOffersEmail}{{offer_expires_at}}{{offer_summary}}{{offer_1_brief_terms}}`;
  const email = previewPersonalOffers(template, [config], [{ name: tag }]);
  expect(email).toContain('&lt;script&gt;');
  expect(email).not.toMatch(/<script|\{\{/);
});

// With two offers, the number 3 has no value and stays as written. The s flag lets .* run across
// the line breaks inside the cards.
test('each of several offers has its own card and numbered placeholders', () => {
  const template = '{{offer_2_description}}|{{offer_description}}|{{offer_3_code}}|{{offers_redemption_panels}}';
  const email = previewPersonalOffers(template, [offer(), offer({ price: 2 })], [TACO, { name: 'Soda' }]);
  expect(email).toMatch(/^\$2\.00 Soda\|Free Taco\|\{\{offer_3_code\}\}\|.*Free Taco.*\$2\.00 Soda/s);
  expect(email.match(/YOUR PERSONAL OFFER</g)).toHaveLength(2);
});

test('a count of no names is still told', () => {
  expect(nameQualitySummary({ neutralGreetings: 5, nameConflicts: 0 })).toBe(
    'Profile/order disagreements: 0 · Neutral greeting: 5',
  );
});
