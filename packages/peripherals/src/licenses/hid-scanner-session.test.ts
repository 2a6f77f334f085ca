import { createFakeLicenseScanner, testDevice } from '@brivel/device/testing';
import type { WebSessionUpdate } from '@brivel/records';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createNativeHidScannerSession } from '.';

const LICENSE = '@\n\u001e\rANSI 636000';
const SESSION = { tenantSlug: 'acme', token: 't', loginIdentity: 'web-1', profileId: 12, selectedStoreId: 3 };
const IN_SIGHT = { foreground: true, focused: true, blocked: false, nativeScope: '["acme",12,3,null]' };

function armed(update: Partial<WebSessionUpdate> = {}) {
  const scanner = (testDevice.licenseScanner = createFakeLicenseScanner());
  const emitToWeb = vi.fn<() => void>();
  const session = createNativeHidScannerSession({ emitToWeb });
  onTestFinished(session.start());
  session.setConditions(IN_SIGHT);
  session.updateSession({ ...SESSION, ...update });
  session.documentLoaded();
  return { scanner, session, forwarded: () => emitToWeb.mock.calls.length };
}

test('a licence that was captured before a payment, or for another cashier, never reaches the page', () => {
  const { scanner, session, forwarded } = armed();
  const first = scanner.epoch ?? '';
  session.updateSession(SESSION);
  expect(scanner.epoch).toBe(first);

  session.setConditions({ ...IN_SIGHT, blocked: true });
  scanner.scan(LICENSE, { epoch: first });
  session.setConditions(IN_SIGHT);
  scanner.scan(LICENSE, { epoch: first });
  const second = scanner.epoch ?? '';
  session.updateSession({ ...SESSION, actingCashierId: 7 });
  scanner.scan(LICENSE, { epoch: second });
  expect(forwarded()).toBe(0);

  scanner.scan(LICENSE);
  expect(forwarded()).toBe(1);
  session.documentStarted();
  session.documentLoaded();
  expect(scanner.epoch).toBeNull();
});

test.each([{ loginIdentity: null }, { profileId: 13 }, { profileId: undefined }, { selectedStoreId: 4 }])(
  'a session with %o is not armed',
  (update) => expect(armed(update).scanner.epoch).toBeNull(),
);

test.each([
  ['32 characters before the header', `@${'\n'.repeat(32)}ANSI `, {}, 1],
  ['33 characters before the header', `@${'\n'.repeat(33)}ANSI `, {}, 0],
  ['a text that is too long', LICENSE.padEnd(8193), {}, 0],
  ['a negative timing', LICENSE, { inputDurationMs: -1 }, 0],
  ['a timing above a minute', LICENSE, { quietMs: 60_001 }, 0],
])('%s', (_, barcode, timing, count) => {
  const { scanner, forwarded } = armed();
  scanner.scan(barcode, timing);
  expect(forwarded()).toBe(count);
});
