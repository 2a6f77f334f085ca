/*
 * Checks the settings functions and the presentation directly, and the reading of settings through
 * a domain on a scripted client. Most expectations sit on a boundary or on a choice between two
 * rules, so changing a limit or the order of checks shows up here.
 */
import { expect, test } from 'vitest';
import { scriptedService } from '../../testing';
import { storefrontLocationMissing, storefrontSeoPresentation } from './seo-presentation';
import {
  applyStorefrontSeoRecommendations,
  normalizeStorefrontSeoSettings,
  parseSeoList,
  validateStorefrontSeo,
} from './seo-settings';
import { createStorefrontSeoDomain } from './storefront-seo';

/**
 * Normalizing undefined yields the fallback of every field, which gives the tests a complete base
 * to vary.
 */
const defaults = normalizeStorefrontSeoSettings(undefined);

test('settings of the wrong kind give way to the defaults, and the rest of the reply stays', async () => {
  // Each member breaks a different rule; `stray` has to vanish, while `live` stays because it lies
  // outside the settings.
  const settings = { priceRange: '$$$$$', indexable: 'true', searchThemes: ['tacos', 4], locale: '', stray: 1 };
  const { client } = scriptedService({ 'GET storefront-seo': { settings, live: true } });
  expect(await createStorefrontSeoDomain(client).fetch()).toEqual({
    live: true,
    settings: { ...defaults, priceRange: '', indexable: false, locale: 'en-US', searchThemes: ['tacos'] },
  });
});

// The first row sits exactly on the limits and the others go one past them or use a malformed tag.
// The names are compared in order, so they follow the sequence of checks in the validator.
test.each([
  [{ homeTitle: 'x'.repeat(70), searchThemes: Array(10).fill('x'.repeat(50)) }, []],
  [{ homeTitle: 'x'.repeat(71), locale: 'en_US' }, ['homeTitle', 'locale']],
  [{ searchThemes: Array(11).fill('x'), cuisineTypes: ['x'.repeat(51)] }, ['searchThemes', 'cuisineTypes']],
])('validation names the fields over their limits (%#)', (settings, fields) => {
  expect(Object.keys(validateStorefrontSeo({ ...defaults, ...settings }))).toEqual(fields);
});

test('a typed list loses blanks and exact repeats', () => {
  expect(parseSeoList('tacos, Tacos,tacos\n\nburritos')).toEqual(['tacos', 'Tacos', 'burritos']);
});

test('the later of two recommendations wins', () => {
  // `as const` keeps the literal field name, which the recommendation type needs.
  const recommendations = ['One', 'Two'].map((value) => ({ field: 'siteName' as const, value }));
  expect(applyStorefrontSeoRecommendations(defaults, recommendations)).toEqual({ ...defaults, siteName: 'Two' });
});

test('a store at latitude 0 has no place on the map', () => {
  // The empty phone number is reported as well, ahead of the map location.
  const store = { address: '1 Main St', mobileNumber: '', latitude: 0, longitude: -106, timezone: 'America/Denver' };
  expect(storefrontLocationMissing(store)).toEqual(['phone', 'map location']);
});

// The rows cover a type that names two kinds, a region that wins over the state 'X', and a missing
// store, which drops the phrase about the place.
test.each([
  ['Restaurant and dispensary', { state: 'NM' }, 'cannabis dispensary near me, cannabis pickup, dispensary in NM'],
  ['RESTAURANT', { city: ' Taos ', region: 'NM', state: 'X' }, 'food near me, online ordering, restaurant in Taos, NM'],
  ['', null, 'store near me, shop online'],
])('the examples follow the business type "%s" and the place', (businessType, store, themes) => {
  expect(storefrontSeoPresentation('', businessType, store).searchThemesPlaceholder).toBe(themes);
});
