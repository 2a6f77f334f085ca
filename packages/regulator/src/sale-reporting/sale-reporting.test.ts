import { expect, test } from 'vitest';
import {
  buildCannabisPotencyCorrection,
  buildCannabisReportingHold,
  hasRldReportingHold,
  isAuthorizedMetadataGapSale,
  metadataGapPreviewProvesReportedTotal,
  parseCannabisGramLimitError,
  rldCartProfileMatchesPrice,
  shouldShowRldCompliance,
  summarizeMetadataGapSales,
  supportsCannabisPotencyCorrection,
} from '.';

const REFUSAL = 'Cannabis  Grams total cannot exceed 1,000.5 grams. Current total: 1,200 grams.';

test("the regulator's gram-limit refusal is read out of a longer text", () => {
  expect(parseCannabisGramLimitError(` 400: ${REFUSAL} `)).toEqual({
    message: `400: ${REFUSAL}`,
    limitGrams: 1000.5,
    currentGrams: 1200,
  });
  for (const other of [REFUSAL.replace('Current', 'Other'), REFUSAL.replace('1,200', '1.2.3'), null]) {
    expect(parseCannabisGramLimitError(other)).toBeNull();
  }
});

const refused = { operation: 'DISPENSE', status: 'FAILED', errorMessage: REFUSAL };

test.each([
  [null, false, false],
  [{ retailDispenseTicketId: 4 }, true, false],
  [{ attempts: [{ operation: 'dispense', status: 'complete', retailDispenseTicketId: 4 }] }, true, false],
  [{ attempts: [{ ...refused, retailDispenseTicketId: 4 }] }, false, false],
  [{ captureMode: 'hybrid', attempts: [refused] }, false, true],
  [{ captureMode: 'HYBRID', attempts: [{ ...refused, errorMessage: 'Timed out' }] }, false, false],
  [{ captureMode: 'LOCAL_ONLY', errorCode: 'RLD_REPORTING_HOLD' }, false, true],
])('an order that was reported, or authorised as a gap sale (%#)', (status, reported, authorised) => {
  expect(shouldShowRldCompliance(status)).toBe(reported);
  expect(isAuthorizedMetadataGapSale(status)).toBe(authorised);
});

test.each([
  [[50], [6], 57, true],
  [[50], [5.9], 57, false],
  [[50], [6], 57.1, false],
  [[56.5], [null], 57, false],
  [[], [], 57, false],
])('lines of %j and %j g, reported as 56.5 and refused as %d', (valid, affected, refusedGrams, proved) => {
  const linesOf = (grams: (number | null)[]) => grams.map((calculatedLineGrams) => ({ calculatedLineGrams }));
  const preview = { reportedRldGrams: '56.5', validLines: linesOf(valid), affectedLines: linesOf(affected) };
  expect(metadataGapPreviewProvesReportedTotal(preview, refusedGrams)).toBe(proved);
});

test('paid gap sales add up for each batch, under its newest name', () => {
  const sale = {
    paymentStatus: 'PAYMENT_CAPTURED_LOCAL_GAP_PENDING',
    productId: 1,
    rldInventoryId: 8,
    productName: 'Old name',
    quantitySold: 2,
    excludedDollarAmount: '20',
    excludedTaxAmount: 4,
  };
  const rows = Object.freeze([
    { ...sale, authorizedAt: 1 },
    { ...sale, authorizedAt: 2, productName: 'New name', excludedTaxAmount: null },
    { ...sale, authorizedAt: 3, paymentStatus: 'PENDING' },
    { ...sale, authorizedAt: 4, rldInventoryId: 9 },
  ]);
  expect(summarizeMetadataGapSales(rows)).toMatchObject([
    { key: '1:9', unitsSold: 2 },
    { key: '1:8', productName: 'New name', unitsSold: 4, salesAmount: 40, taxAmount: 4 },
  ]);
});

test.each([
  [{}, 35, true],
  [{}, 30, false],
  [{ medicalUnitPrice: null }, 35, false],
  [{ medicalUnitPrice: null, inventoryMarket: 'ADULT_USE' }, 35, true],
  [{ inventoryMarket: 'MEDICAL' }, 30, true],
  [{ metadataVersion: 'catalog:8' }, 35, false],
  [{ providerInventoryId: '9' }, 35, false],
])('a profile with %j at a price of %d', (changes, price, matches) => {
  const profile = { metadataVersion: 'RLD:1', providerInventoryId: '8', inventoryMarket: 'DUAL' };
  const complianceProfile = { ...profile, adultUnitPrice: 35, medicalUnitPrice: 30, ...changes };
  expect(rldCartProfileMatchesPrice({ rldInventoryId: 8, complianceProfile }, price)).toBe(matches);
});

test("holds and corrections are for the regulator's own batches", () => {
  expect(hasRldReportingHold({ rldReportingHeld: true, rldInventoryId: '8' })).toBe(true);
  expect(hasRldReportingHold({ rldReportingHeld: true })).toBe(false);
  expect(supportsCannabisPotencyCorrection({ rldInventoryId: 8, type: 'Gummies' })).toBe(true);
  expect(supportsCannabisPotencyCorrection({ rldInventoryId: 8, rldProductType: 'Flower' })).toBe(false);
});

test('a correction needs a plain amount, a reason and a key', () => {
  const audit = { reason: 'Lab result', requestKey: 'k' };
  expect(buildCannabisPotencyCorrection(' 0 ', ' Lab result ', 'k')).toStrictEqual({
    thcMgPerPackageOverride: 0,
    useRldValue: false,
    ...audit,
  });
  expect(buildCannabisPotencyCorrection('x', 'Lab result', 'k', true)).toStrictEqual({ useRldValue: true, ...audit });
  for (const thc of ['', '1e3', '12.5000001', '10000000000']) {
    expect(buildCannabisPotencyCorrection(thc, 'Lab result', 'k')).toBeNull();
  }
  expect(buildCannabisReportingHold(true, 'Lab result', 'k')).toEqual({ enabled: true, ...audit });
  expect(buildCannabisReportingHold(true, ' Lab test. ', 'k')).toBeNull();
  expect(buildCannabisReportingHold(true, 'Lab result', ' ')).toBeNull();
});
