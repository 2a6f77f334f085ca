/*
 * Fills an offer e-mail's template with sample data, so that it can be looked at without a real
 * guest or a redeemable code. One function turns a config and its product into a map of
 * placeholder values, and another swaps them into the template in a single pass. Escaping happens
 * while the map is built, because some values are markup themselves and must go in untouched. For
 * several offers the maps are merged under numbered names, and a card is filled for each offer.
 */
import type { PersonalOfferConfig } from '../campaigns/campaign';
import { DEMO_MANUAL_OFFER_CODE } from '../offers/offer-codes';
import { DEMO_BARCODE_PNG, DEMO_QR_PNG } from './sample-pictures';
import { LISTED_OFFER_CARD } from './templates';
import * as words from './wording';

type Config = PersonalOfferConfig | null | undefined;
type Product = words.OfferedProduct | null | undefined;
/** By the placeholder's name, in lower case. */
type Values = Map<string, string>;

/**
 * The top-level domain "invalid" is reserved and never resolves, so a click in the preview leads
 * nowhere.
 */
const OFFER_PAGE = 'https://preview.invalid/offers/demo';
const BUTTON_STYLE =
  'display:inline-block;padding:14px 24px;border-radius:12px;background:#25533b;color:#ffffff;font-weight:bold;text-decoration:none';

/**
 * The ampersand has to go first. Replaced later, it would also hit the entities just written and
 * turn "&lt;" into "&amp;lt;".
 */
function escaped(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')
    .replaceAll("'", '&#39;');
}

/**
 * The label goes in unescaped. That holds as long as labels consist of fixed words and formatted
 * prices, as those from the wording functions do.
 */
const button = (label: string) => `<a href="${OFFER_PAGE}" style="${BUTTON_STYLE}">${label}</a>`;

function image(source: string, width: number, height: number, alt: string): string {
  return `<img src="${source}" width="${width}" height="${height}" alt="${alt}" style="max-width:100%;height:auto">`;
}

/**
 * Keys must be in lower case, since the lookup lowers the name it finds. Without a config the
 * code, description and button are empty and the terms read "Preview only"; the empty terms let
 * the other values fall to their defaults, such as 1 use and 14 days. Any new value that can carry
 * typed text has to be escaped here, as nothing later does it.
 */
function valuesFor(config: Config, product: Product): Values {
  const terms = config ?? {};
  const briefTerms = config ? escaped(words.briefTerms(config)) : 'Preview only';
  return new Map(
    Object.entries({
      greeting: 'Hi there',
      first_name: 'there',
      last_name: '',
      name: 'there',
      guest_id: 'DEMO',
      offer_code: config ? DEMO_MANUAL_OFFER_CODE : '',
      offer_description: config ? escaped(words.description(config, product)) : '',
      offer_customer_wording: escaped(terms.customerWording ?? ''),
      offer_regular_price: words.regularPrice(config, product),
      offer_channels: words.channelWords(terms),
      offer_stores: 'Selected eligible stores',
      offer_uses: terms.maxUsesPerGuest === 0 ? 'Unlimited' : String(terms.maxUsesPerGuest ?? 1),
      offer_validity_days: String(words.validityDaysOf(terms)),
      offer_expires_at: escaped(words.expiryWords(terms)),
      offer_terms: config ? escaped(words.validityTerms(config)) : 'Preview only',
      offer_present_instruction: config ? escaped(words.presentInstruction(config)) : words.PREVIEW_INSTRUCTION,
      offer_button: config ? button(words.buttonLabel(config)) : '',
      offer_in_store_button: terms.channels?.includes('IN_STORE') ? button(words.inStoreButtonLabel(terms)) : '',
      offer_brief_terms: briefTerms,
      offer_summary: briefTerms,
      offer_quantity_terms: words.quantityTerms(terms),
      offer_url: OFFER_PAGE,
      offer_qr_url: DEMO_QR_PNG,
      offer_barcode_url: DEMO_BARCODE_PNG,
      offer_qr_image: image(DEMO_QR_PNG, 240, 240, 'Nonredeemable preview QR code'),
      offer_barcode_image: image(DEMO_BARCODE_PNG, 560, 112, 'Nonredeemable preview barcode'),
    }),
  );
}

/** In one pass: what staff typed is never taken for a placeholder. An unknown one stays as it is written. */
function fill(template: string, values: Values): string {
  // A callback is used because a replacement string would interpret "$&" in a customer wording.
  // The Map matters too: on a plain object {{constructor}} would find an inherited member.
  return template.replace(/\{\{(\w+)\}\}/g, (written, name: string) => values.get(name.toLowerCase()) ?? written);
}

export function previewPersonalOffer(template: string, config?: Config, product?: Product): string {
  return fill(template, valuesFor(config, product));
}

/**
 * "{{offer_2_code}}" is the second offer's "{{offer_code}}"; without a number it is the first's.
 * No caller in the app.
 */
export function previewPersonalOffers(
  template: string,
  configs: readonly PersonalOfferConfig[],
  products: readonly Product[] = [],
): string {
  // Without an offer there is no first map to start from, and even the greeting would stay
  // unfilled.
  if (configs.length === 0) return previewPersonalOffer(template);
  // Products belong to configs by position. A missing one is undefined, and the wording then
  // speaks of a gift or leaves the price open.
  const offers = configs.map((config, index) => valuesFor(config, products[index]));
  // This must be a copy. Adding "offer_1_code" to the map that the loop below is walking would
  // make the loop visit it too, add "offer_1_1_code" and never end.
  const values = new Map(offers[0]);
  for (const [index, offer] of offers.entries()) {
    for (const [name, value] of offer) {
      // The second offer's "offer_code" becomes "offer_2_code". Names such as "greeting" are the
      // same for all offers and get no number.
      if (name.startsWith('offer_')) values.set(name.replace('offer_', `offer_${index + 1}_`), value);
    }
  }
  // Each card is filled from its own offer's map, so the plain {{offer_code}} inside it means that
  // offer's code. The finished cards then go in as one value, which isn't searched for
  // placeholders again.
  values.set('offers_redemption_panels', offers.map((offer) => fill(LISTED_OFFER_CARD, offer)).join(''));
  return fill(template, values);
}
