/*
 * Talks to Google Places for address suggestions and for the details of a picked place. The build
 * settings give a key and identifying headers, or no client at all; both calls of a client go
 * through one request function that adds the headers, the field mask and the time limit. Replies
 * are reduced to plain suggestions or a PlaceAddress before they reach the caller.
 */
import { buildSettings } from '@brivel/core';
import { asRecord, recordsIn, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { nativeAddressFromPlace, type PlaceAddress } from './place-address';

export interface PlaceSuggestion {
  readonly id: string;
  readonly label: string;
}

/** The requests of one search share a session token, which makes them one billed search. */
export interface PlacesClient {
  readonly suggest: (text: string, sessionToken: string, signal?: AbortSignal) => Promise<PlaceSuggestion[]>;
  readonly resolve: (placeId: string, sessionToken: string, signal?: AbortSignal) => Promise<PlaceAddress>;
}

type PlatformHeaders = Readonly<Record<string, string>>;

/**
 * Counted after trimming: " Ma " has two characters and is not sent.
 */
export const SHORTEST_ADDRESS_QUERY = 3;

const PLACES_BASE = 'https://places.googleapis.com/v1/';
const TIME_LIMIT_MS = 15_000;
/**
 * The field mask limits the reply to these fields, so predictions that aren't places arrive
 * without an id and are dropped by readSuggestions.
 */
const SUGGESTION_FIELDS = 'suggestions.placePrediction.placeId,suggestions.placePrediction.text';
const PLACE_FIELDS = 'formattedAddress,addressComponents,location';

/** How the app proves itself to a key that is restricted to it. Null when the build doesn't tell enough. */
export function nativePlacesHeaders(
  platform: 'android' | 'ios',
  applicationId: string,
  fingerprint = '',
): PlatformHeaders | null {
  const appId = applicationId.trim();
  if (!appId) return null;
  if (platform === 'ios') return { 'X-Ios-Bundle-Identifier': appId };
  const certificate = fingerprint.replaceAll(':', '').toUpperCase();
  // The colons are optional and case doesn't matter, but exactly 40 hex digits must remain:
  // "ab:cd" becomes "ABCD" and gives null.
  return /^[0-9A-F]{40}$/.test(certificate) ? { 'X-Android-Package': appId, 'X-Android-Cert': certificate } : null;
}

function readSuggestions(reply: unknown): PlaceSuggestion[] {
  return recordsIn(asRecord(reply).suggestions)
    .map(({ placePrediction }) => asRecord(placePrediction))
    .map(({ placeId, text }) => ({ id: textOf(placeId), label: textOf(asRecord(text).text) }))
    .filter(({ id, label }) => id && label);
}

/** Goes past the app's API client on purpose: nothing of the session may reach another service. */
export function createNativePlacesClient(apiKey: string, platformHeaders: PlatformHeaders): PlacesClient {
  // Fetch takes one signal, so the caller's cancellation and the time limit both feed this
  // request's own controller. A timeout therefore rejects just as a cancellation does.
  async function request(path: string, fields: string, signal?: AbortSignal, body?: object): Promise<unknown> {
    const cancellation = new AbortController();
    const cancel = () => cancellation.abort();
    // A signal that has already aborted fires no further event, so the listener alone would miss
    // it.
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel);
    const timer = setTimeout(cancel, TIME_LIMIT_MS);
    try {
      const response = await device.http.fetch(PLACES_BASE + path, {
        method: body ? 'POST' : 'GET',
        headers: {
          ...platformHeaders,
          'X-Goog-Api-Key': apiKey,
          'Content-Type': 'application/json',
          'X-Goog-FieldMask': fields,
        },
        ...(body && { body: JSON.stringify(body) }),
        signal: cancellation.signal,
      });
      // Fetch resolves for error statuses too; without this check an error body would be read as a
      // reply.
      if (!response.ok) throw new Error('Google address search unavailable');
      // The await keeps the body inside the try, so the time limit covers reading it as well as
      // the headers.
      return await response.json();
    } finally {
      clearTimeout(timer);
      // The caller's signal may outlive this request and would otherwise collect a listener per
      // call.
      signal?.removeEventListener('abort', cancel);
    }
  }

  return {
    async suggest(text, sessionToken, signal) {
      const input = text.trim();
      // A short text gets an empty list without a request, not an error.
      if (input.length < SHORTEST_ADDRESS_QUERY) return [];
      return readSuggestions(await request('places:autocomplete', SUGGESTION_FIELDS, signal, { input, sessionToken }));
    },
    async resolve(placeId, sessionToken, signal) {
      // Encoding keeps an id with a slash in one path segment: "a/b" becomes "a%2Fb".
      const path = `places/${encodeURIComponent(placeId)}?sessionToken=${encodeURIComponent(sessionToken)}`;
      return nativeAddressFromPlace(await request(path, PLACE_FIELDS, signal));
    },
  };
}

/** Null in a build without usable settings. A key with "$(" is a build variable that was never filled in. */
export function placesClientOfBuild(): PlacesClient | null {
  const key = buildSettings.PLACES_API_KEY;
  const headers = nativePlacesHeaders('android', buildSettings.PLACES_APP_ID, buildSettings.PLACES_ANDROID_SHA1);
  return key && !key.includes('$(') && headers ? createNativePlacesClient(key, headers) : null;
}

function onFirstUse<Made>(make: () => Made): () => Made {
  // The result sits in an object because it may itself be null. With the bare value, ??= would run
  // make again on every call of a build without a client. If make throws, nothing is kept and the
  // next call tries again.
  let kept: { readonly made: Made } | undefined;
  return () => (kept ??= { made: make() }).made;
}

/** The app's one client, or null. */
export const nativePlacesClient = onFirstUse(placesClientOfBuild);
