/*
 * Feeds raw messages, request ids, release manifests and addresses to the helpers that sit between
 * the hosted page and the device, and compares what they give back. Nothing is rendered and no
 * device is faked. The tables hold accept-or-refuse cases, where null from a parser means refusal.
 * The separate tests cover behaviour that depends on the order of calls, such as which ids are
 * still remembered and which work still counts as open.
 */
import { expect, test } from 'vitest';
import { classifyWebShellNavigation, isTrustedDocument } from '../page/addresses';
import { hostNavigationRequestScript } from '../page/page-scripts';
import { createActivityTracker, hostActivityResponse } from './host-activity';
import { parseBridgeRequest } from './parse-request';
import { parseReleaseManifest } from './release-manifest';
import { createHostedReplyTracker } from './reply-tracker';

/**
 * A sound payload. The table rows copy it and spoil one member, so a refusal can only come from
 * that member.
 */
const PAYMENT = { mode: 'card_present', storeId: 3, orderId: 44, amountCents: 1500 };
/**
 * 65,535 is the highest number that a 16-bit USB id can hold.
 */
const USB = { vendorId: 1, productId: 65_535 };

test.each([
  ['NATIVE_READY', null, undefined, true],
  ['NATIVE_READY', ' ', undefined, false],
  ['NATIVE_READY', 'x'.repeat(1025), undefined, false],
  ['HOST_ACTIVITY_REQUEST', undefined, {}, false],
  ['HOST_ACTIVITY_REQUEST', 'a', 7, true],
  ['START_TERMINAL_PAYMENT', 'a', PAYMENT, true],
  ['START_TERMINAL_PAYMENT', null, PAYMENT, false],
  ['START_TERMINAL_PAYMENT', 'a', { ...PAYMENT, storeId: '3' }, false],
  ['START_TERMINAL_PAYMENT', 'a', { ...PAYMENT, amountCents: 2 ** 53 }, false],
  ['THEME_CHANGED', null, { theme: 'system' }, false],
  ['SYNC_NATIVE_STAR_SCANNER_CONFIG', null, { enabled: false }, true],
  ['SYNC_NATIVE_STAR_SCANNER_CONFIG', null, { enabled: true, host: ' ' }, false],
  ['SYNC_NATIVE_PRINTER_CONFIG', null, { usb: null }, true],
  ['SYNC_NATIVE_PRINTER_CONFIG', null, {}, false],
  ['SYNC_NATIVE_PRINTER_CONFIG', null, { usb: { ...USB, deviceName: 'x'.repeat(201) } }, false],
  ['EXPORT_DOCUMENT', 'a', { format: 'csv', filename: 'f', content: '' }, true],
  ['START_NATIVE_SCAN', 'a', [], false],
  ['constructor', 'a', {}, false],
])('%s with id %j and %j is accepted: %j', (type, requestId, payload, isAccepted) => {
  // JSON.stringify leaves out undefined members, so undefined in a row means that the member is
  // missing, while null is really sent. 2 ** 53 is one past the largest safe integer, and
  // "constructor" is a name that plain objects inherit, so a careless lookup by type would find
  // it.
  expect(parseBridgeRequest(JSON.stringify({ type, requestId, payload })) !== null).toBe(isAccepted);
});

test('a request may be 2^23 characters long, and no longer', () => {
  // The padding is spaces, which JSON allows after a value, so the two texts differ in length
  // alone: 8,388,608 characters and one more.
  const parsed = [0, 1].map((more) => parseBridgeRequest('{"type":"NATIVE_READY"}'.padEnd(2 ** 23 + more)));
  expect(parsed).toEqual([{ type: 'NATIVE_READY' }, null]);
});

test('an id passes once, also across loads, until newer ones have pushed it out', () => {
  const tracker = createHostedReplyTracker(2);
  tracker.remember('a');
  tracker.nextDocument();
  expect([tracker.canReply('a'), tracker.canReply()]).toEqual([false, true]);
  // With room for two, "a" is known and refused, "b" fits, "c" pushes "a" out, "b" is still known,
  // and "a" counts as new again and pushes "b" out. That leaves "c" and "a", both of the second
  // load.
  expect(['a', 'b', 'c', 'b', 'a'].map(tracker.remember)).toEqual([false, true, true, false, true]);
  expect(['a', 'b'].map(tracker.canReply)).toEqual([true, false]);
});

test('work that is only waiting for its upload does not hold an update back', () => {
  const tracker = createActivityTracker();
  tracker.update({ durablePending: 5 });
  const [endFirst, endSecond] = [tracker.begin('activePrint'), tracker.begin('activePrint')];
  endFirst();
  // Ending the same work twice must count once. Otherwise this call would also end the second
  // print, and the next check would find the device idle.
  endFirst();
  expect(hostActivityResponse('a', tracker.snapshot(), 'Busy').payload).toEqual({ safe: false, reason: 'Busy' });
  endSecond();
  expect(hostActivityResponse('a', tracker.snapshot(), 'Busy').payload).toEqual({ safe: true });
});

test.each([
  [{ path: '..js/a.js' }, {}, true],
  [{ path: 'js/../../a.js' }, {}, false],
  [{ path: '/a.js' }, {}, false],
  [{ sha256: 'A'.repeat(64) }, {}, false],
  [{}, { updatePolicy: null }, false],
  [{}, { bridgeProtocol: { minimum: 2, maximum: 1 } }, false],
])('a manifest with the asset %j and %j is sound: %j', (asset, change, isSound) => {
  // The spread comes last, so a row's members replace the sound ones.
  const assets = [{ path: 'a.js', sha256: 'a'.repeat(64), ...asset }];
  const manifest = {
    schemaVersion: 1,
    buildId: 'b',
    revision: 'r',
    bridgeProtocol: { minimum: 1, maximum: 1 },
    assets,
  };
  expect(parseReleaseManifest({ ...manifest, ...change }) !== null).toBe(isSound);
});

test.each([
  ['https://pos.test/app/#/pos', true, 'internal'],
  ['http://pos.test/', false, 'external'],
  ['https://pos.test.evil.test/', false, 'external'],
  ['https://pos.test@evil.test/', false, 'external'],
  ['blob:https://pos.test/1', false, 'allow'],
  ['tel:5551234', false, 'allow'],
])('%s is trusted: %j, and %s', (url, isTrusted, kind) => {
  // Trust and navigation are separate questions: a blob or tel address is let through by the
  // classifier but is still no trusted document.
  expect(isTrustedDocument(url, 'https://pos.test/')).toBe(isTrusted);
  expect(classifyWebShellNavigation(url, 'https://pos.test/')).toBe(kind);
});

// Browsers read "//" as the start of a host, treat a backslash like a slash and drop line breaks
// from addresses, so a leading slash alone does not prove a local route.
test.each(['pos', '//evil.test', '/a\\b', '/a\nb'])('the page is not sent to %j', (path) => {
  expect(() => hostNavigationRequestScript(path)).toThrow('Host navigation requires a local app route.');
});
