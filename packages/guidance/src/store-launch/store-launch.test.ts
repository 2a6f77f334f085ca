/*
 * Checks the launch readiness and the setup checklist side by side, feeding the same launch facts
 * to both. The table covers single steps whose standing depends on a fallback between facts or
 * differs between the two lists. The last test follows a store from its first facts to opening and
 * checks the totals and the next task.
 */
import { expect, test } from 'vitest';
import { buildSetupChecklist, buildStoreLaunchReadiness, type SetupChecklistFacts, type StoreLaunchFacts } from '.';

/**
 * The launch facts, business type included, reach the checklist only through the readiness. Facts
 * that belong to the checklist alone go in the second argument and are unset by default.
 */
const checklistOf = (launch: StoreLaunchFacts, facts: Partial<SetupChecklistFacts> = {}) =>
  buildSetupChecklist({ readiness: buildStoreLaunchReadiness(launch), ...facts });
/**
 * Writes a row as short text, for example 'ready!' for a required step that is ready. A key
 * without a row gives empty text, which is how the table states that a step or task is absent; a
 * duplicate key would give two entries and fail.
 */
const standing = (rows: readonly { key: string; status: string; required: boolean }[], key: string) =>
  rows
    .filter((row) => row.key === key)
    .map(({ status, required }) => status + (required ? '!' : ''))
    .join();

// "!" marks what is required.
test.each<[string, StoreLaunchFacts, string, string]>([
  ['cardReader', { businessType: ' CANNABIS ', requiresCardReader: true }, 'optional', 'optional'],
  ['cardReader', { hasCardReader: true, cardReaderTestPassed: true }, 'ready!', 'ready!'],
  ['receiptPrinter', { hasReceiptPrinter: true }, 'configured!', 'needs_test!'],
  ['receiptPrinter', { requiresReceiptPrinter: false, hasReceiptPrinter: true }, 'optional', 'needs_setup!'],
  ['cashDrawer', { usesPhysicalCashDrawer: null, hasCashDrawerTest: true }, 'needs_setup!', 'needs_setup!'],
  ['payments', { hasUsablePaymentMethod: false, canAcceptPayments: true }, 'needs_setup!', 'needs_setup!'],
  ['payments', { stripeSetupComplete: false, canAcceptPayments: true }, 'ready!', 'ready!'],
  ['cannabisCompliance', { businessType: 'cannabis', requiresCannabisCompliance: false }, '', 'needs_setup!'],
  ['cannabisCompliance', { businessType: 'retail' }, '', ''],
])('%s with %j', (key, facts, step, task) => {
  expect(standing(buildStoreLaunchReadiness(facts).steps, key)).toBe(step);
  // No checklist facts are passed, so the task here rests on its launch step alone.
  expect(standing(checklistOf(facts).tasks, key)).toBe(task);
});

test('a dispensary is ready to open only when every required task is, its licence too', () => {
  // These three facts make the business profile, the register and the payments ready: 3 of 9
  // required tasks, hence 33 percent. The owner profile is the next open task in the list.
  const begun = { hasStore: true, hasStation: true, hasUsablePaymentMethod: true };
  expect(checklistOf(begun)).toMatchObject({ businessType: 'unknown', percent: 33, nextTask: { key: 'ownerProfile' } });

  const launch = {
    ...begun,
    businessType: 'cannabis',
    hasReceiptPrinter: true,
    receiptPrinterTestPassed: true,
    hasDav2iSetup: true,
  };
  const rest = {
    hasOwnerProfile: true,
    hasMenu: true,
    hasMenuProducts: true,
    hasStoreHours: true,
    hasTax: true,
    hasOnlineStore: true,
    hasStorefrontUrl: true,
  };
  // The five are store profile, payments, printer, order basics and compliance; reader and drawer
  // are optional here.
  expect(buildStoreLaunchReadiness(launch)).toMatchObject({ readyToOpen: true, requiredCount: 5 });
  expect(checklistOf(launch, rest)).toMatchObject({ percent: 100, readyToOpen: true, nextTask: null });
  // DAV2I is set up, yet the licence fact alone reopens the compliance task: 9 of 10 required
  // tasks remain ready.
  expect(checklistOf(launch, { ...rest, hasCannabisLicense: false })).toMatchObject({
    percent: 90,
    readyToOpen: false,
    nextTask: { key: 'cannabisCompliance' },
  });
});
