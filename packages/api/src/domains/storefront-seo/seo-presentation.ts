// No caller in the app.
import { numberOr, trimmedText } from '@brivel/core/values';

/**
 * A value can be absent as undefined, null or empty text, so the code below tests for truthiness
 * instead of comparing with one of them.
 */
type Text = string | null | undefined;

/**
 * Two pairs of fields overlap: either address field satisfies the check for missing details, and
 * region is preferred to state when the place is written.
 */
export interface StorefrontLocation {
  readonly storeName?: Text;
  readonly addressLine1?: Text;
  readonly address?: Text;
  readonly city?: Text;
  readonly region?: Text;
  readonly state?: Text;
  readonly mobileNumber?: Text;
  readonly latitude?: number | Text;
  readonly longitude?: number | Text;
  readonly timezone?: Text;
}

export interface StorefrontSeoPresentation {
  readonly examples: { readonly title: string; readonly description: string };
  readonly searchThemesPlaceholder: string;
  readonly categoryLabel: string;
  readonly categoryPlaceholder: string;
  readonly categoryNoteTitle: string;
  readonly categoryNoteBody: string;
  readonly localDetailsTitle: string;
  readonly locationCompleteTitle: string;
  readonly locationCompleteBody: string;
  readonly completeLocationLabel: string;
  readonly domainPlaceholder: string;
}

/** What local search needs to know of a store and doesn't yet. */
export function storefrontLocationMissing(store: StorefrontLocation): string[] {
  const missing: string[] = [];
  // Nothing is trimmed here, so an address of spaces alone counts as present.
  if (!store.addressLine1 && !store.address) missing.push('address');
  if (!store.mobileNumber) missing.push('phone');
  // The fallback 0 doubles as the mark for "missing", so a coordinate of exactly 0 is reported
  // too: latitude 0 with longitude -106 gives 'map location'. One entry covers both coordinates.
  if (!numberOr(store.latitude, 0) || !numberOr(store.longitude, 0)) missing.push('map location');
  if (!store.timezone) missing.push('timezone');
  return missing;
}

/**
 * Works out the name, the place and the kind of business, then lets one of three builders write
 * all the texts. Each argument may be left out, since every part has a fallback.
 */
export function storefrontSeoPresentation(
  storeName?: Text,
  businessType?: Text,
  store?: StorefrontLocation | null,
): StorefrontSeoPresentation {
  // The name passed in wins over the store's own. Trimming before `||` lets a name of spaces give
  // way as well; if both are blank, the default of the chosen kind is used below.
  const name = trimmedText(storeName) || trimmedText(store?.storeName);
  // Region is trimmed before the choice, so a blank one yields to state. Dropping empty parts
  // before the join avoids a stray comma: ' Taos ' and 'NM' give 'Taos, NM', and 'NM' alone gives
  // 'NM'.
  const place = [store?.city, trimmedText(store?.region) || store?.state].map(trimmedText).filter(Boolean).join(', ');
  // The leading space belongs to the phrase, so the templates append it directly to a word and
  // leave no gap when there is no place.
  const inPlace = place ? ` in ${place}` : '';

  const kind = trimmedText(businessType).toLowerCase();
  // Tested before the restaurant, so a type that names both, such as 'Restaurant and dispensary',
  // gets the dispensary texts. The search is for part of the lower-cased type, so further words
  // around it do no harm.
  if (kind.includes('cannabis') || kind.includes('dispensary'))
    return dispensaryTexts(name || 'Your Dispensary', inPlace);
  if (kind.includes('restaurant')) return restaurantTexts(name || 'Your Restaurant', inPlace);
  // Takes every other type, an empty one included.
  return storeTexts(name || 'Your Store', inPlace);
}

/**
 * Goes through the full presentation so that the examples follow the same choice of name, place
 * and kind.
 */
export function seoExamples(storeName?: Text, businessType?: Text, store?: StorefrontLocation | null) {
  return storefrontSeoPresentation(storeName, businessType, store).examples;
}

/**
 * Shared by the restaurant and store texts; the dispensary has its own wording for a single store.
 */
const LOCATIONS_READY =
  'Addresses, phone numbers, map locations, timezones, and hours are ready for local search data.';

/**
 * Expects a name that isn't empty and a place that is either empty or starts with a space. In the
 * placeholder, `inPlace &&` yields empty text without a place, so the whole last phrase
 * disappears; with ' in NM' it ends in ', dispensary in NM'.
 */
function dispensaryTexts(name: string, inPlace: string): StorefrontSeoPresentation {
  return {
    examples: {
      title: `Shop Cannabis Online | ${name}`,
      description: `Browse available cannabis products from ${name}${inPlace} and shop online for pickup.`,
    },
    searchThemesPlaceholder: `cannabis dispensary near me, cannabis pickup${inPlace && `, dispensary${inPlace}`}`,
    categoryLabel: 'Product categories & specialties',
    categoryPlaceholder: 'Flower, Pre-rolls, Edibles, Concentrates',
    categoryNoteTitle: 'Describe what customers can shop',
    categoryNoteBody:
      'Use product categories and dispensary specialties customers recognize. Do not add medical or health claims.',
    localDetailsTitle: 'Dispensary location details',
    locationCompleteTitle: 'Dispensary information is complete',
    locationCompleteBody:
      'The store address, phone number, map location, timezone, and hours are ready for local search data.',
    completeLocationLabel: 'Complete store information',
    domainPlaceholder: 'shop.yourdispensary.com',
  };
}

/**
 * With 'Taco Bar' and ' in Taos, NM' the description ends 'from Taco Bar in Taos, NM.'; without a
 * place the full stop follows the name.
 */
function restaurantTexts(name: string, inPlace: string): StorefrontSeoPresentation {
  return {
    examples: {
      title: `Order Online | ${name}`,
      description: `View the menu and order online from ${name}${inPlace}.`,
    },
    searchThemesPlaceholder: `food near me, online ordering${inPlace && `, restaurant${inPlace}`}`,
    categoryLabel: 'Cuisine types',
    categoryPlaceholder: 'Mexican, Tacos, New Mexican',
    categoryNoteTitle: 'Describe the food you serve',
    categoryNoteBody: 'Use cuisines and menu categories customers recognize.',
    localDetailsTitle: 'Restaurant location details',
    locationCompleteTitle: 'Restaurant information is complete',
    locationCompleteBody: LOCATIONS_READY,
    completeLocationLabel: 'Complete restaurant information',
    domainPlaceholder: 'order.yourrestaurant.com',
  };
}

/**
 * Follows the same rules for name and place as the other two builders, so a field added to the
 * presentation needs a text in all three.
 */
function storeTexts(name: string, inPlace: string): StorefrontSeoPresentation {
  return {
    examples: {
      title: `Shop Online | ${name}`,
      description: `Browse products and shop online from ${name}${inPlace}.`,
    },
    searchThemesPlaceholder: `store near me, shop online${inPlace && `, store${inPlace}`}`,
    categoryLabel: 'Product categories & specialties',
    categoryPlaceholder: 'Popular products, Local specialties',
    categoryNoteTitle: 'Describe what customers can shop',
    categoryNoteBody: 'Use product categories and store specialties customers recognize.',
    localDetailsTitle: 'Store location details',
    locationCompleteTitle: 'Store information is complete',
    locationCompleteBody: LOCATIONS_READY,
    completeLocationLabel: 'Complete store information',
    domainPlaceholder: 'shop.yourstore.com',
  };
}
