/*
 * Checks the guidance rules and texts against the bundled catalog, not a made-up one, so the
 * expected counts, step ids and search hits move with the catalog's content. Steps and guides are
 * looked up by id, and findings are built by a small helper that varies only what the rule weighs.
 */
import { createHash } from 'node:crypto';
import type { GuidanceFinding, GuideDefinition } from '@brivel/records';
import { expect, test } from 'vitest';
import {
  actionAvailable,
  applicableGuides,
  bundledGuidanceCatalog as catalog,
  canResolveGuide,
  getNextStep,
  guidanceAiEligibilityText,
  guidanceCopy,
  guidanceMobileTargets,
  guidanceRuntimeMessage,
  guideForMobileScreen,
  guideForWebPath,
  previousGuidanceStep,
  searchGuides,
  validateGuidanceCatalog,
} from './guides';

/**
 * The `!` only satisfies the type checker. An unknown id gives undefined, and the test then fails
 * where the guide is used.
 */
const guide = (id: string): GuideDefinition => catalog.guides.find((known) => known.id === id)!;

test('the built-in catalog is sound, every button leads somewhere, and `npm run hash-guides` has been run', () => {
  // The hash can't cover itself, so it is taken off first. Indentation, key order and the final
  // newline all enter the digest, and the stored hash must come from the same form.
  const { contentHash, ...content } = catalog;
  expect(validateGuidanceCatalog(catalog)).toEqual([]);
  expect(catalog.actions.filter(({ target }) => target && !guidanceMobileTargets[target])).toEqual([]);
  expect(contentHash).toBe(
    createHash('sha256')
      .update(`${JSON.stringify(content, null, 2)}\n`)
      .digest('hex'),
  );
});

test('a broken link is reported with all that lies behind it', () => {
  const drawer = guide('drawer.setup-test');
  // 'connection' and 'test' are reached only through 'record', so one bad link there yields three
  // faults. They are listed in step order, after the fault for the empty version.
  const steps = drawer.steps.map((step) =>
    step.id === 'record' ? { ...step, nextStepId: 'gone', actionIds: ['kick'] } : step,
  );
  expect(validateGuidanceCatalog({ ...catalog, version: '', guides: [{ ...drawer, steps }] })).toEqual([
    'Unsupported catalog version.',
    'Unknown next step: drawer.setup-test/gone',
    'Unknown action: drawer.setup-test/kick',
    'Unreachable step: drawer.setup-test/connection',
    'Unreachable step: drawer.setup-test/test',
  ]);
});

// ' Cannabis ' is trimmed and lowercased before it is compared. Guides that require a capability
// drop out without it: that business gets 13 guides with none and 15 with the three listed.
test.each([
  ['unknown', [], 12],
  [' Cannabis ', [], 13],
  ['cannabis', ['stripe', 'cardReader', 'cannabisCompliance'], 15],
  ['restaurant', ['stripe'], 14],
])('a "%s" business with %j gets %i guides', (businessType, capabilities, count) => {
  expect(applicableGuides(catalog, { businessType, capabilities })).toHaveLength(count);
});

// Each row lays its change over a context that allows the action, so a false comes from that one
// condition. The empty change proves the base.
test.each([
  [{}, true],
  [{ permissions: [] }, false],
  [{ runtime: 'browser' }, false],
  [{ actionsEnabled: false }, false],
])('opening the drawer with %j is available: %s', (change, isAvailable) => {
  const action = catalog.actions.find(({ id }) => id === 'open_cash_drawer')!;
  const context = {
    allowedActionIds: [action.id],
    permissions: ['drawer.test'],
    runtime: 'android',
    actionsEnabled: true,
  };
  expect(actionAvailable(action, { ...context, ...change })).toBe(isAvailable);
});

// The last two columns are the previous and the next step, where undefined means null. 'USB' is
// not the option 'usb', so the question stays open and there is no next step. 'verify' without
// answers is off the path, since the walk stops at 'connection', and Back gives that entry step.
test.each([
  ['printer.setup', 'connection', {}, undefined, undefined],
  ['printer.setup', 'connection', { printerConnection: 'USB' }, undefined, undefined],
  ['printer.setup', 'connection', { printerConnection: 'usb' }, undefined, 'usb'],
  ['printer.setup', 'test', { printerConnection: 'usb' }, 'usb', 'verify'],
  ['printer.setup', 'verify', {}, 'connection', undefined],
  ['scale.setup', 'test', { scaleConnection: 'usb' }, 'connection', undefined],
])('in %s, %s with %j lies between %s and %s', (guideId, stepId, answers, previous, next) => {
  expect(previousGuidanceStep(guide(guideId), stepId, answers)?.id).toBe(previous);
  expect(getNextStep(guide(guideId), stepId, answers)?.id).toBe(next);
});

// 'es_MX' has no hyphen and so reads the English texts, where 'báscula' is not found. The last row
// matches by id.
test.each([
  ['  RECEIPT silent ', 'en', ['printer.setup', 'printer.recover-paid-order']],
  ['bascula', 'es-MX', ['scale.setup']],
  ['báscula', 'es_MX', []],
  ['scale.setup', 'es', ['scale.setup']],
])('a search for "%s" in %s', (query, locale, found) => {
  expect(searchGuides(catalog.guides, query, locale).map(({ id }) => id)).toEqual(found);
});

/**
 * The hour must be a single digit, as the text puts a 0 before it. A higher hour is a newer
 * finding.
 */
const found = (
  source: GuidanceFinding['source'],
  status: GuidanceFinding['status'],
  hour: number,
  applicable = true,
): GuidanceFinding => ({
  checkId: 'scale.stable',
  source,
  status,
  applicable,
  checkedAt: `2026-10-01T0${hour}:00:00Z`,
  summary: { en: 'Scale', es: 'Báscula' },
});

// The newest finding from an accepted source decides, so VERIFIED at 2 outweighs FAILED at 1. In
// the last row the service's "not applicable" meets the check before the device's failure is
// looked at.
test.each([
  ['no evidence', [], false],
  ['a test that worked', [found('DEVICE', 'FAILED', 1), found('OPERATOR', 'VERIFIED', 2)], true],
  ['a later failure', [found('DEVICE', 'VERIFIED', 1), found('OPERATOR', 'FAILED', 2)], false],
  ['the word of the service alone', [found('SERVER', 'VERIFIED', 1)], false],
  ['a check that does not apply', [found('SERVER', 'UNKNOWN', 1, false), found('DEVICE', 'FAILED', 2)], true],
])('whether %s resolves a guide', (_, findings, resolves) => {
  expect(canResolveGuide(guide('scale.setup'), findings)).toBe(resolves);
});

// Order matters here: '/outlet/stations' also matches the general outlet pattern, and
// '/outlet/kitchen' reaches that one before the kitchen pattern.
test.each([
  ['/help/transactions', null],
  ['/outlet/stations', 'store.register-basics'],
  ['/outlet/kitchen', 'catalog.item-unavailable'],
  ['/cannabis-operations?tab=1', 'cannabis.operations-tour'],
  ['/cannabis-operationsx', null],
])('the page %s has the guide %s', (path, guideId) => expect(guideForWebPath(path)).toBe(guideId));

// 'constructor' is a name that plain objects inherit, so a lookup that took inherited keys would
// not fall back.
test('unknown screens and reasons fall back', () => {
  expect(['IdScanner', 'SettingsHub'].map(guideForMobileScreen)).toEqual(['scanner.setup', null]);
  expect(guidanceAiEligibilityText('constructor', 'es')).toBe(guidanceCopy('notConfigured', 'es'));
});

test('a fragment is put into Spanish only where it first occurs', () => {
  expect(guidanceRuntimeMessage('Device-wide pending queues: orders 2, orders 3', 'es')).toBe(
    'Colas pendientes de este dispositivo: pedidos 2, orders 3',
  );
});
