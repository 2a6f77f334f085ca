/*
 * Checks the rules for the move to the regulator's new system together with the texts and states
 * of the connection card. The cases cluster at the edges: the exact instant of the cutoff, ids of
 * zero, half-pasted tokens and dates out of range.
 */
import { expect, test } from 'vitest';
import {
  formatRldReadinessBlocker,
  formatRldReadinessSummary,
  formatRldTimestamp,
  isRldApplicationCutoverModeError,
  normalizeRldBearerToken,
  rldProductionConnectionViewState,
} from './regulator-connection';
import {
  isLegacyBiotrackRuntimeAllowed,
  NM_RLD_BIOTRACK_CUTOFF_AT as CUTOFF,
  shouldDeferRldTransitionPromptForBiotrack,
  shouldFailClosedWhenRldStatusIsUnavailable,
  shouldShowRldTransitionPrompt,
} from './regulator-transition';

// A refusal of BioTrack overrides the wish to put the prompt off, but where setup isn't available
// nothing is shown.
test.each([
  [{ biotrackAllowed: true }, false, true],
  [{ biotrackAllowed: true }, true, false],
  [{ biotrackAllowed: false }, true, true],
  [{ biotrackAllowed: false, setupAvailable: false }, false, false],
])('the prompt with %j, put off: %s', (status, deferred, shown) => {
  expect(shouldShowRldTransitionPrompt({ setupAvailable: true, promptRequired: true, ...status }, deferred)).toBe(
    shown,
  );
});

// A missing or zero limit falls back to the cutoff, a later one is capped at it, and an earlier
// one ends the use at that very instant.
test.each([
  [null, CUTOFF - 1, true],
  [{ biotrackAllowedUntil: 0 }, CUTOFF - 1, true],
  [{ biotrackAllowedUntil: CUTOFF + 5000 }, CUTOFF, false],
  [{ biotrackAllowedUntil: 5000 }, 5000, false],
  [{ biotrackAllowed: false }, 0, false],
])('BioTrack with %j at %d', (status, now, allowed) =>
  expect(isLegacyBiotrackRuntimeAllowed(status, now)).toBe(allowed),
);

test('the instant of the cutoff belongs to the new system', () => {
  // The two rules split time without gap or overlap, one using >= and the other <.
  expect(shouldFailClosedWhenRldStatusIsUnavailable(true, CUTOFF)).toBe(true);
  expect(shouldDeferRldTransitionPromptForBiotrack(true, CUTOFF)).toBe(false);
});

test.each([
  [{}, false, { connected: true, statusLabel: 'Connected', submitLabel: 'Verify and replace connection' }],
  [{}, true, { statusLabel: 'Checking', actionLabel: 'Replace connection' }],
  [{ rldEnvironment: 'UAT' }, false, { connected: false, statusLabel: 'Action needed', actionLabel: 'Connect NM RLD' }],
  [{ maskedToken: '' }, false, { connected: false }],
  [{ rldLocationId: null }, false, { connected: false }],
])('the connection card with %j, checking: %s', (changes, checking, view) => {
  // Ids of 0 count as present, because the check rejects just null and undefined. An empty masked
  // token does not count.
  const status = { rldEnvironment: 'PRODUCTION', rldOrganizationId: 0, rldLocationId: 0, maskedToken: '…ab' };
  expect(rldProductionConnectionViewState({ ...status, ...changes }, checking)).toMatchObject(view);
});

test('a pasted token loses only a leading word "Bearer"', () => {
  // The word is removed when blanks and more text follow it. Trimming comes first, so " bearer "
  // has nothing after the word and keeps it.
  expect([' bearer   abc ', 'Bearerabc', ' bearer '].map(normalizeRldBearerToken)).toEqual([
    'abc',
    'Bearerabc',
    'bearer',
  ]);
});

test('readiness in words', () => {
  expect(formatRldReadinessBlocker('TOKEN_EXPIRING_SOON')).toBe('TOKEN EXPIRING SOON');
  const readiness = {
    mappedInventoryCount: 3,
    productionInventoryCount: 4,
    missingComplianceProfiles: 1,
    tokenDaysRemaining: 30,
  };
  expect(formatRldReadinessSummary(readiness)).toBe(
    '3/4 inventory records mapped; 1 missing compliance profiles; token valid for 30 days.',
  );
});

test('times are Mountain time', () => {
  // The cutoff falls just after midnight, whose hour a locale may write as 12 or as 0.
  expect(formatRldTimestamp(CUTOFF)).toMatch(/2026.*(12|0):01.* MT$/);
  // 9e15 is a finite number, but lies beyond the 8.64e15 milliseconds that a Date can hold.
  for (const none of [null, Number.NaN, 9e15]) expect(formatRldTimestamp(none)).toBe('Not available');
});

// The code is found even beside an unrelated message, but not as a fragment inside a longer word.
test.each([
  [new Error('Application  is in   cutover mode'), true],
  [{ responseJson: { code: 'APPLICATION_CUTOVER_MODE' } }, true],
  [{ code: 'APPLICATION_CUTOVER_MODE', message: 'Try later.' }, true],
  ['PRECUTOVER_MODEL', false],
])('cutover mode in %o', (error, found) => expect(isRldApplicationCutoverModeError(error)).toBe(found));
