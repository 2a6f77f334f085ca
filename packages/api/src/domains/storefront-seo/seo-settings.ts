/*
 * Normalizes, checks and edits the search settings of the ordering website. Unknown data enters
 * through the normalizer, which repairs types but enforces no lengths, so its result can still
 * fail validation. Validation reports problems by field and leaves the settings alone, and none of
 * the functions changes its argument.
 */
import { asList, asRecord } from '@brivel/core/values';

/**
 * Serves as both the type and the runtime list; the empty entry means that no range is chosen.
 */
const PRICE_RANGES = ['', '$', '$$', '$$$', '$$$$'] as const;
/**
 * Validation reports a longer list, while parsing cuts it. The two messages about lists spell out
 * 10 and 50, so change them along with these constants.
 */
const MAX_LIST_ENTRIES = 10;
const MAX_ENTRY_LENGTH = 50;
const MAX_LENGTHS = [
  ['siteName', 80],
  ['homeTitle', 70],
  ['metaDescription', 200],
  ['ogTitle', 95],
  ['ogDescription', 200],
] as const;

/** How the ordering website appears in search results and shared links. */
export interface StorefrontSeoSettings {
  readonly siteName: string;
  readonly homeTitle: string;
  readonly metaDescription: string;
  readonly searchThemes: readonly string[];
  readonly cuisineTypes: readonly string[];
  readonly ogTitle: string;
  readonly ogDescription: string;
  readonly ogImagePath: string;
  readonly locale: string;
  readonly priceRange: (typeof PRICE_RANGES)[number];
  readonly indexable: boolean;
  readonly primaryTenantUrlId: number | null;
  readonly googleSiteVerification: string;
  readonly version: number;
}

export type StorefrontSeoErrors = Partial<Record<keyof StorefrontSeoSettings, string>>;

/**
 * Builds one variant per field and joins them, which ties each value to its field's type: a number
 * for siteName doesn't compile.
 */
export type StorefrontSeoRecommendation = {
  [Field in keyof StorefrontSeoSettings]: { readonly field: Field; readonly value: StorefrontSeoSettings[Field] };
}[keyof StorefrontSeoSettings];

/**
 * Nothing is converted: the number 4 becomes empty text, not '4'.
 */
const text = (value: unknown): string => (typeof value === 'string' ? value : '');
const texts = (value: unknown): string[] => asList(value).filter((entry) => typeof entry === 'string');

/**
 * The result is built by name, so unknown members are dropped. A price range of '$$$$$' becomes
 * '', and an indexable of 'true' becomes false because only the boolean counts.
 */
export function normalizeStorefrontSeoSettings(value: unknown): StorefrontSeoSettings {
  const settings = asRecord(value);
  return {
    siteName: text(settings.siteName),
    homeTitle: text(settings.homeTitle),
    metaDescription: text(settings.metaDescription),
    searchThemes: texts(settings.searchThemes),
    cuisineTypes: texts(settings.cuisineTypes),
    ogTitle: text(settings.ogTitle),
    ogDescription: text(settings.ogDescription),
    ogImagePath: text(settings.ogImagePath),
    locale: text(settings.locale) || 'en-US',
    priceRange: PRICE_RANGES.find((range) => range === settings.priceRange) ?? '',
    indexable: settings.indexable === true,
    primaryTenantUrlId: typeof settings.primaryTenantUrlId === 'number' ? settings.primaryTenantUrlId : null,
    googleSiteVerification: text(settings.googleSiteVerification),
    version: typeof settings.version === 'number' ? settings.version : 0,
  };
}

/** No caller in the app. */
export function validateStorefrontSeo(settings: StorefrontSeoSettings): StorefrontSeoErrors {
  // Only failing fields get a key, so an empty object means that the settings passed.
  const errors: StorefrontSeoErrors = {};
  for (const [field, limit] of MAX_LENGTHS) {
    // The limit itself is allowed: a homeTitle of 70 passes and 71 fails. `length` counts UTF-16
    // units, so many emoji count as two or more.
    if (settings[field].length > limit) errors[field] = `Use ${limit} characters or fewer.`;
  }
  if (!fits(settings.searchThemes)) errors.searchThemes = 'Add up to 10 phrases, each 50 characters or fewer.';
  if (!fits(settings.cuisineTypes)) errors.cuisineTypes = 'Add up to 10 categories, each 50 characters or fewer.';
  if (!isLanguageTag(settings.locale)) errors.locale = 'Enter a valid language tag, such as en-US.';
  return errors;
}

/** No caller in the app. */
export function hasSeoErrors(errors: StorefrontSeoErrors): boolean {
  // Looks at the values, not the keys, so a field whose message is undefined or empty doesn't
  // count as an error.
  return Object.values(errors).some(Boolean);
}

/** A list field from what was typed, with commas or line breaks between its entries. No caller in the app. */
export function parseSeoList(typed: string): string[] {
  const entries = typed.split(/[,\n]/).map((entry) => entry.trim());
  // The cut comes last, so blanks and repeats don't use up the ten places. The Set keeps the first
  // of equal entries and tells 'tacos' from 'Tacos'. Long entries stay whole for validation to
  // report.
  return [...new Set(entries.filter(Boolean))].slice(0, MAX_LIST_ENTRIES);
}

/** No caller in the app. */
export function applyStorefrontSeoRecommendations(
  settings: StorefrontSeoSettings,
  recommendations: readonly StorefrontSeoRecommendation[],
): StorefrontSeoSettings {
  // Applied from left to right, so the last value for a field wins. Values aren't validated, and
  // an empty list returns the same settings object.
  return recommendations.reduce((applied, { field, value }) => ({ ...applied, [field]: value }), settings);
}

function fits(entries: readonly string[]): boolean {
  return entries.length <= MAX_LIST_ENTRIES && entries.every((entry) => entry.length <= MAX_ENTRY_LENGTH);
}

function isLanguageTag(locale: string): boolean {
  try {
    // Malformed tags such as 'en_US' or empty text throw a RangeError, which the catch turns into
    // false. Only the form is checked, not whether such a language exists.
    return Intl.getCanonicalLocales(locale).length === 1;
  } catch {
    return false;
  }
}
