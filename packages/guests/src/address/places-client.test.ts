/*
 * Checks the Places client from build settings to parsed address, with a scripted fetch in place
 * of the network. The cases cover builds that get no client, the exact requests sent, the time
 * limit, and the mapping of a place to form fields.
 */
import { failure, scriptedFetch } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { nativeAddressFromPlace } from './place-address';
import { createNativePlacesClient, placesClientOfBuild } from './places-client';

/**
 * Twenty "ab" pairs joined by colons give 40 hex digits once the colons are gone, the length a
 * fingerprint must have.
 */
const BUILD = { PLACES_API_KEY: 'key', PLACES_APP_ID: 'test.app', PLACES_ANDROID_SHA1: Array(20).fill('ab').join(':') };
/**
 * The wanted type comes second in the list, so a lookup that read only the first type would fail.
 */
const part = (type: string, longText: string, shortText?: string) => ({
  types: ['political', type],
  longText,
  shortText,
});

// Runs after a failed test too, so fake timers can't leak into the next one.
afterEach(() => vi.useRealTimers());

test.each([
  { PLACES_API_KEY: '' },
  { PLACES_API_KEY: '$(KEY)' },
  { PLACES_APP_ID: '' },
  { PLACES_ANDROID_SHA1: 'ab:cd' },
])('a build with %j has no client', (setting) => {
  // The row's setting is assigned last and overrides one value of an otherwise complete build.
  Object.assign(testDevice.buildConfig, BUILD, setting);
  // Calls the factory itself, since nativePlacesClient would keep its first answer for all later
  // rows.
  expect(placesClientOfBuild()).toBeNull();
});

test('a search carries the key and the app, and nothing of the session', async () => {
  await signInForTest();
  Object.assign(testDevice.buildConfig, BUILD);
  // The first suggestion has no place and must be dropped. The slash in "a/b" shows whether the id
  // is encoded in the path.
  const suggestions = [{ queryPrediction: {} }, { placePrediction: { placeId: 'a/b', text: { text: '100 Main St' } } }];
  const places = scriptedFetch(
    {
      'POST places:autocomplete': Response.json({ suggestions }),
      'GET places/a%2Fb?sessionToken=s': failure(403),
    },
    'https://places.googleapis.com/v1/',
  );
  testDevice.fetch = places.fetch;
  const client = placesClientOfBuild();

  expect(await client?.suggest(' 100 Ma ', 's')).toEqual([{ id: 'a/b', label: '100 Main St' }]);
  // The scripted 403 is an answer, not a network failure, so the client has to turn it into an
  // error itself.
  await expect(client?.resolve('a/b', 's')).rejects.toThrow('Google address search unavailable');
  expect(places.requests[0]?.body).toEqual({ input: '100 Ma', sessionToken: 's' });
  // Compares the whole header set, so one extra header, such as a session token, fails the test.
  expect(places.requests[1]?.headers).toEqual({
    'x-android-package': 'test.app',
    'x-android-cert': 'AB'.repeat(20),
    'x-goog-api-key': 'key',
    'x-goog-fieldmask': 'formattedAddress,addressComponents,location',
    'content-type': 'application/json',
  });
});

test('a request without an answer ends after 15 seconds', async () => {
  vi.useFakeTimers();
  // This fetch settles only when its signal aborts, so the time limit alone can end the request.
  testDevice.fetch = (_, init) =>
    new Promise((_resolve, reject) => init?.signal?.addEventListener('abort', () => reject(new Error('Cancelled'))));
  // The expectation is attached before the clock moves; otherwise the rejection would come while
  // nothing handles it.
  const failed = expect(createNativePlacesClient('key', {}).suggest('Main', 's')).rejects.toThrow('Cancelled');
  await vi.advanceTimersByTimeAsync(15_000);
  await failed;
});

test.each([
  [
    [
      part('street_number', '100'),
      part('route', 'Main St'),
      part('administrative_area_level_2', 'Taos County'),
      part('locality', 'Taos'),
      part('administrative_area_level_1', 'New Mexico', 'NM'),
      part('country', 'United States', 'US'),
      part('postal_code', '87571'),
      part('postal_code_suffix', '1234'),
    ],
    { street: '100 Main St', city: 'Taos', state: 'NM', country: 'USA', postalCode: '87571-1234' },
  ],
  [
    [part('country', 'Canada', 'CA'), part('postal_code_suffix', '1234')],
    { street: 'Old Mill', city: '', state: '', country: 'Canada', postalCode: '' },
  ],
])('a place fills the plain fields (%#)', (addressComponents, fields) => {
  // Latitude 0 must survive as "0", while the missing longitude becomes an empty text.
  const place = { formattedAddress: 'Old Mill, Town', addressComponents, location: { latitude: 0 } };
  expect(nativeAddressFromPlace(place)).toEqual({ address: 'Old Mill, Town', latitude: '0', longitude: '', ...fields });
  expect(() => nativeAddressFromPlace({ ...place, formattedAddress: ' ' })).toThrow('Address unavailable');
});
